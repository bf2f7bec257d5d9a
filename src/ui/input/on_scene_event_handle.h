#pragma once

#include "platform/engine/component.h"
#include "platform/engine/value.h"

namespace game {

class SceneCamera;

// Lets scripts click and press things of the scene without a finger: it hands their messages to the callbacks
// of the scene's camera on the same object.
class OnSceneEventHandle : public engine::Component {
  public:
    void OnClick(const engine::Value& object);
    // The object, and whether it is pressed.
    void OnPress(const engine::Value& object_and_state);

    void Created() override;

  private:
    engine::Ref<SceneCamera> m_scene_camera;
};

}  // namespace game
