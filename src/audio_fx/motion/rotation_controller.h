#pragma once

#include "platform/engine/component.h"

namespace game {

// Turns its object about the object's own axes.
class RotationController : public engine::Component {
  public:
    float speedX = 20;  // degrees a second
    float speedY = 30;
    float speedZ = 40;

    void Update() override;
};

}  // namespace game
