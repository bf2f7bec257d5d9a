/*
 * Pins down the exact texts that the helpers in Util make from durations, dates, numbers, names
 * and language ids, along with rounding, random draws and MD5 digests. The tests are mostly tables
 * of inputs and expected results, with the rows at the borders where the form of the text changes.
 * They share no state and can run in any order.
 */
#include <gtest/gtest.h>

#include <climits>
#include <set>

#include "core/bus/name_params.h"
#include "core/files/digest.h"
#include "core/text/numbers.h"
#include "core/text/time_text.h"
#include "platform/system/error.h"
#include "platform/system/whole_file.h"
#include "temporary_folder.h"

namespace game::Util {
namespace {

using Texts = std::vector<std::string>;

TEST(DisplayText, Durations) {
    // Negative durations count as 0. The first two forms let hours run past 24, so 90061 seconds
    // are 25:01:01, while the third splits off the day and leaves out the hours when they are 0.
    // The last form skips units that are 0, but still writes "0s" for nothing at all. SecToHM cuts
    // seconds off without rounding.
    const struct {
        int seconds;
        const char *hms, *hm, *dhms, *parts;
    } cases[] = {
        {-5, "00:00:00", "00:00", "00:00", "0s"},
        {0, "00:00:00", "00:00", "00:00", "0s"},
        {59, "00:00:59", "00:00", "00:59", "59s"},
        {3600, "01:00:00", "01:00", "01:00:00", "1h"},
        {3661, "01:01:01", "01:01", "01:01:01", "1h1m1s"},
        {86400, "24:00:00", "24:00", "1d 00:00", "1d"},
        {90061, "25:01:01", "25:01", "1d 01:01:01", "1d1h1m1s"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SecToHMS(c.seconds), c.hms);
        EXPECT_EQ(SecToHM(c.seconds), c.hm);
        EXPECT_EQ(SecToDHMS(c.seconds), c.dhms);
        EXPECT_EQ(SecToString(c.seconds), c.parts);
    }
}

TEST(DisplayText, Dates) {
    const int64_t afternoon = 1609506309;  // 2021-01-01 13:05:09
    // The texts are in UTC, so the results do not depend on the time zone of the machine.
    EXPECT_EQ(SecToYMDHMS(0), "01/01/1970 00:00:00");
    EXPECT_EQ(SecToYMDHMS(afternoon), "01/01/2021 13:05:09");
    EXPECT_EQ(GetHourTime(afternoon), "13:05");
    EXPECT_EQ(SecTo24HMS(afternoon), "13:05:09");
    EXPECT_EQ(GetMonthDayTimeTelve(afternoon), "Jan 01,01:05 PM");
    EXPECT_EQ(GetMonthDayTime(afternoon), "01-01 13:05:09");
    EXPECT_EQ(GetYearMonthDayTime(afternoon), "2021.01.01 13:05:09");
    // Midnight is 12 AM in the twelve-hour form, not 0.
    EXPECT_EQ(GetFormatTime(0), "1970-01-01 12:00 AM");
    EXPECT_EQ(GetTimeString(afternoon), "January 01,13:05 PM");
    // 2 to the power of 60 seconds lies far beyond any year that the calendar can hold; it is
    // refused.
    EXPECT_THROW(SecTo24HM(int64_t{1} << 60), engine::OutOfRangeError);
}

TEST(DisplayText, ShortNumbers) {
    // Numbers below 1000 and negative ones stay whole. Rounding does not change the unit: 999999
    // becomes 1000k, not 1m. Zeros at the end are dropped, so 1000 gives 1k, and 0 decimals means
    // no rounding at all, so 12345 gives 12.345k. Halves go up, from 1.25 to 1.3. Beyond the last
    // unit the text stops at 999.99t.
    const struct {
        int64_t value;
        int decimals;
        const char* text;
    } cases[] = {
        {-5000, 2, "-5000"},         {999, 1, "999"},
        {1500, 1, "1.5k"},           {1000, 2, "1k"},
        {999999, 2, "1000k"},        {999999, 0, "999.999k"},
        {12345, 0, "12.345k"},       {1250, 1, "1.3k"},
        {100000, 1, "100k"},         {2500000, 0, "2.5m"},
        {1234567890, 2, "1.23b"},    {1050000000, 1, "1.1b"},
        {7250000000000, 2, "7.25t"}, {10000000000000000, 2, "999.99t"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(LongValueToString(c.value, c.decimals), c.text) << c.value;
}

TEST(DisplayText, FixedDecimals) {
    // The halves in this table are exact in binary, so they show the rule itself: away from zero,
    // for both signs. A result of zero loses its minus sign. 1e20 is larger than a 64-bit integer,
    // so the digits cannot be made by way of one.
    const struct {
        double value;
        int decimals;
        const char* text;
    } cases[] = {{2.5, 3, "2.500"},    {0.125, 2, "0.13"},    {-0.125, 2, "-0.13"},
                 {0.0625, 3, "0.063"}, {-0.0001, 3, "0.000"}, {1e20, 2, "100000000000000000000.00"}};
    for (const auto& c : cases)
        EXPECT_EQ(FixedToString(c.value, c.decimals), c.text) << c.value;
}

TEST(DisplayText, GroupedNumbers) {
    // The sign must not count as a digit, or -999 would get a comma. The smallest value has no
    // positive counterpart in 64 bits, so it cannot simply be negated.
    const std::pair<int64_t, const char*> cases[] = {{0, "0"},
                                                     {999, "999"},
                                                     {-999, "-999"},
                                                     {1000, "1,000"},
                                                     {-1000, "-1,000"},
                                                     {1000000, "1,000,000"},
                                                     {INT64_MIN, "-9,223,372,036,854,775,808"}};
    for (const auto& [value, text] : cases)
        EXPECT_EQ(LongValueToCommaString(value), text);
}

TEST(Numbers, DrawsReachBothEnds) {
    std::set<int> drawn;
    // With three equally likely values, the chance that 1000 draws miss one of them is next to
    // nothing.
    for (int i = 0; i < 1000; ++i)
        drawn.insert(RandomRange(-1, 1));
    EXPECT_EQ(drawn, (std::set<int>{-1, 0, 1}));
    EXPECT_EQ(RandomRange(4, 4), 4);
    // This range has 2 to the power of 32 values, more than an int can count, and still has to
    // work.
    RandomRange(INT_MIN, INT_MAX);
    // Halves go to the even neighbour: 2.5 to 2, but 3.5 to 4.
    EXPECT_EQ(Round({2.5f, 3.5f, -0.6f}), engine::Vector3(2, 4, -1));
}

TEST(DisplayText, ParametersInNames) {
    // Brackets without a partner or without content give no parameter. In "[[a]" the inner bracket
    // opens the parameter.
    const std::pair<const char*, Texts> cases[] = {{"[12][3]skill", {"12", "3"}},
                                                   {"Cell[4]", {"4"}},
                                                   {"a[b", {}},
                                                   {"]a[]", {}},
                                                   {"", {}},
                                                   {"[[a]", {"a"}}};
    for (const auto& [name, params] : cases)
        EXPECT_EQ(GetParamList(name), params) << name;
    EXPECT_EQ(AddParamList(std::vector<int>{12, 3}) + "skill", "[12][3]skill");
    EXPECT_EQ(RemoveParamList("a[1]b[2]c"), "ac");
    EXPECT_EQ(RemoveParamList("]a["), "]a[");
    // The first parameter is the instant id and the second the project id. One that is missing or
    // no number gives 0.
    EXPECT_EQ(GetIapInstantIdByItemName("[-7][x]item"), -7);
    EXPECT_EQ(GetIapProjectIdByItemName("[-7][x]item"), 0);
    EXPECT_EQ(GetIapProjectIdByItemName("[7]"), 0);
}

TEST(DisplayText, Languages) {
    // The known ids run from 0 to 20; 21 and -1 on either side fall back to English.
    const std::pair<int, const char*> cases[] = {{0, "english"},   {7, "traditional_chinese"},
                                                 {15, "japanese"}, {20, "czech"},
                                                 {21, "english"},  {-1, "english"}};
    for (const auto& [id, name] : cases)
        EXPECT_EQ(GetCurLanguageString(id), name);
}

TEST(Digest, OfBytesAndFiles) {
    const TemporaryFolder folder;
    EXPECT_EQ(Md5Text(""), "d41d8cd98f00b204e9800998ecf8427e");
    // A million bytes are 15,625 blocks of 64, the unit in which MD5 works, so the digest has to
    // carry its state over a long file.
    engine::ReplaceWholeFile(folder / "a", std::string(1000000, 'a'));
    EXPECT_EQ(Md5TextOfFile(folder / "a"), "7707d6ae4e027c70eea2a935c2296f21");
    // A missing file must not pass for an empty one, whose digest would look valid.
    EXPECT_THROW(Md5TextOfFile(folder / "missing"), engine::InputOutputError);
}

}  // namespace
}  // namespace game::Util
