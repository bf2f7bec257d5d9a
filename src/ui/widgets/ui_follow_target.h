#pragma once

#include "platform/engine/component.h"
#include "platform/engine/transform.h"

namespace engine {
class Camera;
}

namespace game {

// Keeps a widget over something in the scene.
class UIFollowTarget : public engine::Component {
  public:
    engine::Ref<engine::Transform> target;
    engine::Ref<engine::Camera> gameCamera;  // sees the target; found by its layer when not set
    engine::Ref<engine::Camera> uiCamera;    // draws the widget; found by its layer when not set
    float uiPlaneDistanceFromCamera = 0;
    bool disableIfInvisible = true;  // only what the game camera shows counts as visible

    void SetVisible(bool val);

    void Started() override;
    void LateUpdate() override;

  protected:
    virtual void OnUpdate(bool /*isVisible*/) {}

  private:
    bool mIsVisible = false;
};

}  // namespace game
