/*
 * Shows which cells are fogged through a mask texture. Calls from scripts and the steps of a tween
 * merely queue changes. Update hands the queue to a worker, which applies it to m_mask and notes
 * the rows it touched; ShowFinished later copies those rows into the texture. One batch is under
 * way at a time, and m_mask is not read for the texture until m_working is false again.
 */
#include "world/fog/rhombus_grid_fog.h"

#include <algorithm>
#include <cstdlib>
#include <set>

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
    // 100 stays 100, 101 becomes -1 and 102 becomes -2.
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
    // The worker may still be writing to m_mask, which the next lines change from here.
    m_worker.Wait();
    // What was set but not shown yet is remembered with the rest.
    m_mask.Apply(std::exchange(m_changes, {}));
    m_mask.Reset();
    // The rows needn't be copied any more, since the whole texture is filled.
    m_new_rows = {};
    if (m_mask_tex) m_mask_tex->Fill({0, 0, 0, 1});
}

void RhombusGridFog::SetGridXYListVisible(const Ints& x_list, const Ints& y_list, bool visible, bool tween,
                                          int start_grid_id) {
    if (!AreFogLists(x_list, y_list)) return;
    // The value is the fog that remains: 0 is clear, 1 is covered.
    const float end = visible ? 0 : 1;
    std::vector<Moving> cells = CellsOf(x_list, y_list, start_grid_id);
    if (!tween) {
        std::set<std::pair<int, int>> settled;
        for (const Moving& cell : cells) {
            m_changes.push_back({cell.x, cell.y, end});
            settled.emplace(cell.x, cell.y);
        }
        // Cells set at once leave a running tween, whose next step would otherwise overwrite them.
        std::erase_if(m_moving, [&](const Moving& cell) { return settled.contains({cell.x, cell.y}); });
        return;
    }
    StopTween();
    m_moving = std::move(cells);
    // A reveal runs from 1 to 0 in one second. A cell with a lead of 0.4 is clear when alpha
    // reaches 0.4, after 0.6 seconds; the farthest, with a lead of 0, takes the full second. The
    // max keeps cells that are done at 0.
    m_tween = engine::Tween::FromTo<float>(
                  1 - end, end,
                  [this](float alpha) {
                      for (const Moving& cell : m_moving)
                          m_changes.push_back({cell.x, cell.y, std::max(0.0f, alpha - cell.lead)});
                  },
                  kRevealSeconds)
                  .SetEase(engine::Ease::Linear)
                  .SetTarget(this)
                  // The lead would leave the first cells half fogged for ever.
                  .OnComplete([this, end] {
                      for (const Moving& cell : std::exchange(m_moving, {}))
                          m_changes.push_back({cell.x, cell.y, end});
                  });
}

// The start id holds x * 10000 + y: 120045 is x = 12, y = 45, and a cell at 15, 47 is 3 + 2 = 5
// away. Widening to 64 bits keeps the differences from overflowing.
std::vector<RhombusGridFog::Moving> RhombusGridFog::CellsOf(const Ints& x_list, const Ints& y_list,
                                                            int start_grid_id) {
    const auto distance = [&](size_t i) {
        return static_cast<float>(std::abs(int64_t{x_list[i]} - start_grid_id / 10000) +
                                  std::abs(int64_t{y_list[i]} - start_grid_id % 10000));
    };
    float farthest = 0;
    for (size_t i = 0; i < x_list.size(); ++i)
        farthest = std::max(farthest, distance(i));
    std::vector<Moving> cells;
    for (size_t i = 0; i < x_list.size(); ++i) {
        if (std::max(std::abs(int64_t{x_list[i]}), std::abs(int64_t{y_list[i]})) > kFarthest) continue;
        // With the farthest cell 10 away, one at a distance of 5 gets 5 * 0.4 / 10 = 0.2. If all
        // cells lie on the start there is nothing to divide by, and the lead is 0.
        const float lead = farthest > 0 ? (farthest - distance(i)) * kLead / farthest : 0;
        cells.push_back({PlaceOf(x_list[i]), PlaceOf(y_list[i]), lead});
    }
    return cells;
}

void RhombusGridFog::Update() {
    // A reveal has new work for each frame. What is finished is shown before the worker gets it.
    ShowFinished();
    // While a batch is under way new changes stay queued and go out together with the next one.
    // The queue is moved into the task, so this thread can fill a fresh one meanwhile.
    if (!m_changes.empty() && !m_working) {
        m_working = true;
        m_worker.Post([this, changes = std::exchange(m_changes, {})] {
            RhombusMask::Rows rows = m_mask.Apply(changes);
            std::lock_guard hold(m_lock);
            m_new_rows.Add(rows);
            // Cleared after the rows have been added, so whoever sees it false also finds the
            // rows.
            m_working = false;
        });
    }
    m_worker.KeepUp();
    ShowFinished();
}

void RhombusGridFog::ShowFinished() {
    if (m_working) return;
    RhombusMask::Rows rows;
    {
        std::lock_guard hold(m_lock);
        rows = std::exchange(m_new_rows, {});
    }
    // The first and last rows are both included. Copying reads m_mask without the lock, which
    // works because new batches are posted from Update, on this same thread.
    for (int row = rows.first; row <= rows.last && m_mask_tex; ++row)
        std::ranges::copy(m_mask.Row(row), m_mask_tex->Row(row).begin());
}

}  // namespace game
