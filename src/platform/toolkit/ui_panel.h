#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

// Draws the widgets below it as one layer, and may cut them off at a rectangle.
class UIPanel : public Component {
  public:
    enum class Clipping { None = 0, Soft = 3 };

    float alpha = 1;
    int depth = 0;
    int sortingOrder = 0;
    Clipping clipping = Clipping::None;
    Vector4 baseClipRegion{0, 0, 300, 200};  // centre and size
    Vector2 clipOffset;
    Vector2 clipSoftness{4, 4};

    // Layers are addressed by their number in decimal; a new panel has number 0 and no name.
    int SortingLayerId() const { return m_sorting_layer_id; }
    const std::string& SortingLayerName() const { return m_sorting_layer_name; }
    void SetSortingLayerId(int id) {
        m_sorting_layer_id = id;
        m_sorting_layer_name = std::to_string(id);
    }

    // What is shown, in the panel's space.
    Rectangle ClipRect() const {
        return {baseClipRegion.x + clipOffset.x - baseClipRegion.z / 2,
                baseClipRegion.y + clipOffset.y - baseClipRegion.w / 2, baseClipRegion.z, baseClipRegion.w};
    }
    bool Shows(Vector3 world_point) const;

  private:
    int m_sorting_layer_id = 0;
    std::string m_sorting_layer_name;
};

}  // namespace engine
