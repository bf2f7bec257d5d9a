#pragma once

#include "platform/engine/math.h"

namespace engine {

// How often a view that springs back looks for the end of its content again. Without an end, what pulses in a
// list would move the view for ever.
constexpr int kMostLooks = 10;

// What a dragging finger gives to the thing it lets go of.
struct Push {
    Vector2 speed;  // units a second
    Vector2 moved;  // by the finger since the last frame

    void Add(Vector2 way) { moved = moved + way; }
    // A frame with the finger down. What it did lately counts more than what it did before.
    void Hold(float seconds);
    // The frame in which the finger has left. It may have done so early in it, so this never slows the push.
    void Release(float seconds);
    // A frame after that. The way to go; the speed falls at a steady rate and so covers a part of itself in
    // all.
    Vector2 Carry(float amount, float seconds);
};

}  // namespace engine
