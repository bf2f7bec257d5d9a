#pragma once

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

    int SortingLayerId() const { return m_sorting_layer_id; }
    void SetSortingLayerId(int id) { m_sorting_layer_id = id; }

    // What is shown, in the panel's space.
    Rectangle ClipRect() const {
        return {baseClipRegion.x + clipOffset.x - baseClipRegion.z / 2,
                baseClipRegion.y + clipOffset.y - baseClipRegion.w / 2, baseClipRegion.z, baseClipRegion.w};
    }
    bool Shows(Vector3 world_point) const;

  private:
    int m_sorting_layer_id = 0;
};

}  // namespace engine
