/*
 * Gathers a finger's movement into a smoothed speed, then spends that speed frame by frame after
 * the release.
 */
#include "platform/toolkit/push.h"

#include <algorithm>
#include <cmath>

namespace engine {

void Push::Hold(float seconds) {
    const float fresh = 1 - std::exp(-20 * seconds);
    speed = speed * (1 - fresh) + moved * (fresh / seconds);
    moved = {};
}

void Push::Release(float seconds) {
    const Vector2 before = speed;
    Hold(seconds);
    if (speed.Length() < before.Length()) speed = before;
}

Vector2 Push::Carry(float amount, float seconds) {
    // An amount of 35 gives a slowing of 5, so a speed of 1000 covers 200 units in all.
    const float slowing = 175 / std::max(amount, 1e-3f);
    const float kept = std::exp(-slowing * seconds);
    const Vector2 way = speed * ((1 - kept) / slowing);
    speed = speed * kept;
    return way;
}

}  // namespace engine
