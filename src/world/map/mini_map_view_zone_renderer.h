#pragma once

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

// The frame on the small map around what the camera sees: four bands along a trapezoid.
class MiniMapViewZoneRenderer : public engine::Component {
  public:
    engine::Vector3 TopLeft, BotLeft, TopRight, BotRight;
    float LineWidth = 0;

    void Draw();
};

}  // namespace game
