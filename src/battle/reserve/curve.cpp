/*
 * Samples a quadratic Bezier curve into points once, then moves along them by the clock. The first
 * query in a frame turns elapsed time into a place on the list and keeps position and rotation for
 * later queries in that frame. Pieces take equal time whatever their length, so speed varies with
 * the spacing of the points.
 */
#include "battle/reserve/curve.h"

#include <algorithm>
#include <cmath>

#include "platform/system/clock.h"

namespace game {

using engine::Time;
using engine::Vector3;

std::vector<Vector3> BuildBezierCurve(Vector3 from, Vector3 mid, Vector3 to, int precision) {
    precision = std::clamp(precision, 1, 1000);
    std::vector<Vector3> points;
    for (int i = 0; i <= precision; ++i) {
        const float progress = static_cast<float>(i) / static_cast<float>(precision);
        points.push_back(
            Vector3::Lerp(Vector3::Lerp(from, mid, progress), Vector3::Lerp(mid, to, progress), progress));
    }
    return points;
}

Curve::Curve(Vector3 from, Vector3 to, Vector3 mid, float duration, int precision)
    : m_duration(duration),
      m_start_time(Time::Now()),
      m_point_list(BuildBezierCurve(from, mid, to, precision)),
      m_current_pos(from),
      m_current_frame(Time::FrameCount()) {}

float Curve::Ratio() const {
    return m_duration > 0 ? engine::Clamp01(static_cast<float>(Time::Now() - m_start_time) / m_duration) : 1;
}

void Curve::Update() {
    if (m_current_frame == Time::FrameCount()) return;
    m_current_frame = Time::FrameCount();
    const size_t pieces = m_point_list.size() - 1;
    const float way = Ratio() * static_cast<float>(pieces);
    // At ratio 1, way equals pieces and would point past the last piece, so the index is capped
    // and part becomes 1. With 10 pieces, way 3.5 means piece 3, half done.
    const size_t piece = std::min(static_cast<size_t>(way), pieces - 1);
    const Vector3 direction = m_point_list[piece + 1] - m_point_list[piece];
    const float part = way - static_cast<float>(piece);
    // The stored point is returned as it is, without rounding, because RTSBattleCurveMgr compares
    // with it exactly.
    m_current_pos = part >= 1 ? m_point_list[piece + 1] : m_point_list[piece] + direction * part;
    m_current_rotation = engine::Quaternion::LookRotation(direction);
}

Vector3 Curve::CurrentPos() {
    Update();
    return m_current_pos;
}

engine::Quaternion Curve::CurrentRotation() {
    Update();
    return m_current_rotation;
}

}  // namespace game
