#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace game {

// Lets scripts follow the life of an object with functions of their own.
class BehaviourEventCallback : public engine::Component {
  public:
    using Callback = engine::Function<void()>;
    Callback OnAwake, OnStart, OnUpdate, OnLateUpdate, OnDestroyCb;

    void Created() override { Call(OnAwake); }
    void Started() override { Call(OnStart); }
    void Update() override { Call(OnUpdate); }
    void LateUpdate() override { Call(OnLateUpdate); }
    void Destroyed() override { Call(OnDestroyCb); }

  private:
    // The object may outlive the scripts, and would have a complaint about them in every frame.
    static void Call(Callback& callback) {
        const std::shared_ptr<engine::ScriptValue> script = callback.GetScript();
        if (script && !script->IsOpen()) callback = nullptr;
        callback();
    }
};

}  // namespace game
