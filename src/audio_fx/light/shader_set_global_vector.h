#pragma once

#include "platform/engine/component.h"

namespace game {

// Tells all shaders the time: the seconds divided by 20, once, twice and three times.
class ShaderSetGlobalVector : public engine::Component {
  public:
    bool use_real_time = true;  // else game time

    static void SetGlobalRealTime();
    static void SetGlobalScaledTime();

    void Started() override { Update(); }
    void Update() override { use_real_time ? SetGlobalRealTime() : SetGlobalScaledTime(); }
};

}  // namespace game
