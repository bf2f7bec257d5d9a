/*
 * Steers towards a point some way ahead on the path with a velocity that builds up and eases off,
 * so corners are cut smoothly. Arrival is judged from the distance left and reported through
 * OnTargetReached, which filters it.
 */
#include "battle/field/ai_path_custom.h"

#include <algorithm>
#include <cmath>

#include "battle/field/field_unit.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/transform.h"

namespace game {

using engine::Vector3;

void AIPathCustom::OnTargetReached() {
    const auto* unit = Owner().Get<FieldUnit>();
    const bool retreats = unit && unit->GetCurState() == EnumAICharacterState::Retreat;
    // The path's end counts only if the destination is reached too, except for a retreating unit.
    if (!retreats && !ReachedDestination()) return;
    if (auto callback = m_target_reached_callback) callback();
}

Vector3 AIPathCustom::CalculateNextPosition(float delta, Vector3& direction) {
    const Vector3 place = Position();
    interpolator.MoveToCircleIntersection(place, pickNextWaypointDist);
    Vector3 way = HasPath() ? interpolator.Position() - place : Vector3();
    way.y = 0;
    const float rest = way.Length() + RemainingDistance();
    const bool was_there = reachedEndOfPath;
    reachedEndOfPath = HasPath() && rest <= endReachedDistance;
    // Reports only the step into range, not each frame spent there.
    if (reachedEndOfPath && !was_there) OnTargetReached();

    const Vector3 forward = Rotation() * (RotationIn2D() ? Vector3::Up() : Vector3::Forward());
    if (Vector3::Angle(way, {forward.x, 0, forward.z}) < 5)
        if (auto callback = RotateOverCallback) callback();

    const bool walks = HasPath() && !(reachedEndOfPath && stopsAtEnd);
    // With a slowdown distance of 4 and 1 left, the pace is half.
    const float pace = rest < slowdownDistance ? std::sqrt(rest / slowdownDistance) : 1;
    // A negative value is a multiple of maxSpeed: -2 at speed 3 means 6.
    const float acceleration = maxAcceleration < 0 ? -maxAcceleration * maxSpeed : maxAcceleration;
    m_velocity = Vector3::MoveTowards(m_velocity, walks ? way.Normalized() * (maxSpeed * pace) : Vector3(),
                                      acceleration * delta);
    direction = m_velocity;
    return place + m_velocity * delta;
}

}  // namespace game
