/*
 * Turns numbers into the texts the player sees, and holds small helpers for extremes, random
 * numbers and rounding. LongValueToString picks the unit and ShortNumber lays out the digits; the
 * texts are built by hand where printf would round or group differently.
 */
#include "core/text/numbers.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <limits>

#include "platform/system/random.h"

namespace game::Util {
namespace {

// Numbers show what single precision holds, seven digits, with halves rounded away from zero.
constexpr int kDigits = 7;

// Works on the seven digits as text. 9.96 with one decimal gives "9960000", of which two are kept:
// 99 is rounded up to 100 by the 6 that follows. The point is counted from the right end, so the
// extra digit from the carry lands before it: "10". Needs a value of at least 1 and no negative
// decimals, or kept could fall below one.
std::string ShortNumber(float value, int decimals) {
    char text[32];
    snprintf(text, sizeof text, "%.*e", kDigits - 1, static_cast<double>(value));
    // "1.234567e+02": the digits without their point, and where the point belongs.
    const int exponent = atoi(text + kDigits + 2);
    std::string digits = text[0] + std::string(text + 2, kDigits - 1);
    const int kept = std::min(exponent + 1 + decimals, kDigits);
    long number = atol(digits.substr(0, static_cast<size_t>(kept)).c_str());
    if (kept < kDigits && digits[static_cast<size_t>(kept)] >= '5') ++number;
    digits = std::to_string(number);
    const size_t point = digits.size() - static_cast<size_t>(kept - exponent - 1);
    // Zeros are cut only behind the point; the maximum protects those of the whole part, as in
    // "10".
    digits.erase(std::max(digits.find_last_not_of('0') + 1, point));
    return point < digits.size() ? digits.insert(point, ".") : digits;
}

}  // namespace

std::string LongValueToString(int64_t value, int point_length) {
    // Negative numbers of any size leave here too, without a unit.
    if (value < 1000) return std::to_string(value);
    const int decimals = point_length > 0 ? std::min(point_length, kDigits) : kDigits;
    const auto number = static_cast<float>(value);
    if (value < 1000000) return ShortNumber(number / 1e3f, decimals) + "k";
    if (value < 1000000000) return ShortNumber(number / 1e6f, decimals) + "m";
    if (number < 1e12f) return ShortNumber(number / 1e9f, decimals) + "b";
    if (number < 1e15f) return ShortNumber(number / 1e12f, decimals) + "t";
    return "999.99t";
}

std::string FixedToString(double value, int decimals) {
    // Rounding comes before printing because printf takes the exact half of 0.125 to the even
    // digit, 0.12. With two decimals, 12.5 becomes 13 and then 0.13.
    const double unit = std::pow(10, decimals);
    // What is too large to have decimals stays as it is; adding 0 takes the sign of a negative 0.
    const double rounded = std::abs(value) < 1e15 / unit ? std::round(value * unit) / unit + 0.0 : value;
    char text[400];
    snprintf(text, sizeof text, "%.*f", decimals, rounded);
    return text;
}

std::string LongValueToCommaString(int64_t value) {
    std::string text = std::to_string(value);
    const size_t first = value < 0 ? 1 : 0;
    // Goes from the right, so the places still to come don't shift. "-1234567" becomes
    // "-1234,567", then "-1,234,567"; first keeps a comma from following the sign.
    for (size_t at = text.size(); at > first + 3;)
        text.insert(at -= 3, ",");
    return text;
}

int64_t Max(const std::vector<int64_t>& values) {
    int64_t largest = std::numeric_limits<int64_t>::min();
    for (int64_t value : values)
        largest = std::max(largest, value);
    return largest;
}

int64_t Min(const std::vector<int64_t>& values) {
    int64_t smallest = std::numeric_limits<int64_t>::max();
    for (int64_t value : values)
        smallest = std::min(smallest, value);
    return smallest;
}

int RandomRange(int min, int max) {
    if (min >= max) return min;
    // Counted in 64 bits, as the distance between two ints may not fit an int. From 1 to 6 the
    // span is 6 and the remainder 0 to 5.
    const auto span = static_cast<uint64_t>(int64_t{max} - min) + 1;
    return static_cast<int>(min + static_cast<int64_t>(engine::Random::Next() % span));
}

engine::Vector3 Round(const engine::Vector3& v) {
    return {std::nearbyint(v.x), std::nearbyint(v.y), std::nearbyint(v.z)};
}

}  // namespace game::Util
