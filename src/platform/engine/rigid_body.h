#pragma once

#include "platform/engine/component.h"

namespace engine {

// Makes its object a body of the physics. Its own movement rests while the body is kinematic.
class RigidBody : public Component {
  public:
    bool isKinematic = false;
    bool useGravity = true;
    float mass = 1;
};

}  // namespace engine
