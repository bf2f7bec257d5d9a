#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace game {

// How much of a bar of equal steps is filled, when each step ends at a value of its own.
template <class Number>
float FilledPart(const std::vector<Number>& steps, int64_t value) {
    const auto next = std::ranges::upper_bound(steps, value);
    if (next == steps.end()) return 1;
    // Differences first: large values lie closer together than a float can tell.
    const auto before = static_cast<double>(next == steps.begin() ? 0 : *(next - 1));
    const auto part =
        static_cast<float>((static_cast<double>(value) - before) / (static_cast<double>(*next) - before));
    const auto full = static_cast<float>(next - steps.begin());
    return std::clamp((part + full) / static_cast<float>(steps.size()), 0.0f, 1.0f);
}

}  // namespace game
