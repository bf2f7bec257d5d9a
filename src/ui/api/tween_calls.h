#pragma once

#include <optional>
#include <string>

#include "platform/drawing/renderer.h"
#include "platform/engine/transform.h"
#include "platform/tween/tween.h"

namespace game {

// Changes the first renderer's own value of a material property over the duration; with a duration of 0, at
// once.
std::optional<engine::Tween> TweenMaterialFloat(engine::Transform* trans, const std::string& property_name,
                                                float value, float duration);

// Sets a renderer's override of a material property, and stops running tweens of it.
void SetOverrideAtOnce(engine::Renderer& renderer, const std::string& property, engine::Value value);

}  // namespace game
