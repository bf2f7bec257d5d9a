#pragma once

#include "platform/drawing/material.h"
#include "platform/engine/component.h"

namespace game {

// Darkens or brightens all that its camera draws, and then goes.
class ScreenFadeController : public engine::Component {
  public:
    float duration = -1;  // seconds
    bool fade_in = true;

    // What the picture of the camera goes through; none before the start.
    engine::Material* FadeMaterial() const { return mMaterial.Get(); }

    void Started() override;
    void SwitchedOff() override;
    void Destroyed() override;

  private:
    engine::Step EndLater();
    engine::Ref<engine::Material> mMaterial;
};

}  // namespace game
