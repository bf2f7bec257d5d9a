/*
 * Checks the exact reader and writer. Texts with comments, escapes and extreme numbers must come
 * back in one expected compact form, and each faulty text must throw with its precise message
 * while ReadJsonOrNone answers with no value.
 */
#include "platform/json/json_text.h"

#include <gtest/gtest.h>

#include <limits>

#include "platform/json/parser.h"
#include "platform/system/error.h"

namespace engine {
namespace {

TEST(ExactJson, WhatPeopleWriteComesBackUnchanged) {
    const char* text = R"({
        "whole": 1, // and to the end of the line: "}
        "fraction": 1.0, /* here, too */
        "nearest": 123456.789e-5, "small": 5e-324, "zero": -0.0, "power": 0e1,
        "least": -9223372036854775808, "beyond": 9223372036854775808,
        "pair": "\ud83d\ude00", "a": [true, null, {}]
    } // the end)";
    // Whole numbers and fractions stay apart: "0e1" is written as 0.0. One past the largest 64-bit
    // integer becomes a double, marked by its ".0".
    const char* written = R"({"whole":1,"fraction":1.0,"nearest":1.23456789,"small":5e-324,"zero":-0.0,)"
                          R"("power":0.0,"least":-9223372036854775808,"beyond":9223372036854775808.0,)"
                          "\"pair\":\"\U0001F600\",\"a\":[true,null,{}]}";
    const Json json = ReadJson(text);
    EXPECT_EQ(WriteJson(json), written);
    EXPECT_EQ(WriteJson(ReadJson(WriteJson(json, true))), written);
    EXPECT_EQ(json.Get("least").AsLong(), std::numeric_limits<int64_t>::min());
    EXPECT_EQ(WriteJson(ReadJson("\xEF\xBB\xBF 3")), "3") << "a byte order mark";

    // The writer replaces a byte that is not UTF-8 with U+FFFD, whereas the reader refuses it.
    EXPECT_EQ(WriteJson(Json::NewString("a \xff z")), "\"a \xEF\xBF\xBD z\"");
    // Fifteen digits would give 0.3 and read back as a different double.
    EXPECT_EQ(WriteJson(Json::NewNumber(0.1 + 0.2)), "0.30000000000000004");
    EXPECT_THROW(WriteJson({}), ArgumentError);
}

TEST(ExactJson, FaultsAreNamedWithTheirPlace) {
    // One bracket more than allowed. The message expected below names column 501, so it holds only
    // while kDeepest is 500.
    const std::string deep(TinyJSON::Parser::kDeepest + 1, '[');
    // With the digit the text is one byte over the limit; this fault is reported without a place.
    const std::string long_text = std::string(TinyJSON::Parser::kLongestExact, ' ') + "1";
    // Places count from 1, and columns count bytes: the two bytes of the accented letter in the
    // UTF-8 case put the bad byte at column 9, not 8.
    const struct {
        std::string_view text;
        const char* fault;
    } kCases[] = {
        {"{\n  \"a\": 1\n  \"b\": 2}", "line 3, column 3: a comma or a closing bracket is missing"},
        {R"({"a\nb": 1, c: 2})", "line 1, column 13: a name in quotes is missing"},
        {R"({"a" 1})", "line 1, column 6: a colon is missing"},
        {"[1,]", "line 1, column 4: a value is missing"},
        {"[1", "line 1, column 3: the text ends too early"},
        {R"({"a")", "line 1, column 5: the text ends too early"},
        {"", "line 1, column 1: the text ends too early"},
        {"// only this", "line 1, column 13: the text ends too early"},
        {"/* open", "line 1, column 8: a comment that does not end"},
        {"1 2", "line 1, column 3: more text after the value"},
        {"]1", "line 1, column 1: a value is missing"},
        {std::string_view("1\0", 2), "line 1, column 2: a NUL byte"},
        {"[yes]", "line 1, column 2: a value is missing"},
        {"[truth]", "line 1, column 2: an unknown word"},
        {"[1e999]", "line 1, column 2: a number too large"},
        {"\"a\nb\"", "line 1, column 3: a text that does not end, or holds a control character"},
        {R"("\ud83d")", "line 1, column 8: half a surrogate pair"},
        {"[\"\xC3\xA9\", \"\xE9\"]", "line 1, column 9: text that is not UTF-8"},
        {deep, "line 1, column 501: nested too deep"},
        {long_text, "JSON text is too long"},
    };
    for (const auto& [text, fault] : kCases) {
        try {
            ReadJson(text);
            // Reached only when ReadJson accepts the text.
            ADD_FAILURE() << text;
        } catch (const InputOutputError& error) {
            EXPECT_STREQ(error.what(), fault) << text;
        }
        EXPECT_FALSE(ReadJsonOrNone(text).IsAny()) << text;
    }
}

}  // namespace
}  // namespace engine
