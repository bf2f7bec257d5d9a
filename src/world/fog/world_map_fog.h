#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "core/bus/session.h"
#include "platform/engine/component.h"
#include "platform/engine/curve.h"
#include "platform/engine/math.h"

namespace engine {
class PixelTexture;
}

namespace game {

// Colours between which something flashes.
struct TwinColor {
    engine::Color start_color{0.5f, 0.5f, 0.5f, 0.5f};
    engine::Color end_color{0.5f, 0.5f, 0.5f, 0.5f};
    float speed = 1;  // seconds from one flash to the next

    // At a moment of the real-time clock, for a flash that began at another.
    engine::Color At(double now, float begin_time) const;
};

// The fog over the world map: cells are fogged or clear, and groups of cells flash. The fog's materials read
// both from textures.
class WorldMapFog : public engine::Component {
  public:
    using Ints = std::vector<int32_t>;

    static constexpr int kCells = 400;  // on each side
    static constexpr int kCellPixels = 2;
    static constexpr int kPixels = kCells * kCellPixels;
    static constexpr engine::Color kFogged{0, 0, 0, 0.5f};  // in the mask, where only opacity counts
    static constexpr engine::Color kNoTwinkleColor{0.5f, 0.5f, 0.5f, 0.5f};

    engine::AnimationCurve curve;
    std::vector<TwinColor> color_list;

    // Curve and colours of the fog that was made last. Others flash with it.
    static inline SessionVariable<engine::AnimationCurve> FogTwinkleCurve{{}};
    static inline SessionVariable<std::vector<TwinColor>> FogTwinkleColorList{{}};
    static TwinColor ColorOf(const std::vector<TwinColor>& colors, int type);

    void Reset();  // all fogged, nothing flashes
    void SetGridXYListVisible(const Ints& x_list, const Ints& y_list, bool visible, bool tween,
                              int start_grid_id);
    // The cells take the place of the group of that type.
    void SetGridXYListTwinkle(const Ints& x_list, const Ints& y_list, int twinkle_type, float twinkle_time,
                              bool is_twinkle);
    void ClearTwink(int twinkle_type);

    void Created() override;
    void Update() override;
    void Destroyed() override;

  private:
    using Cells = std::vector<int>;  // x + y * kCells
    struct FogTwinkStruct {
        Cells cells;
        float begin_time;
        TwinColor colors;
    };
    static Cells CellsOf(const Ints& x_list, const Ints& y_list);
    void PaintMask();
    void PaintTwinkles();
    void PaintTwinkle(const Cells& cells, engine::Color color);

    engine::Ref<engine::PixelTexture> m_mask_tex;
    engine::Ref<engine::PixelTexture> m_twinkle_tex;
    std::vector<uint8_t> m_fogged;
    Cells m_changed;  // since the mask was painted
    std::map<int, FogTwinkStruct> m_twink_type_dict;
    Cells m_clear_twink;  // flash no more, but still have their last colour
};

}  // namespace game
