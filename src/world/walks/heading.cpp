/*
 * Turns a direction into one of eight headings by sorting its angle into sectors of 45 degrees.
 */
#include "world/walks/heading.h"

#include <cmath>

#include "platform/engine/math.h"

namespace game {

Heading HeadingOf(float x, float y) {
    const float angle = std::atan2(y, x) * engine::kDegrees;
    float low = 67.5f;
    for (const auto heading : {Heading::Up, Heading::UpRight, Heading::Right, Heading::DownRight,
                               Heading::Down, Heading::DownLeft}) {
        if (angle >= low && angle <= low + 45) return heading;
        low -= 45;
    }
    // Left lies across the jump from 180 to -180 degrees, so it needs two tests.
    return angle <= -157.5f || angle >= 157.5f ? Heading::Left : Heading::UpLeft;
}

}  // namespace game
