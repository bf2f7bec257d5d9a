#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace game {

// Hit points, strengths and prices come from scripts and tables, which may send anything. Sums end at the
// limits of their type.
inline int AddPoints(int points, int64_t more) {
    return static_cast<int>(
        std::clamp<int64_t>(points + more, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

}  // namespace game
