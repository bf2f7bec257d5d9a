/*
 * Keeps the list of switched-on cameras and converts points between world, viewport and screen.
 * Viewport points run from 0 to 1 across the camera's rectangle and are the middle step between
 * the other two. HalfView gives the scale in both directions, so a change to it keeps them inverse
 * to each other.
 */
#include "platform/engine/camera.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"

namespace engine {
namespace {

std::vector<Camera*>& Running() {
    static auto* cameras = new std::vector<Camera*>;
    return *cameras;
}

float Ratio(float a, float b) {
    return b != 0 ? a / b : 0;
}

}  // namespace

void Camera::SwitchedOn() {
    Running().push_back(this);
}

void Camera::SwitchedOff() {
    std::erase(Running(), this);
}

std::vector<Camera*> Camera::All() {
    std::vector<Camera*> cameras = Running();
    // Cameras of equal depth keep the order in which they were switched on. ForLayer relies on
    // this sorting to find the one that draws first.
    std::stable_sort(cameras.begin(), cameras.end(),
                     [](Camera* a, Camera* b) { return a->depth < b->depth; });
    return cameras;
}

Camera* Camera::ForLayer(int layer) {
    for (Camera* camera : All())
        if (camera->Draws(layer)) return camera;
    return nullptr;
}

Vector2 Camera::Pixels() const {
    if (!targetTexture) return Screen::Size();
    return {static_cast<float>(targetTexture->width), static_cast<float>(targetTexture->height)};
}

float Camera::Aspect() const {
    Vector2 screen = Pixels();
    float aspect = Ratio(screen.x * viewport.width, screen.y * viewport.height);
    return aspect > 0 ? aspect : 1;
}

Vector2 Camera::HalfView(float distance) const {
    // Half the height: 60 degrees at a distance of 10 give 10 * tan(30°), about 5.77. An
    // orthographic view is the same size at any distance.
    float height = orthographic ? orthographicSize : distance * std::tan(fieldOfView / 2 / kDegrees);
    return {height * Aspect(), height};
}

Vector3 Camera::WorldToViewport(Vector3 world) const {
    const Transform& place = GetTransform();
    Vector3 seen = place.Rotation().Inverse() * (world - place.Position());
    Vector2 half = HalfView(seen.z);
    // Behind a perspective camera the half sizes turn negative with z, so x and y come out
    // mirrored; z tells such points apart.
    return {0.5f + Ratio(seen.x, half.x) / 2, 0.5f + Ratio(seen.y, half.y) / 2, seen.z};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const {
    const Transform& place = GetTransform();
    Vector2 half = HalfView(point.z);
    Vector3 seen{(point.x * 2 - 1) * half.x, (point.y * 2 - 1) * half.y, point.z};
    return place.Position() + place.Rotation() * seen;
}

Vector3 Camera::ScreenToViewport(Vector3 point) const {
    Vector2 screen = Pixels();
    // With a viewport from 0.5, 0.5 wide, on 1000 pixels, pixel 750 gives (750 - 500) / 500 = 0.5.
    return {Ratio(point.x - viewport.x * screen.x, viewport.width * screen.x),
            Ratio(point.y - viewport.y * screen.y, viewport.height * screen.y), point.z};
}

Vector3 Camera::ViewportToScreen(Vector3 point) const {
    Vector2 screen = Pixels();
    return {(viewport.x + point.x * viewport.width) * screen.x,
            (viewport.y + point.y * viewport.height) * screen.y, point.z};
}

Ray Camera::ScreenRay(Vector3 point) const {
    Vector3 start = ScreenToWorld({point.x, point.y, nearClip});
    if (orthographic) return {start, GetTransform().Forward()};
    // Through a point one unit away: near ends can lie too close to the eye to aim with.
    return {start, (ScreenToWorld({point.x, point.y, 1}) - GetTransform().Position()).Normalized()};
}

}  // namespace engine
