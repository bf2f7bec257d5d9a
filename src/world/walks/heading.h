#pragma once

#include <cstdint>

namespace game {

// Where a figure looks on the screen.
enum class Heading : uint8_t { Up, UpRight, Right, DownRight, Down, DownLeft, Left, UpLeft };

// The heading of a way: x to the right, y up. Exactly between two headings, the one listed first counts.
Heading HeadingOf(float x, float y);

}  // namespace game
