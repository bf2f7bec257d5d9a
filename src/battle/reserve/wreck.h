#pragma once

#include <vector>

#include "platform/drawing/renderer.h"

namespace game {

// Lets the wreck of a vehicle sink below the place where it stood while its shadow fades, by so much at each
// step, and hides it then. All parts have the first one's shadow.
void SinkWreck(engine::SceneObject* wreck, engine::Vector3 place,
               std::vector<engine::Ref<engine::Renderer>> parts, float fading);

// The material that the picture of a part has for itself; none without a picture.
engine::Material* MaterialOf(const engine::Ref<engine::Renderer>& part);
engine::Renderer* FindRenderer(engine::SceneObject* model, std::string_view name);

}  // namespace game
