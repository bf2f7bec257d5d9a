#pragma once

#include "platform/engine/transform.h"

namespace game {

struct ShaderUtil {
    // Put the shader of the dragon, or of its fence, on the first model at or below the transform. False when
    // there is no model.
    static bool FixDragonModel(engine::Transform* trans);
    static bool FixDragonFence(engine::Transform* trans);
};

}  // namespace game
