#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

namespace engine::TinyJSON {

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

// Fewer than nine bytes, zeros behind them, and not one read beyond them.
inline uint64_t LoadBytes(const char* from, size_t count) {
    if (count == 8) return LoadBytes(from);
    if (count >= 4) {
        uint32_t first, last;
        std::memcpy(&first, from, sizeof first);
        std::memcpy(&last, from + count - sizeof last, sizeof last);
        return first | uint64_t{last} << (count - sizeof last) * 8;
    }
    uint64_t bytes = 0;
    for (size_t i = 0; i < count; ++i)
        bytes |= uint64_t{static_cast<unsigned char>(from[i])} << i * 8;
    return bytes;
}

inline size_t FirstMark(uint64_t marks) {
    return static_cast<size_t>(std::countr_zero(marks)) / 8;
}

}  // namespace engine::TinyJSON
