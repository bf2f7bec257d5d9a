#pragma once

#include "platform/engine/component.h"

namespace game {

// Switches its object off and on again each time the first animation on it or below it has ended.
class AnimatorTransLoopActive : public engine::Component {
  public:
    void Update() override;
};

}  // namespace game
