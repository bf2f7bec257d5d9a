#pragma once

#include "platform/engine/camera.h"

namespace game {

// The camera of the nearest window, scene or view around the object; none when there is no such parent.
engine::Camera* GetTransCamera(const engine::Transform& target);

}  // namespace game
