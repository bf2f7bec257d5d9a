#pragma once

#include <string>
#include <string_view>

namespace engine {

// Positions and lengths in texts that the player sees count UTF-16 units. What is damaged becomes U+FFFD.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);

// Lower case for all of Unicode. Invalid bytes are kept.
std::string LowerText(std::string_view text);

// Letters of the East, twice as wide as others.
inline bool IsWide(char16_t unit) {
    return unit >= 0x2E80;
}
inline bool IsHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
inline bool IsLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

}  // namespace engine
