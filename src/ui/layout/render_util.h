#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/reference.h"
#include "ui/layout/render_container.h"

namespace game {

// The containers of a screen without the objects between them. Made anew when the hierarchy changes.
struct RenderTree {
    engine::Ref<RenderContainer> m_node;
    RenderTree* m_parent = nullptr;
    std::vector<std::unique_ptr<RenderTree>> m_child_list;

    std::string Print(const std::string& pre) const;
};

// Places and sizes the elements of a screen.
class RenderUtil {
  public:
    using Transform = engine::Transform;
    using Vector2 = engine::Vector2;
    using Vector3 = engine::Vector3;

    // The tree of an element, or of the page in a window. None, with a line in the log, where there is
    // neither.
    static std::unique_ptr<RenderTree> GenerateRenderTree(Transform* root_tran);
    static void SetRenderTreeDirty(RenderTree& tree);
    // Places what is dirty. dyn_dis: blocks keep the distances of the spacing table.
    static void UpdateUI(RenderTree& tree, bool dyn_dis = false);

    // Places everything at and below a transform anew. The window's next layout places it once more, for what
    // stands around it.
    static void UpdateView(Transform* trans);
    // Places what is dirty at and below a page that the last layout had left out, in the same way. The page
    // keeps its anchor or, without one, its top left corner; what stands around it follows in the window's
    // next layout.
    static void UpdateAlone(Transform& page);
    // Whether something that the next pass would place below an element is on its way to its place.
    static bool HasSliding(const Transform& tree);
    // Removes the containers that have no effect on the layout; returns how many.
    static int RemoveUnnecessaryRenderContainer(RenderTree& tree);

    // The centre of a box whose top left corner, margin added, lies at a point.
    static Vector3 GetContainerPosition(Vector2 top_left, Vector2 child_size, Vector2 margin) {
        return {top_left.x + child_size.x / 2 + margin.x, top_left.y - child_size.y / 2 - margin.y};
    }
    // The centre of a box at an anchor of its parent; margins point inwards.
    static Vector3 GetAlignPosition(Anchor an, Vector2 par_size, Vector2 child_size, Vector2 margin);
    // From the pivot to the centre.
    static Vector2 GetCenterPos(engine::UIWidget::Pivot pivot, Vector2 size);
};

}  // namespace game
