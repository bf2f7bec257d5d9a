/*
 * Computes gradient noise: each crossing of the whole-number grid gets a fixed slope from a hash,
 * and a point blends the slopes of the four crossings around it.
 */
#include "platform/drawing/noise.h"

#include <cmath>
#include <cstdint>

namespace engine {
namespace {

// The slope that the surface has at a crossing of the grid, along the way to a point beside it.
float Slope(int64_t column, int64_t row, float x, float y) {
    // Unsigned arithmetic wraps, so negative cells work too. The top three bits of the mixed
    // result pick one of eight directions.
    uint64_t hash = static_cast<uint64_t>(column) * 0x9E3779B97F4A7C15u + static_cast<uint64_t>(row);
    hash = (hash ^ (hash >> 30)) * 0xBF58476D1CE4E5B9u;
    hash = (hash ^ (hash >> 27)) * 0x94D049BB133111EBu;
    switch (hash >> 61) {
        case 0:
            return x + y;
        case 1:
            return x - y;
        case 2:
            return y - x;
        case 3:
            return -x - y;
        case 4:
            return x;
        case 5:
            return -x;
        case 6:
            return y;
        default:
            return -y;
    }
}

float Smooth(float t) {
    return t * t * t * (t * (t * 6 - 15) + 10);
}

}  // namespace

float PerlinNoise(float x, float y) {
    constexpr float kFarthest = 1e15f;
    // Written as a negation so that NaN is caught as well. Larger values might not fit the int64_t
    // casts below.
    if (!(std::fabs(x) < kFarthest && std::fabs(y) < kFarthest)) return 0.5f;
    const float left = std::floor(x), low = std::floor(y);
    const auto column = static_cast<int64_t>(left), row = static_cast<int64_t>(low);
    x -= left;
    y -= low;
    const float right_part = Smooth(x);
    const auto along = [&](int64_t at_row, float up) {
        const float a = Slope(column, at_row, x, up);
        return a + (Slope(column + 1, at_row, x - 1, up) - a) * right_part;
    };
    const float lower = along(row, y);
    // On a crossing itself every slope counts for nothing, which leaves exactly 0.5.
    return 0.5f + (lower + (along(row + 1, y - 1) - lower) * Smooth(y)) * 0.5f;
}

}  // namespace engine
