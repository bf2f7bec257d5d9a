#pragma once

#include "platform/drawing/material.h"
#include "platform/engine/component.h"

namespace game {

// Darkens or brightens the picture of its camera and then removes itself.
class ScreenFadeController : public engine::Component {
  public:
    float duration = -1;  // seconds
    bool fade_in = true;

    // The material that the camera's picture is drawn with; none before the start.
    engine::Material* FadeMaterial() const { return mMaterial.Get(); }

    void Started() override;
    void SwitchedOff() override;
    void Destroyed() override;

  private:
    engine::Step EndLater();
    engine::Ref<engine::Material> mMaterial;
};

}  // namespace game
