#pragma once

#include "platform/engine/scene_object.h"

// Objects that move or show themselves.
namespace game {

// Shows a copy of a template at its own place: after some time, for some time, and again at the press of a
// key.
class AttachPrefab : public engine::Component {
  public:
    engine::Ref<engine::SceneObject> prefab;
    float delaytime = 0;
    float lifetime = 0;  // 0: for ever
    int isStartKey = 0;  // the code of the key's character
    engine::Ref<engine::SceneObject> go;
    float timer = 0;

    void Operate();

    void Created() override;
    void SwitchedOn() override;
    void Update() override { Operate(); }

  private:
    void PutUp();
};

// Stays where its target is.
class Follow : public engine::Component {
  public:
    engine::Ref<engine::Transform> Target;

    void FollowTarget();

    void Started() override { FollowTarget(); }
    void Update() override { FollowTarget(); }
};

// Turns its object, in degrees a second.
class RotationController : public engine::Component {
  public:
    float speedX = 20;
    float speedY = 30;
    float speedZ = 40;

    void Update() override;
};

}  // namespace game
