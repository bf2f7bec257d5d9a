#include "platform/toolkit/ui_panel.h"

#include "platform/engine/scene_object.h"

namespace engine {

bool UIPanel::Shows(Vector3 world_point) const {
    if (clipping != Clipping::None) {
        Vector3 point = GetTransform().PointToLocal(world_point);
        if (!ClipRect().Contains({point.x, point.y})) return false;
    }
    // A panel inside another one is cut off by both.
    const Transform* parent = GetTransform().Parent();
    const auto* outer = parent ? parent->Owner().GetAbove<UIPanel>() : nullptr;
    return !outer || outer->Shows(world_point);
}

}  // namespace engine
