/*
 * Answers from the shared list first, so the tree below a transform is walked just for an area
 * that exists.
 */
#include "ui/layout/scroll_area.h"

#include <algorithm>

#include "platform/engine/scene_object.h"

namespace game {

ScrollArea* ScrollArea::FindBelow(const engine::Transform& root) {
    const bool has_any = std::ranges::any_of(
        s_all, [&](const ScrollArea* area) { return area->GetTransform().IsChildOf(root); });
    return has_any ? root.Owner().GetBelow<ScrollArea>() : nullptr;
}

}  // namespace game
