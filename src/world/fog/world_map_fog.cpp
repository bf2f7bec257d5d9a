/*
 * Keeps the state of each map cell and paints it into two textures, one for the fog mask and one
 * for the flashing colours. The setters change lists and queues, and Update does the painting: the
 * mask where cells changed, the flashing groups every time, as their colour follows the clock.
 * Reset fills both textures whole and drops what was queued.
 */
#include "world/fog/world_map_fog.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/drawing/pixel_texture.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "world/fog/fog_materials.h"

namespace game {

using engine::PixelTexture;

engine::Color TwinColor::At(double now, float begin_time) const {
    // With a speed of 2, a flash that began 5 seconds ago has made 2.5 turns, so the phase is 0.5.
    // A speed of 0 or less holds the phase at 0.
    double turns = speed > 0 ? (now - begin_time) / speed : 0;
    auto phase = static_cast<float>(turns - std::trunc(turns));
    return engine::Color::Lerp(start_color, end_color, (*WorldMapFog::FogTwinkleCurve).Evaluate(phase));
}

// Types 1 to 3 have their own entry, and other numbers share entry 0. If the list is too short,
// the default gives the same grey as kNoTwinkleColor.
TwinColor WorldMapFog::ColorOf(const std::vector<TwinColor>& colors, int type) {
    size_t index = type >= 1 && type <= 3 ? static_cast<size_t>(type) : 0;
    return index < colors.size() ? colors[index] : TwinColor();
}

void WorldMapFog::Created() {
    FogTwinkleCurve = curve;
    FogTwinkleColorList = color_list;
    m_mask_tex = PixelTexture::Create(kPixels, kPixels, PixelTexture::Format::Alpha);
    m_twinkle_tex = PixelTexture::Create(kPixels, kPixels, PixelTexture::Format::Color);
    SetFogTexture(Owner().GetAllBelow<engine::Renderer>(true), "_MaskTex", m_mask_tex.Get());
    SetFogTexture(Owner().GetAllBelow<engine::Renderer>(true), "_FlashTex1", m_twinkle_tex.Get());
    // Comes after the textures are made, as it fills them.
    Reset();
}

void WorldMapFog::Destroyed() {
    engine::Scene::Destroy(m_mask_tex.Get());
    engine::Scene::Destroy(m_twinkle_tex.Get());
}

void WorldMapFog::Reset() {
    if (!MakeReady()) return;
    m_fogged.assign(size_t{kCells} * kCells, 1);
    m_changed.clear();
    m_twink_type_dict.clear();
    m_clear_twink.clear();
    if (m_mask_tex) m_mask_tex->Fill(kFogged);
    if (m_twinkle_tex) m_twinkle_tex->Fill(kNoTwinkleColor);
}

// Cells outside the fog are left out.
WorldMapFog::Cells WorldMapFog::CellsOf(const Ints& x_list, const Ints& y_list) {
    Cells cells;
    cells.reserve(x_list.size());
    // The shorter list sets the number of pairs. Cell (3, 2) becomes 2 * 400 + 3 = 803.
    for (size_t i = 0; i < std::min(x_list.size(), y_list.size()); ++i)
        if (x_list[i] >= 0 && x_list[i] < kCells && y_list[i] >= 0 && y_list[i] < kCells)
            cells.push_back(x_list[i] + y_list[i] * kCells);
    return cells;
}

void WorldMapFog::SetGridXYListVisible(const Ints& x_list, const Ints& y_list, bool visible, bool, int) {
    if (!AreFogLists(x_list, y_list) || !MakeReady()) return;
    for (int cell : CellsOf(x_list, y_list)) {
        // The two flags have opposite meanings, so a difference says that the cell is already as
        // wanted. A cell listed twice is therefore queued once.
        if (m_fogged[cell] != visible) continue;
        m_fogged[cell] = !visible;
        m_changed.push_back(cell);
    }
}

void WorldMapFog::SetGridXYListTwinkle(const Ints& x_list, const Ints& y_list, int twinkle_type,
                                       float twinkle_time, bool is_twinkle) {
    if (!AreFogLists(x_list, y_list) || !MakeReady()) return;
    // Ends the old group first, so that cells missing from the new one get their neutral colour
    // back. Without is_twinkle nothing more happens.
    ClearTwink(twinkle_type);
    if (is_twinkle)
        m_twink_type_dict[twinkle_type] = {CellsOf(x_list, y_list), twinkle_time,
                                           ColorOf(color_list, twinkle_type)};
}

void WorldMapFog::ClearTwink(int twinkle_type) {
    auto found = m_twink_type_dict.find(twinkle_type);
    if (found == m_twink_type_dict.end()) return;
    m_clear_twink.insert(m_clear_twink.end(), found->second.cells.begin(), found->second.cells.end());
    m_twink_type_dict.erase(found);
}

void WorldMapFog::Update() {
    if (!m_changed.empty()) PaintMask();
    if (!m_twink_type_dict.empty() || !m_clear_twink.empty()) PaintTwinkles();
}

void WorldMapFog::PaintMask() {
    Cells changed = std::exchange(m_changed, {});
    if (!m_mask_tex) return;
    const uint8_t fogged = PixelTexture::ToByte(kFogged.a);
    for (int cell : changed) {
        size_t x = static_cast<size_t>(cell % kCells) * kCellPixels;
        int y = cell / kCells * kCellPixels;
        // The current state is painted, not the one at the time of queuing, so a cell that flipped
        // twice ends up right. Cell 803 covers columns 6 and 7 of rows 4 and 5.
        for (int row = 0; row < kCellPixels; ++row)
            std::memset(&m_mask_tex->Row(y + row)[x], m_fogged[cell] ? fogged : 0, kCellPixels);
    }
}

void WorldMapFog::PaintTwinkles() {
    // Cleared cells go first, because a cell may have joined another group since and must then
    // show that group's colour. Groups follow by rising type, so the highest type wins a shared
    // cell.
    PaintTwinkle(std::exchange(m_clear_twink, {}), kNoTwinkleColor);
    double now = engine::Time::RealSinceStart();
    for (const auto& [type, group] : m_twink_type_dict)
        PaintTwinkle(group.cells, group.colors.At(now, group.begin_time));
}

void WorldMapFog::PaintTwinkle(const Cells& cells, engine::Color color) {
    if (!m_twinkle_tex) return;
    for (int cell : cells)
        for (int i = 0; i < kCellPixels * kCellPixels; ++i)
            m_twinkle_tex->SetPixel(cell % kCells * kCellPixels + i % kCellPixels,
                                    cell / kCells * kCellPixels + i / kCellPixels, color);
}

}  // namespace game
