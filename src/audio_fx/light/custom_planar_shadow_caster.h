#pragma once

#include "platform/drawing/renderer.h"
#include "platform/engine/transform.h"

namespace game {

// Its object's shadow falls on a plane of its own instead of the scene's.
class CustomPlanarShadowCaster : public engine::Component {
  public:
    engine::Ref<engine::Transform> receiveShadowPlanar;  // none: the scene's plane

    engine::Renderer* Rd();
    void SetPropertyBlock();
    void ClearPropertyBlock();

    void SwitchedOn() override { SetPropertyBlock(); }
    void Update() override { SetPropertyBlock(); }
    void SwitchedOff() override { ClearPropertyBlock(); }

  private:
    engine::Ref<engine::Renderer> rd;
};

}  // namespace game
