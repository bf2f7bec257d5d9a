/*
 * Writes whole numbers of a magnitude below 2^63 as integers, and the rest, infinities and NaN
 * included, with up to 14 significant digits.
 */
#include "platform/system/number_text.h"

#include <cmath>
#include <cstdint>
#include <cstdio>

namespace engine {

std::string NumberText(double number) {
    constexpr double kBeyond = 9223372036854775808.0;
    if (number == std::trunc(number) && std::fabs(number) < kBeyond)
        return std::to_string(static_cast<int64_t>(number));
    char text[32];
    return {text, static_cast<size_t>(std::snprintf(text, sizeof text, "%.14g", number))};
}

}  // namespace engine
