#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "platform/engine/component.h"
#include "platform/system/worker.h"
#include "platform/tween/tween.h"
#include "world/fog/rhombus_mask.h"

namespace engine {
class PixelTexture;
}

namespace game {

// Fog over a grid of rhombic cells, which is lifted cell by cell, at once or spreading from a first cell.
class RhombusGridFog : public engine::Component {
  public:
    using Ints = std::vector<int32_t>;

    void Reset();  // all fogged; cells set before come back with the next change
    void SetGridXYListVisible(const Ints& x_list, const Ints& y_list, bool visible, bool tween,
                              int start_grid_id);
    void StopTween() { m_tween.Complete(); }  // at its end

    void Created() override;
    void Update() override;
    void Destroyed() override;

  private:
    // A cell that is being revealed. Cells nearer to the start have a larger lead.
    struct Moving {
        int x, y;
        float lead;
    };
    static std::vector<Moving> CellsOf(const Ints& x_list, const Ints& y_list, int start_grid_id);
    void ShowFinished();

    engine::Ref<engine::PixelTexture> m_mask_tex;
    engine::Tween m_tween;
    std::vector<Moving> m_moving;                // driven by the tween, unless set directly meanwhile
    std::vector<RhombusMask::Change> m_changes;  // that the worker doesn't know yet

    std::atomic<bool> m_working = false;
    std::mutex m_lock;
    RhombusMask m_mask;  // the worker's while it works
    RhombusMask::Rows m_new_rows;
    engine::Worker m_worker;
};

}  // namespace game
