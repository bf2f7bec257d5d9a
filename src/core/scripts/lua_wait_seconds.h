#pragma once

#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/value.h"

namespace engine {
class ScriptState;
}

namespace game {

// Waits in real seconds for scripts: each has a slot, and the script function "CheckCoroutine" is told the
// slot when its time has passed.
class LuaWaitSeconds {
  public:
    static void Init(engine::ScriptState& state);
    static int AddWaitSeconds(float interval);
    static void RemoveWait(int slot);
    static void CheckWait();
};

class LuaWaitSecondsHelper : public engine::Component {
  public:
    void Update() override;
    engine::Step CheckForEndOfFrame();
};

}  // namespace game
