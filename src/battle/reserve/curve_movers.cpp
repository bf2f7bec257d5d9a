/*
 * Moves objects along sampled curves and reports the arrival. The car curve adds up speed times
 * frame time into a distance and looks that up in a table of distances; the shot leaves its timing
 * to Curve. Each component's Update copies position and rotation from its curve to the transform
 * and calls Finish at the last point. Until Init has made the curve, Update does nothing and the
 * point list is empty.
 */
#include "battle/reserve/curve_movers.h"

#include <algorithm>
#include <utility>

#include "platform/engine/scene.h"
#include "platform/system/clock.h"

namespace game {

using engine::Quaternion;
using engine::Time;
using engine::Vector3;

namespace {

Quaternion Back(Quaternion rotation) {
    return Quaternion::LookRotation(-(rotation * Vector3::Forward()));
}

const std::vector<Vector3> kNoPoints;

}  // namespace

RTSBackCarCurve::RTSBackCarCurve(Vector3 from, Vector3 to, Vector3 mid, Pace pace, int precision)
    : m_pace(pace),
      m_start_time(Time::Now()),
      m_point_list(BuildBezierCurve(from, mid, to, precision)),
      m_current_pos(from),
      m_current_frame(Time::FrameCount()) {
    // Runs parallel to m_point_list: entry i is the length of the way up to point i, so points 3
    // and 4 units apart give 0, 3, 7.
    m_point_distance_list.push_back(0);
    for (size_t i = 1; i < m_point_list.size(); ++i)
        m_point_distance_list.push_back(m_point_distance_list.back() +
                                        Vector3::Distance(m_point_list[i - 1], m_point_list[i]));
    // One that slowed down all the way would never start.
    m_slowdown_distance = m_point_distance_list.back() * std::clamp(pace.slowdown_percent, 0.0f, 0.95f);
}

void RTSBackCarCurve::ChangeSpeed() {
    const float remaining = RemainingDistance();
    const auto passed = static_cast<float>(Time::Now() - m_start_time);
    // Speed falls in proportion to the way left: at max_speed 10 and a slowdown distance of 5, 2
    // units before the end allow 4. The min keeps a car that is still slower than that from
    // jumping up to it.
    if (m_slowdown_distance > 0 && remaining <= m_slowdown_distance)
        m_cur_speed = std::min(m_pace.max_speed * remaining / m_slowdown_distance, m_cur_speed);
    else if (passed <= m_pace.accelerate_time && m_cur_speed < m_pace.max_speed)
        m_cur_speed = engine::Clamp01(passed / m_pace.accelerate_time) * m_pace.max_speed;
    else if (m_cur_speed == 0)  // too little time to speed up in
        m_cur_speed = m_pace.max_speed;
}

// A distance exactly on a point belongs to the piece that ends there. The start matches no piece
// and gives 0; Update handles arrival itself before it asks.
int RTSBackCarCurve::GetCurStep() const {
    for (size_t i = 0; i + 1 < m_point_distance_list.size(); ++i)
        if (m_point_distance_list[i] < m_cur_distance && m_cur_distance <= m_point_distance_list[i + 1])
            return static_cast<int>(i);
    return 0;
}

void RTSBackCarCurve::Update() {
    if (m_current_frame == Time::FrameCount()) return;
    m_current_frame = Time::FrameCount();
    ChangeSpeed();
    m_cur_distance += m_cur_speed * Time::Delta();
    const bool arrived = m_cur_distance >= m_point_distance_list.back();
    const size_t piece = arrived ? m_point_list.size() - 2 : static_cast<size_t>(GetCurStep());
    const Vector3 direction = m_point_list[piece + 1] - m_point_list[piece];
    m_current_pos = arrived ? m_point_list.back()
                            : m_point_list[piece] +
                                  direction.Normalized() * (m_cur_distance - m_point_distance_list[piece]);
    m_current_rotation = Quaternion::LookRotation(direction);
}

Vector3 RTSBackCarCurve::CurrentPos() {
    Update();
    return m_current_pos;
}

Quaternion RTSBackCarCurve::CurrentRotation() {
    Update();
    return m_current_rotation;
}

void CurveMover::Finish() {
    // The callback may replace FinishAction or destroy this object, so a copy of it is run and the
    // mover is reached through a Ref afterwards.
    const engine::Ref<CurveMover> self = this;
    if (auto action = FinishAction) action();
    engine::Scene::DestroyNow(self.Get());
}

void RTSBackCarCurveComponent::Init(Vector3 from, Vector3 to, Vector3 mid, RTSBackCarCurve::Pace pace,
                                    float rotate_speed, int precision) {
    m_curve.emplace(from, to, mid, pace, precision);
    m_rotate_speed = rotate_speed;
}

const std::vector<Vector3>& RTSBackCarCurveComponent::GetPointList() const {
    return m_curve ? m_curve->GetPointList() : kNoPoints;
}

void RTSBackCarCurveComponent::Update() {
    if (!m_curve) return;
    engine::Transform& transform = GetTransform();
    transform.SetPosition(m_curve->CurrentPos());
    const Quaternion way = m_curve->CurrentRotation();
    const Quaternion wanted = RotationInverse ? Back(way) : way;
    // Turns by at most m_rotate_speed times the frame time: with 90 to go and a turn of 9, a tenth
    // of the way. An angle of 0 is kept out of the division.
    const float angle = Quaternion::Angle(transform.Rotation(), wanted);
    const float turn = Time::Delta() * m_rotate_speed;
    transform.SetRotation(
        Quaternion::Lerp(transform.Rotation(), wanted, angle > 0 ? std::min(turn / angle, 1.0f) : 1));
    // While slowing down the car gets ever slower towards the last point, so being within about
    // 0.32 units (0.1 squared) counts as arrival.
    if ((transform.Position() - m_curve->GetPointList().back()).SquaredLength() < 0.1f) Finish();
}

void RTSBattleCurveMgr::Init(Vector3 from, Vector3 to, Vector3 mid, float duration, int precision) {
    m_curve.emplace(from, to, mid, duration, precision);
}

const std::vector<Vector3>& RTSBattleCurveMgr::GetPointList() const {
    return m_curve ? m_curve->GetPointList() : kNoPoints;
}

void RTSBattleCurveMgr::Update() {
    if (!m_curve) return;
    const Vector3 place = m_curve->CurrentPos();
    const Quaternion way = m_curve->CurrentRotation();
    GetTransform().SetPosition(place);
    GetTransform().SetRotation(RotationInverse ? Back(way) : way);
    // Exact comparison works because Curve hands out the stored last point once its time is up.
    if (place == m_curve->GetPointList().back()) Finish();
}

}  // namespace game
