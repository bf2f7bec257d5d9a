/*
 * Passes its transform and number to Util::AdjustRenderQueue once, at the start.
 */
#include "ui/widgets/render_queue.h"

#include "core/scene/scene_effects.h"

namespace game {

void RenderQueue::Started() {
    Util::AdjustRenderQueue(&GetTransform(), num, -1);
}

}  // namespace game
