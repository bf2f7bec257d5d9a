/*
 * Paints a square alpha mask in which listed cells are 0 and the others full. Created collects the
 * renderers that show it. SetGridXYListVisible checks its input, makes a new texture if the size
 * has changed, fills it and cuts out the cells. Each call starts from a full mask, so cells from
 * earlier calls don't remain.
 */
#include "world/fog/fog_explore_range.h"

#include <algorithm>

#include "core/scripts/script_mistake.h"
#include "platform/drawing/pixel_texture.h"
#include "platform/engine/scene.h"
#include "world/fog/fog_materials.h"

namespace game {
namespace {

constexpr int kPixelScale = 5;  // pixels on each side of a cell
constexpr int kMostCells = 400;

}  // namespace

void FogExploreRange::Created() {
    for (engine::Transform* child : GetTransform().Children())
        if (child->Name() != "background")
            if (auto* renderer = child->Owner().Get<engine::Renderer>()) renderers.emplace_back(renderer);
}

void FogExploreRange::Destroyed() {
    engine::Scene::Destroy(m_mask_tex.Get());
}

void FogExploreRange::SetGridXYListVisible(int cell_size, const std::vector<int32_t>& x_list,
                                           const std::vector<int32_t>& y_list) {
    // Checked before the multiplication below; the largest mask is thus 400 * 5 = 2000 pixels on
    // each side.
    if (cell_size < 1 || cell_size > kMostCells) {
        LogScriptMistake("explore range refused, cells on each side: " + std::to_string(cell_size));
        return;
    }
    if (x_list.size() != y_list.size()) {
        LogScriptMistake("explore range refused: lists of different lengths");
        return;
    }
    if (!MakeReady()) return;
    int size = cell_size * kPixelScale;
    // The mask is square, so the length of one row tells its size. A new texture must be given to
    // the materials again, which still refer to the old one.
    if (!m_mask_tex || m_mask_tex->Row(0).size() != static_cast<size_t>(size)) {
        engine::Scene::Destroy(m_mask_tex.Get());
        m_mask_tex = engine::PixelTexture::Create(size, size, engine::PixelTexture::Format::Alpha);
        m_mask_tex->smooth = false;
        std::vector<engine::Renderer*> living;
        // Renderers may have gone since Created, and SetFogTexture uses its pointers without a
        // check.
        for (const auto& renderer : renderers)
            if (renderer) living.push_back(renderer.Get());
        SetFogTexture(living, "_MaskTex", m_mask_tex.Get());
    }
    m_mask_tex->Fill(engine::Color::White());
    for (size_t i = 0; i < x_list.size(); ++i) {
        int x = x_list[i], y = y_list[i];
        // A cell outside would reach beyond the rows of the texture.
        if (x < 0 || x >= cell_size || y < 0 || y >= cell_size) continue;
        // Cell x = 2, y = 1 clears pixels 10 to 14 in rows 5 to 9.
        for (int row = y * kPixelScale; row < (y + 1) * kPixelScale; ++row)
            std::ranges::fill(m_mask_tex->Row(row).subspan(static_cast<size_t>(x * kPixelScale), kPixelScale),
                              uint8_t{0});
    }
}

// Leaves the whole mask at 0, as if all cells were listed, and keeps the texture for the next
// call.
void FogExploreRange::Reset() {
    if (m_mask_tex) m_mask_tex->Fill({0, 0, 0, 0});
}

}  // namespace game
