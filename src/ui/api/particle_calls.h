#pragma once

#include "platform/engine/transform.h"

namespace game {

// Makes the effects on an object and below it larger or smaller, each time again.
void ScaleEffects(float scale_ratio, const engine::Transform& target);

}  // namespace game
