#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

namespace game::TinyJSON {

// Text is looked through eight bytes at a time. Marks, with its top bit, each byte that cannot stand for
// itself inside a JSON string: quote, backslash and controls. Only the first mark is reliable.
inline uint64_t MarkSpecial(uint64_t bytes) {
    constexpr uint64_t kOnes = 0x0101010101010101u;
    constexpr uint64_t kTops = kOnes * 0x80;
    const uint64_t quote = bytes ^ kOnes * '"';
    const uint64_t backslash = bytes ^ kOnes * '\\';
    return ((quote - kOnes) | (backslash - kOnes) | (bytes - kOnes * 0x20)) & ~bytes & kTops;
}

inline uint64_t LoadBytes(const char* from) {
    uint64_t bytes;
    std::memcpy(&bytes, from, sizeof bytes);
    return bytes;
}

inline size_t FirstMark(uint64_t marks) {
    return static_cast<size_t>(std::countr_zero(marks)) / 8;
}

}  // namespace game::TinyJSON
