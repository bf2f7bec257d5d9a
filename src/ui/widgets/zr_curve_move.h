#pragma once

#include <optional>
#include <vector>

#include "core/bus/session.h"
#include "platform/engine/component.h"
#include "platform/engine/curve.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/motion.h"
#include "platform/engine/transform.h"

namespace game {

// Moves its object along the smooth curve that begins at the first point, ends at the last and is drawn
// towards those between. Game speed doesn't matter.
class ZRCurveMove : public engine::Component {
  public:
    void Begin(std::vector<engine::Vector3> points, float duration, engine::Function<void()> callback);
    // It stays where it is; no callback.
    void Stop() {
        m_init = false;
        m_way.reset();
    }

    void Update() override;

  private:
    void LoadCurve();
    engine::Vector3 PointAt(float part) const;

    std::vector<engine::Vector3> m_poss;
    float m_duration = 0;
    engine::Function<void()> m_end_callback;
    bool m_init = false;
    std::optional<engine::MotionOf<engine::Transform, engine::Vector3>> m_way;
    double m_begin_time = 0;

    static inline SessionVariable<std::optional<engine::AnimationCurve>> m_curve{
        {}};  // the easing, shared by all of them
};

}  // namespace game
