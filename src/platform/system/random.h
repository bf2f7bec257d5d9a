#pragma once

#include <cstdint>

namespace engine {

// The one source behind every draw, so that a seed replays a battle.
class Random {
  public:
    static void Seed(uint64_t seed);
    static float Range(float low, float high);  // both ends included
    static int Range(int low, int high);        // high excluded; low when the range is empty
    static uint64_t Next();
};

}  // namespace engine
