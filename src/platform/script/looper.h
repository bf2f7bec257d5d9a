#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {

class ScriptState;

// Gives scripts their turn in every frame: through its events, and through the wait functions that
// Prepare adds to the state.
//
//     StartCoroutine(function()
//         WaitFrames(2)
//         WaitSeconds(0.5)      -- of game time
//         WaitUntil(function() return ready end)
//     end)
class ScriptLooper : public Component {
  public:
    Event<> onUpdate;
    Event<> onLateUpdate;
    Event<> onFixedUpdate;

    // Scripts find the looper as the global "Looper".
    void Prepare(ScriptState& state);

    void Update() override {
        m_coroutines.Guarded("script");
        onUpdate.Guarded("script");
    }
    void LateUpdate() override { onLateUpdate.Guarded("script"); }
    void FixedUpdate() override { onFixedUpdate.Guarded("script"); }
    void Destroyed() override;

  private:
    Event<> m_coroutines;  // separate from onUpdate, which scripts may replace
};

void DescribeScriptRuntime();

}  // namespace engine
