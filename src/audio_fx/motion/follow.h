#pragma once

#include "platform/engine/component.h"
#include "platform/engine/transform.h"

namespace game {

// Keeps its object at the position of the target.
class Follow : public engine::Component {
  public:
    engine::Ref<engine::Transform> Target;

    void FollowTarget() {
        if (Target) GetTransform().SetPosition(Target->Position());
    }

    void Started() override { FollowTarget(); }
    void Update() override { FollowTarget(); }
};

}  // namespace game
