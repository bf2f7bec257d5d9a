#pragma once

namespace engine {

// Smooth hills and valleys, about 0 to 1 high, always the same at the same place.
float PerlinNoise(float x, float y);

}  // namespace engine
