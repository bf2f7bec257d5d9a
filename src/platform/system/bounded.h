#pragma once

#include <concepts>
#include <limits>

namespace engine {

// Whole numbers from scripts and files may be the largest there are. What is reckoned from them ends at the
// bounds of its type.
template <std::integral Number>
constexpr Number BoundedSum(Number a, Number b) {
    Number sum{};
    if (!__builtin_add_overflow(a, b, &sum)) return sum;
    return b > 0 ? std::numeric_limits<Number>::max() : std::numeric_limits<Number>::min();
}

}  // namespace engine
