#pragma once

#include "platform/engine/component.h"

namespace game {

// Gives every animator of its object and those below it a random "Offset", so that equal figures don't move
// in step.
class AnimationRandom : public engine::Component {
  public:
    void SwitchedOn() override;
};

}  // namespace game
