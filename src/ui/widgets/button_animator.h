#pragma once

#include "platform/engine/component.h"

namespace engine {
class Animator;
}

namespace game {

// Lets an animation move its button when it is pressed: the button is as large as the animated child.
class ButtonAnimator : public engine::Component {
  public:
    static constexpr const char* ANIMATOR_PATH = "prefab/ui/button_animator";
    static constexpr const char* BUTTON_ON_STATE_NAME = "button_animation_on";

    void OnPress(bool is_pressed);

    void Created() override;
    void LateUpdate() override;

  private:
    void GiveUp(const char* why);

    engine::Ref<engine::Animator> m_animator;
};

}  // namespace game
