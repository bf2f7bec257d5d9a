#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {
class Collider;
}

namespace game {

// Tells the scripts who comes into the object's trigger, and who leaves it.
class ColliderTriggerListener : public engine::Component {
  public:
    engine::Function<void(engine::Transform*)> onEnter;
    engine::Function<void(engine::Transform*)> onExit;

    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;
};

}  // namespace game
