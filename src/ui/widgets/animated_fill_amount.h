#pragma once

#include "platform/engine/component.h"

namespace engine {
class UISprite;
}

namespace game {

// Lets an animation fill a sprite.
class AnimatedFillAmount : public engine::Component {
  public:
    float fillAmount = 1;

    void SwitchedOn() override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::UISprite> mBasicSprite;
};

}  // namespace game
