/*
 * Finds the part of the world map that a camera shows, by casting rays through points of the
 * screen and keeping the hits on pressRoot. Ground does this for the view zone and the constrain
 * offsets, and its callers choose what a miss counts as. Nothing is cached, so a result holds only
 * until the camera moves. World x and z become map x and y, ten map coordinates to a unit.
 */
#include "world/map/world_map_camera.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/engine/physics.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"

namespace game {
namespace {

constexpr float kLastCoordinate = 3599;
constexpr float kCoordinates = 10;  // in a unit of the world
constexpr float kMargin = 1;
constexpr float kRadians = 0.017453292f;
constexpr float kFar = std::numeric_limits<float>::max();

// A world x of 12.34 gives 122.4 with margin -1 and 124.4 with margin 1, which the callers round
// outwards to 122 and 125. The clamp comes before their cast to int, so the huge fallbacks of a
// miss end at 0 or 3599.
float MapCoordinate(float world, float margin) {
    return std::clamp(world * kCoordinates + margin, 0.0f, kLastCoordinate);
}

engine::Vector3 All(float value) {
    return {value, value, value};
}

}  // namespace

engine::Camera* WorldMapCamera::Cam() const {
    return Owner().Get<engine::Camera>();
}

engine::Vector3 WorldMapCamera::Ground(float x, float y, engine::Vector3 fallback) const {
    const engine::Camera* camera = Cam();
    if (!camera || !pressRoot) return fallback;
    engine::Vector2 screen = engine::Screen::Size();
    for (const engine::RayHit& hit :
         engine::Physics::RayCastAll(camera->ScreenRay(engine::Vector2{x * screen.x, y * screen.y})))
        if (pressRoot == hit.GetTransform()) fallback = hit.point;
    return fallback;
}

int WorldMapCamera::ViewZoneMapCoordsXMin() const {
    return static_cast<int>(std::floor(MapCoordinate(Ground(0, 1, All(-kFar)).x, -kMargin)));
}

int WorldMapCamera::ViewZoneMapCoordsXMax() const {
    return static_cast<int>(std::ceil(MapCoordinate(Ground(1, 1, All(kFar)).x, kMargin)));
}

int WorldMapCamera::ViewZoneMapCoordsYMin() const {
    return static_cast<int>(std::floor(MapCoordinate(Ground(0, 0, All(-kFar)).z, -kMargin)));
}

int WorldMapCamera::ViewZoneMapCoordsYMax() const {
    return static_cast<int>(std::ceil(MapCoordinate(Ground(0, 1, All(kFar)).z, kMargin)));
}

engine::Rectangle WorldMapCamera::ViewZoneMapCoordsRect() const {
    int x = ViewZoneMapCoordsXMin(), y = ViewZoneMapCoordsYMin();
    return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(ViewZoneMapCoordsXMax() - x),
            static_cast<float>(ViewZoneMapCoordsYMax() - y)};
}

engine::Rectangle WorldMapCamera::ViewZoneWorldPosRect() const {
    constexpr float kEdge = 0.1f;
    engine::Vector3 low = Ground(0, 0, {}), high = Ground(1, 1, {});
    return {low.x - kEdge, low.z - kEdge, high.x - low.x + kEdge, high.z - low.z + 2 * kEdge};
}

// The way back to the camera from the point it looks at, for ground at height 0 and a view along
// z. Height 10 and pitch 45 give {0, 10, -10}; the pitch must not be 0, as its tangent divides.
engine::Vector3 WorldMapCamera::CameraLookingOffset() const {
    float height = GetTransform().LocalPosition().y;
    float pitch = GetTransform().LocalAngles().x * kRadians;
    return {0, height, -height / std::tan(pitch)};
}

// A lower edge from x 20 to x 26 gives 3. Both corners share one fallback, so the result is 0 when
// both miss the ground.
float WorldMapCamera::CameraConstrainOffsetXMin() const {
    return (Ground(1, 0, All(-kFar)).x - Ground(0, 0, All(-kFar)).x) * 0.5f;
}

float WorldMapCamera::CameraConstrainOffsetZMin() const {
    return (Ground(0.5f, 0.5f, All(kFar)).z - Ground(0.5f, 0, All(-kFar)).z) * 0.5f;
}

float WorldMapCamera::CameraConstrainOffsetZMax() const {
    return (Ground(0.5f, 0.5f, All(-kFar)).z - Ground(0.5f, 1, All(kFar)).z) * 0.5f;
}

// Takes pixels, where Ground takes parts of the screen. A miss gives a default Vector3, which the
// caller cannot tell from a hit at that place.
engine::Vector3 WorldMapCamera::GetRayCastHitPos(engine::Vector2 screenPos) const {
    const engine::Camera* camera = Cam();
    if (!camera || !pressRoot) return {};
    for (const engine::RayHit& hit : engine::Physics::RayCastAll(camera->ScreenRay(screenPos)))
        if (pressRoot == hit.GetTransform()) return hit.point;
    return {};
}

}  // namespace game
