#pragma once

namespace engine {

// The frame loop's turn for delayed calls (see Component::CallLater).
void RunDelayedCalls();

}  // namespace engine
