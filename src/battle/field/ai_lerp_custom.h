#pragma once

#include <functional>
#include <limits>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"
#include "platform/engine/reference.h"
#include "platform/paths/path_interpolator.h"
#include "platform/paths/paths.h"

namespace game {

// Walks its object along paths at an even speed, and turns it the way it goes. Needs a Seeker on the same
// object.
//
//     follower->destination = place;
//     follower->pathCompleteCallback = [=](const auto&) { follower->SetCanMove(true); };
//     follower->SearchPath();
class AILerpCustom : public engine::Component {
  public:
    using Vector3 = engine::Vector3;
    using Quaternion = engine::Quaternion;
    using Callback = std::function<void()>;

    // x infinite: no destination. The units' InvalidPos is none either.
    static inline const Vector3 kNoDestination{std::numeric_limits<float>::infinity(),
                                               std::numeric_limits<float>::infinity(),
                                               std::numeric_limits<float>::infinity()};

    bool rotateWhileMove = false;  // otherwise it stands until it faces the way
    float accelerateTime = 0;
    float slowdownPercentDistance = 0;
    float maxSlowdownDistance = 0;
    float endReachedDistance = 0.5f;  // what may remain when the end counts as reached
    float maxSpeed = 3;               // world units a second
    Callback targetReachedCallback;
    Callback accelerateStartCallback;
    std::function<void(const std::vector<Vector3>&)> pathCompleteCallback;
    float moveTime = 0;
    float slowDownDistance = 0;
    float repathRate = 0.5f;
    bool canSearch = true;  // searches by itself
    float speed = 3;
    int orientation = 0;  // 1: on a plane seen from the front, facing along y
    bool enableRotation = true;
    float rotationSpeed = 10;  // degrees a second
    bool interpolatePathSwitches = false;
    float switchPathInterpolationSpeed = 5;
    bool reachedEndOfPath = false;
    Vector3 destination = kNoDestination;
    bool updatePosition = true;
    bool updateRotation = true;
    bool isStopped = false;
    Callback onSearchPath;

    bool CanMove() const { return m_can_move; }
    void SetCanMove(bool can_move);

    Vector3 Position() const;
    Quaternion Rotation() const;
    float RemainingDistance() const { return interpolator.RemainingDistance(); }
    void SetRemainingDistance(float distance) { interpolator.SetRemainingDistance(distance); }
    bool ReachedDestination() const;
    bool HasPath() const { return interpolator.IsValid(); }
    bool PathPending() const { return !m_can_search_again; }
    Vector3 Velocity() const;
    Vector3 SteeringTarget() const;
    bool RotationIn2D() const { return orientation == 1; }
    void SetRotationIn2D(bool flat) { orientation = flat ? 1 : 0; }
    // Sets the destination to where the target is now.
    void SetTarget(engine::Transform* target);
    engine::Transform* Target() const { return m_target.Get(); }

    virtual bool ShouldRecalculatePath() const;
    virtual void SearchPath();
    void ForceSearchPath() { SearchPath(); }
    // A path of one's own. ArgumentError for one that is being worked out, and for the last answered one.
    void SetPath(const engine::PathPointer& path);
    void Teleport(Vector3 position, bool clear_path = true);
    void MovementUpdate(float delta, Vector3& next_position, Quaternion& next_rotation);
    void FinalizeMovement(Vector3 position, Quaternion rotation);
    virtual void OnTargetReached();
    virtual void OnPathComplete(const engine::PathPointer& path);
    virtual Vector3 GetFeetPosition() const { return Position(); }

    void Created() override;
    void SwitchedOn() override;
    void Started() override;
    void Update() override;
    void SwitchedOff() override;

    engine::PathInterpolator interpolator;

  protected:
    virtual void ConfigurePathSwitchInterpolation();
    virtual void ConfigureNewPath();
    virtual Vector3 CalculateNextPosition(float delta, Vector3& direction);
    Quaternion SimulateRotationTowards(Vector3 direction, float delta) const;
    bool NeedRotate(Vector3 direction) const;

  private:
    void Init();
    bool HasDestination() const;
    void CheckEndReached();

    engine::Ref<engine::Seeker> m_seeker;
    engine::Ref<engine::Transform> m_target;
    engine::PathPointer m_path;
    bool m_can_move = true;
    bool m_can_search_again = true;
    bool m_start_has_run = false;
    bool m_search_when_shown = false;  // it was hidden on its way, or sent while hidden
    double m_last_repath = -9999;
    Vector3 m_previous_movement_origin;
    Vector3 m_previous_movement_direction;
    float m_path_switch_time = 0;
    Vector3 m_previous_position1, m_previous_position2;
    Vector3 m_simulated_position;
    Quaternion m_simulated_rotation;
};

}  // namespace game
