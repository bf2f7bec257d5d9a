#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/math.h"

namespace game::Util {

// 1.5k, 12m, 3b, 7.25t: at most that many decimals; none given shows up to seven digits.
std::string LongValueToString(int64_t value, int point_length);
// Always with that many decimals, halves rounded away from zero: 0.125 is 0.13.
std::string FixedToString(double value, int decimals);
// 1,000,000
std::string LongValueToCommaString(int64_t value);

// An empty list gives the value that every other one beats.
int64_t Max(const std::vector<int64_t>& values);
int64_t Min(const std::vector<int64_t>& values);

// Both ends included.
int RandomRange(int min, int max);
// Each component to the nearest whole number, halves to the even neighbour.
engine::Vector3 Round(const engine::Vector3& v);

}  // namespace game::Util
