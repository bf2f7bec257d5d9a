#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {
class Collider;
}

namespace game {

// Calls the scripts when a collider enters or leaves the trigger collider of its object.
class ColliderTriggerListener : public engine::Component {
  public:
    engine::Function<void(engine::Transform*)> onEnter;
    engine::Function<void(engine::Transform*)> onExit;

    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;
};

}  // namespace game
