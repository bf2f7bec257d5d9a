#pragma once

#include "platform/engine/camera.h"

namespace game {

// Fits its camera to the part of the screen between two corners that another camera sees.
class ZRViewport : public engine::Component {
  public:
    engine::Ref<engine::Camera> sourceCamera;
    engine::Ref<engine::Transform> topLeft;
    engine::Ref<engine::Transform> bottomRight;
    float fullSize = 1;  // the camera's size if it filled the screen

    void Init();
    void UpdateCam();
    engine::Vector2 Size() const;  // between the corners, in the space of the first
    void LateUpdate() override { UpdateCam(); }

  private:
    engine::Ref<engine::Camera> mCam;
};

}  // namespace game
