#include "platform/json/number.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <string_view>

namespace engine::TinyJSON {

namespace {

constexpr int kSignificant = 15;

char* Write(char* out, std::string_view text) {
    std::memcpy(out, text.data(), text.size());
    return out + text.size();
}

}  // namespace

char* WriteInteger(char* out, int64_t l) {
    return std::to_chars(out, out + kNumberLength, l).ptr;
}
char* WriteInteger(char* out, uint64_t ul) {
    return std::to_chars(out, out + kNumberLength, ul).ptr;
}

char* WriteDouble(char* out, double d) {
    if (std::isnan(d)) return Write(out, "null");
    if (std::isinf(d)) return Write(out, d > 0 ? "1E+309" : "-1E+309");
    if (std::fabs(d) < 1e15 && d == std::trunc(d) && !(d == 0 && std::signbit(d)))
        return WriteInteger(out, static_cast<int64_t>(d));

    // The shortest text that reads back as d is also its text in 15 digits whenever it needs no more
    // (but for the tiniest doubles, which have fewer digits than 15).
    char digits[kNumberLength];
    char* end =
        std::to_chars(digits, digits + sizeof digits, std::fabs(d), std::chars_format::scientific).ptr;
    char* mark = std::strchr((*end = 0, digits), 'e');
    if (mark - digits > kSignificant + 1 || std::fabs(d) < std::numeric_limits<double>::min()) {
        end = std::to_chars(digits, digits + sizeof digits, std::fabs(d), std::chars_format::scientific,
                            kSignificant - 1)
                  .ptr;
        *end = 0;
        mark = std::strchr(digits, 'e');
    }
    int exponent = 0;
    std::from_chars(mark + (mark[1] == '+' ? 2 : 1), end, exponent);

    // Only the digits, without the point and without zeros at the end.
    size_t count = static_cast<size_t>(mark - digits);
    if (count > 1) {
        std::memmove(digits + 1, digits + 2, count - 2);
        --count;
    }
    while (count > 1 && digits[count - 1] == '0')
        --count;
    const std::string_view all(digits, count);

    if (std::signbit(d)) *out++ = '-';
    if (exponent >= kSignificant || exponent < -4) {
        *out++ = all[0];
        if (count > 1) out = Write(Write(out, "."), all.substr(1));
        out = Write(out, exponent < 0 ? "E-" : "E+");
        if (std::abs(exponent) < 10) *out++ = '0';
        return WriteInteger(out, int64_t{std::abs(exponent)});
    }
    if (exponent < 0) {
        out = Write(out, std::string_view("0.000").substr(0, static_cast<size_t>(1 - exponent)));
        return Write(out, all);
    }
    const size_t whole = static_cast<size_t>(exponent) + 1;
    out = Write(out, all.substr(0, whole));
    if (count <= whole) {
        std::memset(out, '0', whole - count);
        return out + (whole - count);
    }
    return Write(Write(out, "."), all.substr(whole));
}

char* WriteExactDouble(char* out, double d) {
    if (!std::isfinite(d)) return Write(out, "null");
    char* const end = std::to_chars(out, out + kNumberLength, d).ptr;
    const std::string_view text(out, end);
    return text.find_first_of(".e") == text.npos ? Write(end, ".0") : end;
}

char* WriteNumber(char* out, const Node& number) {
    switch (number.GetKind()) {
        case Kind::ULONG:
            return WriteInteger(out, number.AsULong());
        case Kind::DOUBLE:
            return WriteDouble(out, number.AsNumber());
        default:
            return WriteInteger(out, number.AsLong());
    }
}

}  // namespace engine::TinyJSON
