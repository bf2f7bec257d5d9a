#pragma once

#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/math.h"

namespace engine {

struct Fog {
    enum class Mode { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

    bool enabled = false;
    Color color{0.5f, 0.5f, 0.5f, 1};
    float density = 0.01f;
    Mode mode = Mode::ExponentialSquared;
    float start = 0;
    float end = 300;
};

// How the scene as a whole looks.
struct RenderSettings {
    static inline Fog fog;
    // Textures of light worked out ahead. Renderers know theirs by its place.
    static inline std::vector<Ref<Texture>> lightmaps;
};

}  // namespace engine
