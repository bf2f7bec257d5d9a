/*
 * Appends members of the form "key":value, to a caller's string and makes the texts that go in
 * them. Numbers and booleans share one unquoted path, while texts get quotes of their own. Neither
 * keys nor texts are escaped on the way in.
 */
#include "core/json/json_line.h"

#include <algorithm>
#include <charconv>

#include "platform/system/utf16.h"

namespace game::Util {
namespace {

void Add(std::string& ab, std::string_view key, std::string_view value) {
    ab.append("\"").append(key).append("\":").append(value).append(",");
}

}  // namespace

void AddJsonString(std::string& ab, std::string_view key, std::string_view value) {
    ab.append("\"").append(key).append("\":\"").append(value).append("\",");
}

void AddJsonInt(std::string& ab, std::string_view key, int32_t value) {
    Add(ab, key, std::to_string(value));
}

void AddJsonLong(std::string& ab, std::string_view key, int64_t value) {
    Add(ab, key, std::to_string(value));
}

void AddJsonFloat(std::string& ab, std::string_view key, float value) {
    Add(ab, key, FloatText(value));
}

void AddJsonBool(std::string& ab, std::string_view key, bool value) {
    Add(ab, key, value ? "true" : "false");
}

std::string EscapeJson(std::string_view text) {
    constexpr std::string_view kPlain = "\"\\\b\f\n\r\t";
    constexpr std::string_view kLetters = "\"\\bfnrt";
    const bool is_ascii = std::all_of(text.begin(), text.end(), [](char c) { return (c & 0x80) == 0; });
    std::string out;
    out.reserve(text.size() + 8);
    // Only text with a high bit set takes the way through UTF-16. High bytes fail both tests below
    // thanks to the unsigned cast, so characters of several bytes pass through byte by byte.
    for (const char c : is_ascii ? std::string(text) : engine::ToUtf8(engine::ToUtf16(text))) {
        if (const size_t special = kPlain.find(c); special != std::string_view::npos) {
            out += '\\';
            out += kLetters[special];
        } else if (static_cast<unsigned char>(c) < 0x20) {
            out += c < 0x10 ? "\\u000" : "\\u001";
            out += "0123456789abcdef"[c & 15];
        } else {
            out += c;
        }
    }
    return out;
}

std::string FloatText(float value) {
    char text[32];
    // At most seven significant digits and a short exponent, so 32 bytes are enough for any float.
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, 7).ptr;
    std::string result(text, end);
    if (const size_t exponent = result.find('e'); exponent != std::string::npos) result[exponent] = 'E';
    return result;
}

}  // namespace game::Util
