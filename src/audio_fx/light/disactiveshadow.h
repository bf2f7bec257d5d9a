#pragma once

#include "platform/engine/scene_object.h"

namespace game {

// Hides the shadow object of a model that is scaled down.
class disactiveshadow : public engine::Component {
  public:
    float a = 135;  // the shadow is hidden below this scale
    engine::Ref<engine::SceneObject> S;

    // Templates store these two. Nothing reads them.
    float b = 134;
    engine::Vector3 ScaleValue;

    void Started() override {
        if (S && GetTransform().LocalScale().x < a) S->SetActive(false);
    }
};

}  // namespace game
