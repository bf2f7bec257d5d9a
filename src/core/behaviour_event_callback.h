#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace game {

// Lets scripts follow the life of an object with functions of their own.
class BehaviourEventCallback : public engine::Component {
  public:
    using Callback = engine::Function<void()>;
    Callback OnAwake, OnStart, OnUpdate, OnLateUpdate, OnDestroyCb;

    void Created() override { OnAwake(); }
    void Started() override { OnStart(); }
    void Update() override { OnUpdate(); }
    void LateUpdate() override { OnLateUpdate(); }
    void Destroyed() override { OnDestroyCb(); }
};

}  // namespace game
