#pragma once

#include "platform/engine/scene_object.h"

namespace game {

// Shows a copy of a template at its own place: hidden for `delaytime` seconds, then shown for `lifetime`
// seconds. The key `isStartKey` starts the cycle again.
class AttachPrefab : public engine::Component {
  public:
    engine::Ref<engine::SceneObject> prefab;
    float delaytime = 0;
    float lifetime = 0;                   // 0: the copy stays
    int isStartKey = 0;                   // character code
    engine::Ref<engine::SceneObject> go;  // the attached copy; copied along with this object
    float timer = 0;                      // since the cycle started

    void Operate();

    void Created() override;
    void SwitchedOn() override;
    void Update() override { Operate(); }

  private:
    void PutUp();
};

}  // namespace game
