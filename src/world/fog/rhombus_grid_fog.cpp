#include "world/fog/rhombus_grid_fog.h"

#include <algorithm>
#include <cstdlib>

#include "platform/drawing/pixel_texture.h"
#include "platform/engine/scene.h"
#include "world/fog/fog_materials.h"

namespace game {
namespace {

constexpr float kRevealSeconds = 1;
constexpr float kLead = 0.4f;  // by which the start is ahead of the farthest cell
constexpr int kFarthest = 9899;

// Scripts may write negative places as 101, 102 and so on.
int PlaceOf(int coordinate) {
    return coordinate > 100 ? 100 - coordinate : coordinate;
}

}  // namespace

void RhombusGridFog::Created() {
    m_mask_tex = engine::PixelTexture::Create(RhombusMask::kWidth, RhombusMask::kHeight,
                                              engine::PixelTexture::Format::Alpha);
    SetFogTexture(Owner().GetAllBelow<engine::Renderer>(true), "_MaskTex", m_mask_tex.Get());
    Reset();
}

void RhombusGridFog::Destroyed() {
    m_tween.Kill();
    engine::Scene::Destroy(m_mask_tex.Get());
}

void RhombusGridFog::Reset() {
    StopTween();
    m_worker.Wait();
    // What was set but not shown yet is remembered with the rest.
    m_mask.Apply(std::exchange(m_changes, {}));
    m_mask.Reset();
    m_new_rows = {};
    if (m_mask_tex) m_mask_tex->Fill({0, 0, 0, 1});
}

void RhombusGridFog::SetGridXYListVisible(const Ints& x_list, const Ints& y_list, bool visible, bool tween,
                                          int start_grid_id) {
    if (!AreFogLists(x_list, y_list)) return;
    float end = visible ? 0 : 1;
    if (!tween) {
        SetGridXYListAlpha(x_list, y_list, end, false, -1);
        return;
    }
    StopTween();
    m_tween = engine::Tween::FromTo<float>(
                  1 - end, end,
                  [=, this](float alpha) { SetGridXYListAlpha(x_list, y_list, alpha, true, start_grid_id); },
                  kRevealSeconds)
                  .SetEase(engine::Ease::Linear)
                  .SetTarget(this)
                  // The lead would leave the first cells half fogged for ever.
                  .OnComplete([=, this] { SetGridXYListAlpha(x_list, y_list, end, false, -1); });
}

void RhombusGridFog::SetGridXYListAlpha(const Ints& x_list, const Ints& y_list, float alpha, bool gradual,
                                        int start_grid_id) {
    auto distance = [&](size_t i) {
        return static_cast<float>(std::abs(int64_t{x_list[i]} - start_grid_id / 10000) +
                                  std::abs(int64_t{y_list[i]} - start_grid_id % 10000));
    };
    float farthest = 0;
    for (size_t i = 0; gradual && i < x_list.size(); ++i)
        farthest = std::max(farthest, distance(i));
    for (size_t i = 0; i < x_list.size(); ++i) {
        if (std::max(std::abs(int64_t{x_list[i]}), std::abs(int64_t{y_list[i]})) > kFarthest) continue;
        float lead = farthest > 0 ? (farthest - distance(i)) * -kLead / farthest : 0;
        m_changes.push_back({PlaceOf(x_list[i]), PlaceOf(y_list[i]), std::max(0.0f, alpha + lead)});
    }
}

void RhombusGridFog::Update() {
    if (!m_changes.empty() && !m_working) {
        m_working = true;
        m_worker.Post([this, changes = std::exchange(m_changes, {})] {
            RhombusMask::Rows rows = m_mask.Apply(changes);
            std::lock_guard hold(m_lock);
            m_new_rows.Add(rows);
            m_working = false;
        });
    }
    m_worker.KeepUp();
    if (m_working) return;
    RhombusMask::Rows rows;
    {
        std::lock_guard hold(m_lock);
        rows = std::exchange(m_new_rows, {});
    }
    for (int row = rows.first; row <= rows.last && m_mask_tex; ++row)
        std::ranges::copy(m_mask.Row(row), m_mask_tex->Row(row).begin());
}

}  // namespace game
