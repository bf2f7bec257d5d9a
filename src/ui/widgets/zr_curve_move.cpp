#include "ui/widgets/zr_curve_move.h"

#include <utility>

#include "core/logs/debuger.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_tweener.h"
#include "resources/res_mgr.h"

namespace game {

using engine::Vector3;

struct ZRCurveMove::Way : engine::Motion::Record {
    void PutAtRest(const engine::Object& original, engine::Object& onto) const override {
        if (&original == &onto) static_cast<ZRCurveMove&>(onto).m_is_settled = true;
    }
};

ZRCurveMove::~ZRCurveMove() {
    if (m_way) engine::Motion::Drop(*m_way);
}

void ZRCurveMove::Begin(std::vector<Vector3> points, float duration, engine::Function<void()> callback) {
    if (points.size() < 2) return Debuger::LogError("point not enough, can't start!!!!!!!!");
    m_poss = std::move(points);
    m_duration = duration;
    m_end_callback = std::move(callback);
    m_begin_time = engine::Time::RealSinceStart();
    m_init = true;
    m_is_settled = false;
    if (!m_way) {
        m_way = std::make_shared<Way>();
        m_way->object = GetHandle();
        engine::Motion::Add(m_way);
    }
    if (!m_curve) LoadCurve();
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

Vector3 ZRCurveMove::PointAt(float part) const {
    std::vector<Vector3> points = m_poss;
    for (size_t count = points.size() - 1; count > 0; --count)
        for (size_t i = 0; i < count; ++i)
            points[i] = points[i] + (points[i + 1] - points[i]) * part;
    return points.front();
}

void ZRCurveMove::Update() {
    if (!m_init) return;
    // The path has two points for each hundredth of a second.
    const double last_place = 2 * std::floor(static_cast<double>(m_duration) * 100) - 1;
    const double passed = (engine::Time::RealSinceStart() - m_begin_time) / static_cast<double>(m_duration);
    if (last_place > 0 && !m_is_settled) {
        // Until the curve is loaded, the speed is even.
        const double part =
            m_curve ? static_cast<double>(m_curve->Evaluate(static_cast<float>(passed))) : passed;
        const double place = std::max(std::trunc(part * (last_place + 1)), 0.0);
        if (place < last_place)
            return GetTransform().SetPosition(PointAt(static_cast<float>(place / last_place)));
    }
    m_init = false;
    if (!m_is_settled) GetTransform().SetPosition(m_poss.back());
    if (const auto way = std::exchange(m_way, nullptr)) engine::Motion::Drop(*way);
    m_end_callback();
}

}  // namespace game
