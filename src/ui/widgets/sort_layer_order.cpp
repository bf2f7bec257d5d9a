#include "ui/widgets/sort_layer_order.h"

#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_widget.h"

namespace game {

void SortLayerOrder::SwitchedOn() {
    render = Owner().Get<engine::Renderer>();
}

void SortLayerOrder::LateUpdate() {
    if (!render) return;
    render->sortingLayerName = layer;
    render->sortingOrder = order;
}

void WidgetOffsetOrder::UpdateOffset() {
    for (size_t i = 0; i < widgets.size(); ++i)
        if (widgets[i]) widgets[i]->depth = offset + static_cast<int>(i);
}

}  // namespace game
