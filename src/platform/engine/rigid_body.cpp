/*
 * Moves bodies by their velocity, with gravity, drag, held axes and a floor at height 0. Bodies
 * are listed in All from SwitchedOn to SwitchedOff; AddForce changes only the velocity, and the
 * next Advance turns it into movement.
 */
#include "platform/engine/rigid_body.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace engine {
namespace {

constexpr float kGravity = 9.81f;

std::vector<RigidBody*>& Running() {
    static auto* bodies = new std::vector<RigidBody*>;
    return *bodies;
}

// The axes whose bits are set stand still.
Vector3 Free(Vector3 way, int held) {
    return {held & 1 ? 0 : way.x, held & 2 ? 0 : way.y, held & 4 ? 0 : way.z};
}

}  // namespace

const std::vector<RigidBody*>& RigidBody::All() {
    return Running();
}

void RigidBody::SwitchedOn() {
    Running().push_back(this);
}

void RigidBody::SwitchedOff() {
    std::erase(Running(), this);
}

void RigidBody::AddForce(Vector3 force, ForceMode mode) {
    if (isKinematic) return;
    const bool lasts = mode == ForceMode::Force || mode == ForceMode::Acceleration;
    const bool by_mass = mode == ForceMode::Force || mode == ForceMode::Impulse;
    // With a mass of 2 and a fixed step of 0.02, a force of 10 adds 0.1 as Force and 5 as Impulse.
    // A mass of 0 or less counts as 1.
    velocity += force * ((lasts ? Time::FixedDelta() : 1) / (by_mass && mass > 0 ? mass : 1));
}

void RigidBody::Advance(float seconds) {
    if (isKinematic) return;
    Transform& place = GetTransform();
    Vector3 position = place.Position();
    if (useGravity && position.y > 0) velocity.y -= kGravity * seconds;
    // The factor stops at 0, so strong drag halts a body instead of reversing it. Bits 1 to 3 of
    // constraints hold x, y and z here, bits 4 to 6 the turning below: 4 >> 1 is 2, which holds y.
    velocity = Free(velocity * std::max(0.0f, 1 - drag * seconds), constraints >> 1);
    angularVelocity = Free(angularVelocity * std::max(0.0f, 1 - angularDrag * seconds), constraints >> 4);
    if (velocity.SquaredLength() > 0) {
        const bool above = position.y >= 0;
        position += velocity * seconds;
        // Only a body that was not yet below the floor lands on it; one that starts underneath
        // moves freely.
        if (above && position.y <= 0) {
            position.y = 0;
            velocity = {};
        }
        place.SetPosition(position);
    }
    if (angularVelocity.SquaredLength() > 0)
        place.SetRotation(Quaternion::Euler(angularVelocity * seconds) * place.Rotation());
}

}  // namespace engine
