#pragma once

#include "platform/drawing/light.h"
#include "platform/engine/scene_object.h"

namespace game {

// Restricts its object's light to the object's layer.
class Lightcullingmask : public engine::Component {
  public:
    void Started() override {
        if (auto* light = Owner().Get<engine::Light>()) light->LightOnly(Owner().layer);
    }
};

}  // namespace game
