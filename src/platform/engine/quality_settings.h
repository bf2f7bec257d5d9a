#pragma once

namespace engine {

// How much the renderer does for a good picture.
struct QualitySettings {
    static inline int level = 0;  // 0 is the best
};

}  // namespace engine
