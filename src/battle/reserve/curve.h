#pragma once

#include <vector>

#include "platform/engine/math.h"

namespace game {

// precision + 1 points on the curve that leaves `from` towards `mid` and arrives at `to`.
std::vector<engine::Vector3> BuildBezierCurve(engine::Vector3 from, engine::Vector3 mid, engine::Vector3 to,
                                              int precision);

// A flight along such a curve that takes a fixed time. Moves at most once a frame.
class Curve {
  public:
    using Vector3 = engine::Vector3;

    // Less than one piece counts as one; without duration it is over at once.
    Curve(Vector3 from, Vector3 to, Vector3 mid, float duration, int precision);

    float Ratio() const;  // of the time that has passed
    Vector3 CurrentPos();
    engine::Quaternion CurrentRotation();
    const std::vector<Vector3>& GetPointList() const { return m_point_list; }
    void Update();

  private:
    float m_duration;
    double m_start_time;
    std::vector<Vector3> m_point_list;
    Vector3 m_current_pos;
    engine::Quaternion m_current_rotation;
    int m_current_frame;
};

}  // namespace game
