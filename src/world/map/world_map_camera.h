#pragma once

#include "platform/engine/camera.h"
#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

// Tells which part of the world map its camera sees. The scripts move it.
class WorldMapCamera : public engine::Component {
  public:
    float cameraScaleRate = 0;                 // kept for the scripts
    engine::Ref<engine::Transform> pressRoot;  // the ground

    engine::Transform* PressRoot() const { return pressRoot.Get(); }
    engine::Camera* Cam() const;

    // In map coordinates, from 0 to 3599, with a little more on each side. A corner of the screen that shows
    // no ground gives the end of the map.
    int ViewZoneMapCoordsXMin() const;
    int ViewZoneMapCoordsXMax() const;
    int ViewZoneMapCoordsYMin() const;
    int ViewZoneMapCoordsYMax() const;
    engine::Rectangle ViewZoneMapCoordsRect() const;
    engine::Rectangle ViewZoneWorldPosRect() const;

    engine::Vector3 CameraLookingOffset() const;
    // Half of what the screen shows of the ground, to keep the camera over the map.
    float CameraConstrainOffsetXMin() const;
    float CameraConstrainOffsetXMax() const { return -CameraConstrainOffsetXMin(); }
    float CameraConstrainOffsetZMin() const;
    float CameraConstrainOffsetZMax() const;

    engine::Vector3 GetRayCastHitPos(engine::Vector2 screenPos) const;

  private:
    // Where the ground lies under a point of the screen, in parts of its size; else the given place.
    engine::Vector3 Ground(float x, float y, engine::Vector3 fallback) const;
};

}  // namespace game
