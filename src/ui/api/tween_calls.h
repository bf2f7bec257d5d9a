#pragma once

#include <optional>
#include <string>

#include "platform/engine/transform.h"
#include "platform/tween/tween.h"

namespace game {

// Changes a value that overrides the one of the first renderer's material, at once without a duration.
std::optional<engine::Tween> TweenMaterialFloat(engine::Transform* trans, const std::string& property_name,
                                                float value, float duration);

}  // namespace game
