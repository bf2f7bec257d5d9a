/*
 * Turns bytes into Base64 letters and back through a queue of bits: input is shifted in at the low
 * end of pending, and bits counts what is not yet written. The encoder takes out six at a time,
 * the decoder eight. Used bits are not cleared but pushed out at the top, so each reader masks or
 * cuts them off.
 */
#include "core/files/base64.h"

#include <array>
#include <cstdint>

namespace game {
namespace {

std::string_view Letters(Base64Form form) {
    return form == Base64Form::Url ? "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_"
                                   : "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
}

// Both marks lie above 63, the highest value of a letter.
constexpr uint8_t kForeign = 255;
constexpr uint8_t kSpace = 254;

std::array<uint8_t, 256> Values(Base64Form form) {
    std::array<uint8_t, 256> values;
    values.fill(kForeign);
    for (unsigned char space : {' ', '\t', '\r', '\n'})
        values[space] = kSpace;
    uint8_t value = 0;
    for (unsigned char letter : Letters(form))
        values[letter] = value++;
    return values;
}

}  // namespace

std::string Base64Encode(std::string_view bytes, Base64Form form) {
    const std::string_view letters = Letters(form);
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    uint32_t pending = 0;
    int bits = 0;
    for (unsigned char byte : bytes) {
        pending = pending << 8 | byte;
        for (bits += 8; bits >= 6; bits -= 6)
            text += letters[pending >> (bits - 6) & 63];
    }
    // An incomplete group leaves 2 or 4 bits, filled up with zeros: "Ma" gives T (19) and W (22),
    // then its last bits 0001 become 000100, E (4), and padding makes "TWE=".
    if (bits > 0) text += letters[pending << (6 - bits) & 63];
    while (form == Base64Form::Padded && text.size() % 4 != 0)
        text += '=';
    return text;
}

std::optional<std::string> Base64Decode(std::string_view text, Base64Form form) {
    static const std::array<uint8_t, 256> s_values[] = {Values(Base64Form::Padded), Values(Base64Form::Url)};
    const auto& values = s_values[form == Base64Form::Url];
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    uint32_t pending = 0;
    int bits = 0;
    size_t letters = 0;
    size_t padding = 0;
    for (unsigned char letter : text) {
        const uint8_t value = values[letter];
        if (value == kSpace) continue;
        if (letter == '=' && form == Base64Form::Padded) {
            ++padding;
            continue;
        }
        // A letter after the padding has begun is refused too.
        if (value == kForeign || padding > 0) return std::nullopt;
        ++letters;
        pending = pending << 6 | value;
        bits += 6;
        if (bits >= 8) {
            bits -= 8;
            bytes += static_cast<char>(pending >> bits);
        }
    }
    // One letter over a multiple of four holds no whole byte. Left-over bits must be zero: "TWE="
    // passes with 00, "TWF=" fails with 01.
    if (letters % 4 == 1 || (pending & ((1u << bits) - 1)) != 0) return std::nullopt;
    // Without the limit of two, "TWFu====" would pass, as 4 + 4 is a multiple of four.
    if (form == Base64Form::Padded && (padding > 2 || (letters + padding) % 4 != 0)) return std::nullopt;
    return bytes;
}

}  // namespace game
