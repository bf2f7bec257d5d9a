/*
 * Writes members of a JSON object into a caller's string, and escapes texts and formats floats for
 * them. EscapeJson walks its input one character at a time and lets CharacterLength decide what is
 * well-formed, so its output is valid UTF-8 whatever bytes come in. The writers don't call it
 * themselves.
 */
#include "core/json_line.h"

#include <charconv>

namespace game::Util {
namespace {

// Bytes of the character that the text starts with; 0 when it is no UTF-8. Halves of surrogate pairs count as
// none.
size_t CharacterLength(std::string_view text) {
    // Past the end this yields 0, which is no continuation byte, so a character cut off at the end
    // fails like any other broken one.
    const auto byte = [text](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0U; };
    const unsigned lead = byte(0);
    if (lead < 0x80) return 1;
    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    // Rules out stray continuation bytes, the leads C0 and C1 that could just repeat ASCII, and
    // leads beyond U+10FFFF.
    if (lead < 0xC2 || lead > 0xF4) return 0;
    for (size_t i = 1; i < length; ++i)
        if ((byte(i) & 0xC0) != 0x80) return 0;
    const unsigned second = byte(1);
    // The second byte decides these cases: E0 80 would spell a smaller character too long, ED A0
    // begins half a surrogate pair, and F4 90 lies above U+10FFFF.
    const bool too_small = (lead == 0xE0 && second < 0xA0) || (lead == 0xF0 && second < 0x90);
    const bool out_of_range = (lead == 0xED && second >= 0xA0) || (lead == 0xF4 && second >= 0x90);
    return too_small || out_of_range ? 0 : length;
}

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
    std::string out;
    out.reserve(text.size() + 8);
    while (!text.empty()) {
        const size_t length = CharacterLength(text);
        const char first = text.front();
        if (length == 0) {
            out += "\xEF\xBF\xBD";
        } else if (const size_t special = kPlain.find(first); special != std::string_view::npos) {
            out += '\\';
            out += kLetters[special];
        } else if (static_cast<unsigned char>(first) < 0x20) {
            out += "\\u00";
            out += first < 0x10 ? '0' : '1';
            out += "0123456789abcdef"[first & 15];
        } else {
            out.append(text.substr(0, length));
        }
        // A bad byte is passed singly, so what follows gets its own look: E2 82 and a quote give
        // two replacement characters and an escaped quote.
        text.remove_prefix(length == 0 ? 1 : length);
    }
    return out;
}

std::string FloatText(float value) {
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, 7).ptr;
    std::string result(text, end);
    if (const size_t exponent = result.find('e'); exponent != std::string::npos) result[exponent] = 'E';
    return result;
}

}  // namespace game::Util
