#pragma once

#include "platform/engine/animator.h"

namespace game {

// Plays the idle state of its object's animator in real time, so that a figure still moves while the game is
// paused. All other states follow the game's time.
class AnimatorActionIgnoreTimeScale : public engine::Component {
  public:
    bool ApplyToAllAction = false;  // real time for every state

    void Started() override;
    void Update() override;

  private:
    engine::Ref<engine::Animator> ani;
};

}  // namespace game
