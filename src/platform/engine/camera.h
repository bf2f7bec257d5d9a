#pragma once

#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

// Looks along its object's forward axis. Screen points are pixels from the lower left corner; their z is the
// distance in front of the camera.
class Camera : public Component {
  public:
    // What is wiped before the camera draws.
    enum class Clear { Background = 1, Color = 2, Depth = 3, Nothing = 4 };

    float depth = 0;  // higher ones draw later, over the others
    int cullingMask = -1;
    int eventMask = -1;
    Clear clear = Clear::Background;
    Color backgroundColor{0, 0, 0, 0};
    bool orthographic = false;
    float orthographicSize = 5;  // half the height of the view
    float fieldOfView = 60;      // from top to bottom
    float nearClip = 0.3f;
    float farClip = 1000;
    Rectangle viewport{0, 0, 1, 1};  // the part of the screen it fills

    Ref<Texture> targetTexture;  // draws there and not on the screen, in its pixels

    float Aspect() const;  // width by height
    bool Draws(int layer) const { return (static_cast<unsigned>(cullingMask) >> (layer & 31) & 1) != 0; }

    Vector3 WorldToViewport(Vector3 world) const;
    Vector3 ViewportToWorld(Vector3 point) const;
    Vector3 ScreenToViewport(Vector3 point) const;
    Vector3 ViewportToScreen(Vector3 point) const;
    Vector3 WorldToScreen(Vector3 world) const { return ViewportToScreen(WorldToViewport(world)); }
    Vector3 ScreenToWorld(Vector3 point) const { return ViewportToWorld(ScreenToViewport(point)); }
    // From the near end of the view through a screen point, which needs no z.
    Ray ScreenRay(Vector3 point) const;

    // All that are switched on, in the order in which they draw.
    static std::vector<Camera*> All();
    // The first one that draws the layer, or none.
    static Camera* ForLayer(int layer);

    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    Vector2 Pixels() const;
    Vector2 HalfView(float distance) const;
};

}  // namespace engine
