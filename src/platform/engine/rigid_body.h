#pragma once

#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

// Makes its object a body of the physics. Its own movement rests while the body is kinematic. Bodies fall
// down to the ground at y = 0 and pass through each other: enough for what is thrown about and fades away.
class RigidBody : public Component {
  public:
    enum class ForceMode { Force = 0, Impulse = 1, VelocityChange = 2, Acceleration = 5 };

    bool isKinematic = false;
    bool useGravity = true;
    float mass = 1;
    float drag = 0;
    float angularDrag = 0.05f;
    int constraints = 0;      // bits: position x 2, y 4, z 8; rotation x 16, y 32, z 64
    Vector3 velocity;         // units a second
    Vector3 angularVelocity;  // degrees a second

    // A force or an acceleration works for the length of one step of the physics.
    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);

    static const std::vector<RigidBody*>& All();  // that are switched on

    // For the physics.
    void Advance(float seconds);

    void SwitchedOn() override;
    void SwitchedOff() override;
};

}  // namespace engine
