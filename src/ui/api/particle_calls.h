#pragma once

#include "platform/engine/transform.h"

namespace game {

// Multiplies the size of the effects on an object and below it. Repeated calls add up.
void ScaleEffects(float scale_ratio, const engine::Transform& target);

}  // namespace game
