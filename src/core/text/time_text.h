#pragma once

#include <cstdint>
#include <ctime>
#include <string>

// Durations and dates as the player reads them. Unix times are shown as they are, in UTC, with English names.
namespace game::Util {

// At least two digits.
std::string TimeFormat(int time);

std::string SecToHMS(int seconds);         // 25:00:00, days counted as hours
std::string SecToHM(int seconds);          // 25:00
std::string SecToDHMS(int64_t seconds);    // 1d 01:01:01, 59:59, 00:59
std::string SecToString(int64_t seconds);  // 1d2h5s, 0s

// Out of the years 1 to 9999 it raises an out-of-range error, and so do the texts below.
tm UnixTimeToDateTime(int64_t unix_time);

std::string SecToYMDHMS(int64_t unix_time);           // 12/31/2020 23:59:59
std::string SecTo24HM(int64_t unix_time);             // 23:59
std::string SecTo24HMS(int64_t unix_time);            // 23:59:59
std::string GetHourTime(int64_t unix_time);           // 23:59
std::string GetMonthDayTimeTelve(int64_t unix_time);  // Dec 31,11:59 PM
std::string GetMonthDayTime(int64_t unix_time);       // 12-31 23:59:59
std::string GetYearMonthDayTime(int64_t unix_time);   // 2020.12.31 23:59:59
std::string GetFormatTime(int64_t unix_time);         // 2020-12-31 11:59 PM
std::string GetTimeString(int64_t unix_time);         // December 31,23:59 PM

}  // namespace game::Util
