/*
 * Steps one 64-bit state by a constant and mixes it, as SplitMix64 does, so equal seeds give equal
 * sequences.
 */
#include "platform/system/random.h"

#include <random>

namespace engine {
namespace {

uint64_t s_state = std::random_device{}();

}  // namespace

void Random::Seed(uint64_t seed) {
    s_state = seed;
}

uint64_t Random::Next() {
    uint64_t z = (s_state += 0x9E3779B97F4A7C15);
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return z ^ (z >> 31);
}

float Random::Range(float low, float high) {
    // The top 53 bits, which a double holds exactly, over 2^53 - 1 give 0 to 1 with both ends.
    double part = static_cast<double>(Next() >> 11) / static_cast<double>((uint64_t{1} << 53) - 1);
    return static_cast<float>(low + (static_cast<double>(high) - low) * part);
}

int Random::Range(int low, int high) {
    if (high <= low) return low;
    // Widened first: from -2000000000 to 2000000000 is more than an int holds.
    uint64_t span = static_cast<uint64_t>(static_cast<int64_t>(high) - low);
    return static_cast<int>(low + static_cast<int64_t>(Next() % span));
}

}  // namespace engine
