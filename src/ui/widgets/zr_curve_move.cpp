/*
 * Plays a timed move through a set of world points and calls back at its end. Begin claims the
 * object's position, and Update places it by the time passed for as long as this move leads. The
 * easing curve comes from a loaded effect and may arrive while a move is under way.
 */
#include "ui/widgets/zr_curve_move.h"

#include <utility>

#include "core/logs/debuger.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_tweener.h"
#include "resources/res_mgr.h"

namespace game {

using engine::Vector3;

void ZRCurveMove::Begin(std::vector<Vector3> points, float duration, engine::Function<void()> callback) {
    if (points.size() < 2) return Debuger::LogError("point not enough, can't start!!!!!!!!");
    m_poss = std::move(points);
    m_duration = duration;
    m_end_callback = std::move(callback);
    m_begin_time = engine::Time::RealSinceStart();
    m_init = true;
    engine::Motion::TakeOver(&GetTransform(), engine::kLocalPosition.name);
    // The points are in world space but the motion is declared on the local position, so its end
    // is converted.
    const engine::Transform* parent = GetTransform().Parent();
    m_way.emplace(&GetTransform(), engine::kLocalPosition,
                  parent ? parent->PointToLocal(m_poss.back()) : m_poss.back());
    m_way->Lead();
    if (!*m_curve) LoadCurve();
}

void ZRCurveMove::LoadCurve() {
    ResMgr::SetWhiteList("Effect", "ui_effect/curve_move_cuver", true);
    const auto take = [](const engine::Value&, engine::Transform* loaded) {
        if (!loaded) return;
        if (auto* tweener = loaded->Owner().Get<engine::UITweenPosition>()) m_curve = tweener->curve;
        engine::Scene::Destroy(&loaded->Owner());
    };
    ResMgr::LoadEffect("UI_Effect/curve_move_cuver", take, {}, &Owner());
}

// Replaces neighbours with the points between them until one is left: x values 0, 10, 0 at part
// 0.5 become 5, 5 and then 5. Begin ensures that there are points.
Vector3 ZRCurveMove::PointAt(float part) const {
    std::vector<Vector3> points = m_poss;
    for (size_t count = points.size() - 1; count > 0; --count)
        for (size_t i = 0; i < count; ++i)
            points[i] = points[i] + (points[i + 1] - points[i]) * part;
    return points.front();
}

void ZRCurveMove::Update() {
    if (!m_init) return;
    const bool is_leading = m_way && m_way->TryToLead();  // false when a newer effect moves the object
    // The path has two points for each hundredth of a second.
    const double last_place = 2 * std::floor(static_cast<double>(m_duration) * 100) - 1;
    const double passed = (engine::Time::RealSinceStart() - m_begin_time) / static_cast<double>(m_duration);
    if (last_place > 0 && is_leading) {
        // Until the curve is loaded, the speed is even.
        const double part =
            *m_curve ? static_cast<double>((*m_curve)->Evaluate(static_cast<float>(passed))) : passed;
        // Half a second gives places 0 to 99; at even speed a quarter of the time is place 25. A
        // duration under 0.01 goes straight to the end.
        const double place = std::max(std::trunc(part * (last_place + 1)), 0.0);
        if (place < last_place) {
            GetTransform().SetPosition(PointAt(static_cast<float>(place / last_place)));
            return m_way->Led();
        }
    }
    // A move that has lost the lead leaves the position alone but still calls back, at once.
    if (is_leading) {
        GetTransform().SetPosition(m_poss.back());
        m_way->Led();
    }
    // Stopping after the callback would cancel a move begun in it.
    Stop();
    m_end_callback();
}

}  // namespace game
