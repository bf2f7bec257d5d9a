/*
 * Walks an object along a path by distance travelled. Each Update first asks the seeker for a path
 * when one is due, then MovementUpdate works out the next place and rotation and FinalizeMovement
 * stores them. Answers arrive in OnPathComplete, which swaps the path and continues from the point
 * nearest the feet. Callbacks run in the middle of these steps and may replace or drop the path,
 * so state is settled before them and checked again after.
 */
#include "battle/field/ai_lerp_custom.h"

#include <algorithm>
#include <cmath>

#include "battle/field/field_unit.h"
#include "core/logs/debuger.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/transform.h"
#include "platform/system/clock.h"
#include "platform/system/error.h"

namespace game {

using engine::PathPointer;
using engine::Quaternion;
using engine::Time;
using engine::Vector3;

void AILerpCustom::SetCanMove(bool can_move) {
    // Only the change from standing to moving restarts the count, so repeated calls don't make
    // accelerateStartCallback fire again.
    if (can_move && !m_can_move) moveTime = 0;
    m_can_move = can_move;
}

Vector3 AILerpCustom::Position() const {
    return updatePosition ? GetTransform().Position() : m_simulated_position;
}

Quaternion AILerpCustom::Rotation() const {
    return updateRotation ? GetTransform().Rotation() : m_simulated_rotation;
}

bool AILerpCustom::ReachedDestination() const {
    if (!reachedEndOfPath) return false;
    // The path may end short of the destination, so that gap is added, without the height axis.
    // With 0.2 left to walk, a gap of 0.4 and a limit of 0.5, the end of the path is reached but
    // the destination isn't.
    Vector3 rest = destination - interpolator.EndPoint();
    (orientation == 1 ? rest.z : rest.y) = 0;
    return RemainingDistance() + rest.Length() < endReachedDistance;
}

Vector3 AILerpCustom::Velocity() const {
    const float delta = Time::Delta();
    // A frame of almost no time gives zero instead of a division by nearly nothing.
    return delta > 0.00001f ? (m_previous_position1 - m_previous_position2) / delta : Vector3();
}

Vector3 AILerpCustom::SteeringTarget() const {
    return HasPath() ? interpolator.Position() + interpolator.Tangent() : m_simulated_position;
}

void AILerpCustom::SetTarget(engine::Transform* target) {
    m_target = target;
    destination = target ? target->Position() : kNoDestination;
}

bool AILerpCustom::HasDestination() const {
    return std::isfinite(destination.x) && std::isfinite(destination.z) &&
           !(destination == FieldUnit::InvalidPos);
}

void AILerpCustom::Created() {
    m_seeker = Owner().Get<engine::Seeker>();
    if (!m_seeker) {
        Debuger::LogError(Name() + " has no seeker and can't walk");
        return;
    }
    // Paths start at the follower's own position, which differs from the transform while
    // updatePosition is off. The weak reference covers a seeker that outlives the follower.
    m_seeker->startPoint = [self = engine::Ref<AILerpCustom>(this), seeker = m_seeker] {
        return self ? self->Position() : seeker->GetTransform().Position();
    };
}

void AILerpCustom::Started() {
    m_start_has_run = true;
    Init();
}

void AILerpCustom::SwitchedOn() {
    Init();
}

void AILerpCustom::Init() {
    // A SwitchedOn that comes before Started does nothing; Started then does the work.
    if (!m_start_has_run) return;
    // Moving to the place it already has resets the velocity and reachedEndOfPath but keeps the
    // path. The infinite past below makes a search due at once.
    Teleport(Position(), false);
    m_last_repath = -std::numeric_limits<double>::infinity();
    if (ShouldRecalculatePath()) SearchPath();
}

void AILerpCustom::SwitchedOff() {
    // Must come before the cancelling and clearing below, which wipe out what it reads. An earlier
    // wish to search is kept.
    m_search_when_shown |= PathPending() || (HasPath() && !reachedEndOfPath);
    if (m_seeker) m_seeker->CancelCurrentPathRequest();
    m_can_search_again = true;
    m_path = nullptr;
    interpolator.Clear();
}

bool AILerpCustom::ShouldRecalculatePath() const {
    return canSearch && m_can_search_again && HasDestination() &&
           Time::Now() - m_last_repath >= static_cast<double>(repathRate);
}

// A direct call skips the checks of ShouldRecalculatePath, so canSearch, the interval and a
// pending request don't hold it back.
void AILerpCustom::SearchPath() {
    if (!HasDestination()) return;
    // A hidden field has no graph to search.
    m_search_when_shown = !Owner().IsActive();
    if (m_search_when_shown) return;
    // Runs before the destination is read, so the callback may still change it.
    if (onSearchPath) onSearchPath();
    SetPath(std::make_shared<engine::Path>(GetFeetPosition(), destination));
}

// A fresh path goes to the seeker and comes back through OnPathComplete; a finished one is taken
// over at once.
void AILerpCustom::SetPath(const PathPointer& path) {
    if (!path || path->state == engine::Path::State::Waiting)
        throw engine::ArgumentError("the path is still being worked out");
    if (!m_seeker) return;
    if (path->state == engine::Path::State::Created) {
        m_last_repath = Time::Now();
        m_can_search_again = false;
        m_seeker->StartPath(path, [self = engine::Ref<AILerpCustom>(this)](const PathPointer& answer) {
            if (self) self->OnPathComplete(answer);
        });
        return;
    }
    if (path == m_seeker->GetCurrentPath())
        throw engine::ArgumentError("the seeker hands its own path over by itself");
    // Otherwise the answer to an older request could replace the path given here.
    m_seeker->CancelCurrentPathRequest();
    OnPathComplete(path);
}

void AILerpCustom::OnPathComplete(const PathPointer& path) {
    m_can_search_again = true;
    // A failed search leaves the old path in place, and the object walks on along it.
    if (path->error || path->points.empty()) return;
    // Has to run while the interpolator still holds the old path.
    if (interpolatePathSwitches) ConfigurePathSwitchInterpolation();
    m_path = path;
    reachedEndOfPath = false;
    std::vector<Vector3>& points = path->points;
    // A single point gets the feet put before it, since the last piece below needs two points.
    // This changes the path object itself.
    if (points.size() == 1) points.insert(points.begin(), GetFeetPosition());
    ConfigureNewPath();
    // The callbacks may give the follower another path, so what needs this one is worked out first.
    const Vector3 last_piece = points.back() - points[points.size() - 2];
    slowDownDistance = std::min(last_piece.Length() * slowdownPercentDistance, maxSlowdownDistance);
    CheckEndReached();
    // The local copy lets the callback replace or clear the member while it runs.
    if (auto callback = pathCompleteCallback) callback(points);
}

void AILerpCustom::CheckEndReached() {
    if (reachedEndOfPath || interpolator.RemainingDistance() >= endReachedDistance) return;
    // Set before the call, so that a callback leading back here can't report the same arrival
    // twice. A new path or a Teleport arms it again.
    reachedEndOfPath = true;
    OnTargetReached();
}

void AILerpCustom::OnTargetReached() {
    if (auto callback = targetReachedCallback) callback();
}

void AILerpCustom::ConfigurePathSwitchInterpolation() {
    const bool walks = HasPath() && interpolator.RemainingDistance() >= endReachedDistance;
    m_previous_movement_origin = walks ? interpolator.Position() : Vector3();
    m_previous_movement_direction =
        walks ? interpolator.Tangent() * interpolator.RemainingDistance() : Vector3();
    // Infinity pushes the blend past 1 at once, which means no blending when there was nothing to
    // walk.
    m_path_switch_time = walks ? 0 : std::numeric_limits<float>::infinity();
}

void AILerpCustom::ConfigureNewPath() {
    const bool had_path = HasPath();
    const Vector3 old_tangent = interpolator.Tangent();
    interpolator.SetPath(m_path->points);
    interpolator.MoveToClosestPoint(GetFeetPosition());
    if (!interpolatePathSwitches || switchPathInterpolationSpeed <= 0.01f || !had_path) return;
    // A path that turns back begins farther behind, so that the turn takes some time.
    const float back = std::max(-Vector3::Dot(old_tangent, interpolator.Tangent()), 0.0f);
    // At speed 3 and interpolation speed 5, a full reversal starts 0.6 units back; a right angle
    // or less starts no farther back.
    interpolator.SetDistance(interpolator.Distance() - speed * back / switchPathInterpolationSpeed);
}

void AILerpCustom::Update() {
    // The flag is cleared first because SearchPath sets it again while the object is hidden.
    if (std::exchange(m_search_when_shown, false) || ShouldRecalculatePath()) SearchPath();
    if (!m_can_move || !m_path) return;
    Vector3 position;
    Quaternion rotation;
    MovementUpdate(Time::Delta(), position, rotation);
    FinalizeMovement(position, rotation);
}

void AILerpCustom::MovementUpdate(float delta, Vector3& next_position, Quaternion& next_rotation) {
    // Takes in moves made by others since the last frame.
    if (updatePosition) m_simulated_position = GetTransform().Position();
    if (updateRotation) m_simulated_rotation = GetTransform().Rotation();
    speed = maxSpeed;
    Vector3 direction;
    // While it stands to turn, the distance doesn't grow, but the call is still made because it
    // decides whether the turn is done. The rotation gets the full time.
    next_position = CalculateNextPosition(isStopped ? 0 : delta, direction);
    next_rotation = enableRotation ? SimulateRotationTowards(direction, delta) : m_simulated_rotation;
}

Vector3 AILerpCustom::CalculateNextPosition(float delta, Vector3& direction) {
    direction = {};
    if (!HasPath()) return m_simulated_position;
    interpolator.SetDistance(interpolator.Distance() + speed * delta);
    CheckEndReached();
    if (!HasPath()) return m_simulated_position;  // the callback has dropped the path
    direction = interpolator.Tangent();

    m_path_switch_time += delta;
    Vector3 next = interpolator.Position();
    const float blend = switchPathInterpolationSpeed * m_path_switch_time;
    if (interpolatePathSwitches && blend < 1) {
        // The old way is followed straight on, at most to its former end, and fades out. At
        // interpolation speed 5 the blend is half done after 0.1 seconds and over after 0.2.
        const float way = std::min(m_previous_movement_direction.Length(), speed * m_path_switch_time);
        next = Vector3::Lerp(m_previous_movement_origin + m_previous_movement_direction.Normalized() * way,
                             next, blend);
    }

    isStopped = !rotateWhileMove && NeedRotate(direction);
    if (isStopped) return m_simulated_position;
    constexpr float kOnTheMove = 0.01f;
    const bool stood = moveTime <= kOnTheMove;
    moveTime += delta;
    // Fires once, in the frame in which the walked time passes the threshold.
    if (stood && moveTime > kOnTheMove)
        if (auto callback = accelerateStartCallback) callback();
    return next;
}

bool AILerpCustom::NeedRotate(Vector3 direction) const {
    // Measures the transform, not the simulated rotation: with updateRotation and rotateWhileMove
    // both off, something else must turn the object before it walks.
    return Vector3::Angle(GetTransform().Forward(), direction) > 5;
}

Quaternion AILerpCustom::SimulateRotationTowards(Vector3 direction, float delta) const {
    if (direction.SquaredLength() == 0) return m_simulated_rotation;
    // On the flat plane the extra quarter turn makes the y axis, not z, point along the way.
    const Quaternion wanted = orientation == 1 ? Quaternion::LookRotation(direction, -Vector3::Forward()) *
                                                     Quaternion::Euler(90, 0, 0)
                                               : Quaternion::LookRotation(direction);
    const float angle = Quaternion::Angle(m_simulated_rotation, wanted);
    if (angle < 1e-5f) return m_simulated_rotation;
    // The share of the angle that keeps the turning rate even: 10 degrees a second for 0.1 seconds
    // over 20 degrees is 0.05. The check above avoids dividing by zero.
    return Quaternion::Lerp(m_simulated_rotation, wanted, std::min(rotationSpeed * delta / angle, 1.0f));
}

void AILerpCustom::FinalizeMovement(Vector3 position, Quaternion rotation) {
    // The older position must be saved before the newer is overwritten; Velocity uses their
    // difference.
    m_previous_position2 = m_previous_position1;
    m_previous_position1 = m_simulated_position = position;
    m_simulated_rotation = rotation;
    if (updatePosition) GetTransform().SetPosition(position);
    if (updateRotation) GetTransform().SetRotation(rotation);
}

void AILerpCustom::Teleport(Vector3 position, bool clear_path) {
    if (clear_path) interpolator.Clear();
    // Equal positions make the velocity zero, so the jump doesn't count as movement.
    m_simulated_position = m_previous_position1 = m_previous_position2 = position;
    if (updatePosition) GetTransform().SetPosition(position);
    reachedEndOfPath = false;
}

}  // namespace game
