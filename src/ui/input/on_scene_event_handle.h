#pragma once

#include "platform/engine/component.h"
#include "platform/engine/value.h"

namespace game {

class SceneCamera;

// Lets scripts simulate clicks and presses in the scene: their messages to this object are passed to the
// callbacks of the SceneCamera on the same object.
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
