#pragma once

#include "platform/engine/component.h"
#include "platform/toolkit/ui_picture.h"

namespace game {

// Redraws the texture of its object when the colour has changed.
class ColorWatcher : public engine::Component {
  public:
    void Started() override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::UITexture> img;
    engine::Color lastColor;
};

}  // namespace game
