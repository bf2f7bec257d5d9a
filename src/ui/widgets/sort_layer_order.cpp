/*
 * Looks up the renderer when switched on and writes both values in each LateUpdate, so values set
 * elsewhere last only until then.
 */
#include "ui/widgets/sort_layer_order.h"

#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"

namespace game {

void SortLayerOrder::SwitchedOn() {
    render = Owner().Get<engine::Renderer>();
}

void SortLayerOrder::LateUpdate() {
    if (!render) return;
    render->sortingLayerName = layer;
    render->sortingOrder = order;
}

}  // namespace game
