#pragma once

#include "platform/engine/value.h"

// Notes to the client's log, for a developer who puts them in while something is being looked into.
namespace game::Util {

// The seconds since the last call; it logs them with a running number. A number other than 0 sets that one,
// init starts over.
float ShowDeltaTime(int index = 0, bool init = false);

void ShowDebugInfo(const engine::List& values);

}  // namespace game::Util
