#pragma once

#include "platform/engine/component.h"

namespace engine {

// The near end of a tool that drives the client's screens for tests. Development builds carry it on the
// object "Game"; without it no such tool may touch them.
class UiTestAgent : public Component {};

}  // namespace engine
