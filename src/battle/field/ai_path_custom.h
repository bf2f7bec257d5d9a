#pragma once

#include "battle/field/ai_lerp_custom.h"

namespace game {

// A follower with weight: it speeds up, cuts corners, and slows down before the end. Models may carry one.
class AIPathCustom : public AILerpCustom {
  public:
    float maxAcceleration = -2.5f;  // below 0: in top speeds a second
    float slowdownDistance = 0.6f;
    float pickNextWaypointDist = 2;  // how far ahead it looks
    bool stopsAtEnd = true;          // otherwise it goes on to the very end
    Callback RotateOverCallback;     // in every step in which it faces the way

    void SetTargetReachedCallback(Callback callback) { m_target_reached_callback = std::move(callback); }

    void OnTargetReached() override;

  protected:
    Vector3 CalculateNextPosition(float delta, Vector3& direction) override;

  private:
    Callback m_target_reached_callback;
    Vector3 m_velocity;
};

}  // namespace game
