/*
 * Writes durations and dates as text. The duration functions split seconds by division, drop what
 * is smaller than their last part, and treat negative input as zero. The date functions differ
 * only in their pattern: they go through DateText, which gets its fields from UnixTimeToDateTime
 * and so shares its range check.
 */
#include "core/text/time_text.h"

#include <locale.h>
#include <time.h>

#include <algorithm>

#include "platform/system/error.h"

namespace game::Util {
namespace {

constexpr int kMinute = 60;
constexpr int kHour = 3600;
constexpr int kDay = 86400;

std::string DateText(int64_t unix_time, const char* pattern) {
    // Made once and kept for the whole run. The "C" locale keeps month names and AM/PM in English
    // whatever language the device is set to.
    static const locale_t s_english = newlocale(LC_ALL_MASK, "C", nullptr);
    const tm date = UnixTimeToDateTime(unix_time);
    char text[64];
    // strftime_l returns the length it wrote, or 0 if the text does not fit, which would give an
    // empty string.
    return std::string(text, strftime_l(text, sizeof text, pattern, &date, s_english));
}

}  // namespace

std::string TimeFormat(int time) {
    return (time <= 9 ? "0" : "") + std::to_string(time);
}

// Hours are not limited to a day: 90061 seconds give 25:01, the last second being dropped.
std::string SecToHM(int seconds) {
    seconds = std::max(seconds, 0);
    return TimeFormat(seconds / kHour) + ":" + TimeFormat(seconds % kHour / kMinute);
}

std::string SecToHMS(int seconds) {
    // Clamped here as well, because the remainder below would be negative and TimeFormat puts its
    // 0 before the sign.
    seconds = std::max(seconds, 0);
    return SecToHM(seconds) + ":" + TimeFormat(seconds % kMinute);
}

std::string SecToDHMS(int64_t seconds) {
    seconds = std::max<int64_t>(seconds, 0);
    const int64_t days = seconds / kDay;
    // Less than a day, so it fits an int however large the input is.
    const int rest = static_cast<int>(seconds % kDay);
    std::string text = days > 0 ? std::to_string(days) + "d " : "";
    // The hours are left out when they are zero, even behind days: 86459 seconds give "1d 00:59".
    if (rest >= kHour) text += TimeFormat(rest / kHour) + ":";
    return text + TimeFormat(rest % kHour / kMinute) + ":" + TimeFormat(rest % kMinute);
}

std::string SecToString(int64_t seconds) {
    if (seconds <= 0) return "0s";
    // Each part is what the larger units leave over. 93605 seconds give 1, 2, 0 and 5, and the
    // zero is skipped: "1d2h5s".
    const std::pair<int64_t, char> parts[] = {{seconds / kDay, 'd'},
                                              {seconds % kDay / kHour, 'h'},
                                              {seconds % kHour / kMinute, 'm'},
                                              {seconds % kMinute, 's'}};
    std::string text;
    for (const auto& [count, unit] : parts) {
        if (count > 0) text += std::to_string(count) + unit;
    }
    return text;
}

tm UnixTimeToDateTime(int64_t unix_time) {
    // The first second of year 1 and the last of year 9999, both allowed.
    constexpr int64_t kFirst = -62135596800;
    constexpr int64_t kLast = 253402300799;
    if (unix_time < kFirst || unix_time > kLast)
        throw engine::OutOfRangeError("no date: " + std::to_string(unix_time));
    const time_t time = unix_time;
    tm date = {};
    gmtime_r(&time, &date);
    // As usual with tm, the year counts from 1900 and the month from 0.
    return date;
}

std::string SecToYMDHMS(int64_t unix_time) {
    return DateText(unix_time, "%m/%d/%Y %H:%M:%S");
}
std::string SecTo24HM(int64_t unix_time) {
    return DateText(unix_time, "%H:%M");
}
std::string SecTo24HMS(int64_t unix_time) {
    return DateText(unix_time, "%H:%M:%S");
}
std::string GetHourTime(int64_t unix_time) {
    return SecTo24HM(unix_time);
}
std::string GetMonthDayTimeTelve(int64_t unix_time) {
    return DateText(unix_time, "%b %d,%I:%M %p");
}
std::string GetMonthDayTime(int64_t unix_time) {
    return DateText(unix_time, "%m-%d %H:%M:%S");
}
std::string GetYearMonthDayTime(int64_t unix_time) {
    return DateText(unix_time, "%Y.%m.%d %H:%M:%S");
}
std::string GetFormatTime(int64_t unix_time) {
    return DateText(unix_time, "%Y-%m-%d %I:%M %p");
}
std::string GetTimeString(int64_t unix_time) {
    return DateText(unix_time, "%B %d,%H:%M %p");
}

}  // namespace game::Util
