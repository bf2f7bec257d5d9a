/*
 * Converts between UTF-8 and UTF-16 and makes lower case, one code point at a time. ToUtf16 and
 * LowerText share the decoder TakeCharacter, which moves its index by at least one byte per call,
 * so their loops end on damaged input too. ToUtf8 and LowerText share the encoder Append. Both
 * conversions put U+FFFD where the input is damaged, while LowerText copies such bytes as they
 * came.
 */
#include "platform/system/utf16.h"

#include <clocale>
#include <cstdint>
#include <cwctype>

namespace engine {
namespace {

constexpr char32_t kDamaged = 0xFFFD;

// The character at a place, which moves behind it.
char32_t TakeCharacter(std::string_view text, size_t& at) {
    auto first = static_cast<unsigned char>(text[at++]);
    if (first < 0x80) return first;
    int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (first < 0xC2 || first > 0xF4) return kDamaged;
    // The mask leaves the payload of the lead byte: 0x1F, 0x0F or 0x07 for one, two or three more
    // bytes. C3 A9 gives 3, then 3 << 6 | 0x29 = 0xE9.
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        // The byte that breaks a sequence is not consumed: the next call takes it as a start of
        // its own.
        if (at >= text.size() || (text[at] & 0xC0) != 0x80) return kDamaged;
        character = character << 6 | (text[at++] & 0x3F);
    }
    constexpr char32_t kFirst[] = {0, 0x80, 0x800, 0x10000};
    // Refuses overlong forms (E0 80 80 would be 0, below 0x800), surrogates and values past the
    // end of Unicode.
    bool valid =
        character >= kFirst[more] && character <= 0x10FFFF && (character < 0xD800 || character >= 0xE000);
    return valid ? character : kDamaged;
}

void Append(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    // The shift leaves the lead mark: 0xC0, 0xE0 or 0xF0 for one, two or three more bytes.
    text += static_cast<char>((0xF00 >> (more + 1) & 0xFF) | character >> (6 * more));
    while (more-- > 0)
        text += static_cast<char>(0x80 | (character >> (6 * more) & 0x3F));
}

}  // namespace

std::u16string ToUtf16(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        char32_t character = TakeCharacter(text, at);
        if (character >= 0x10000) {
            // U+1F600 leaves 0xF600, which becomes D83D and DE00.
            character -= 0x10000;
            result += static_cast<char16_t>(0xD800 + (character >> 10));
            result += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
        } else {
            result += static_cast<char16_t>(character);
        }
    }
    return result;
}

std::string LowerText(std::string_view text) {
    static const locale_t s_letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string lower;
    lower.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const char32_t character = TakeCharacter(text, at);
        // Without the locale the whole text comes back unchanged.
        if (character == kDamaged || !s_letters)
            lower += text.substr(start, at - start);
        else
            Append(lower, static_cast<char32_t>(towlower_l(static_cast<wint_t>(character), s_letters)));
    }
    return lower;
}

std::string ToUtf8(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        if (IsHighSurrogate(text[i]) && i + 1 < text.size() && IsLowSurrogate(text[i + 1]))
            character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00U);
        else if (IsHighSurrogate(text[i]) || IsLowSurrogate(text[i]))
            character = kDamaged;
        Append(result, character);
    }
    return result;
}

}  // namespace engine
