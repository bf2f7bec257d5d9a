#pragma once

#include <cstdint>

#include "platform/engine/component.h"
#include "platform/engine/scene_object.h"

namespace game {

// Lets the animations of a model switch its fire on and off.
class BeginFire : public engine::Component {
  public:
    engine::Ref<engine::SceneObject> gb;      // the fire that was switched last
    engine::Ref<engine::SceneObject> gbname;  // the fire to switch

    void Fire(int32_t value);  // 1 on, 0 off
};

}  // namespace game
