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

// How rich the areas of a server tile are, as a carpet of coloured squares.
class ResourceRichnessRenderer : public engine::Component {
  public:
    void Init() {}  // for scripts, which call it first
    void Draw(int map_id);
};

}  // namespace game
