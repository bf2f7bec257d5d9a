/*
 * Builds a tree of containers from the transforms and lays it out from the leaves up, since the
 * sizes of children decide their places and the size of their parent. A pass enters only active
 * children that want a look, and reports upwards whether the parent has to place its children
 * again. Rows, frames and anchored children are placed in different ways, and automatic sizes are
 * measured afterwards. A page of head, body and foot gets another pass over its body, once the
 * body's height is known.
 */
#include "ui/layout/render_util.h"

#include <algorithm>
#include <limits>

#include "core/logs/debuger.h"
#include "platform/engine/animator.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_tweener.h"
#include "ui/layout/block_spacing.h"
#include "ui/layout/scroll_area.h"

namespace game {

namespace {

using engine::Transform;
using engine::UIWidget;
using engine::Vector2;
using engine::Vector3;

// How much room an element has that grows with its content.
constexpr float kOpenSize = 100000;
// Bottoms are sums of floats; those closer together than this count as level.
constexpr float kHeightTolerance = 0.001f;

// Declared early because the two call each other: placing a frame passes over the frame's own
// children.
bool PassContainer(RenderTree& tree, bool dyn_dis);

Vector2 SizeOfWidgets(const RenderContainer& node) {
    const Vector3 size = UIWidget::RelativeBounds(node.GetTransform()).Size();
    return {size.x, size.y};
}

// Visits the children that exist and are active. A hidden window is laid out as if it were shown.
template <class Visit>
void ForActive(const RenderTree& tree, Visit visit) {
    for (const auto& child : tree.m_child_list)
        if (RenderContainer* node = child->m_node.Get(); node && node->Owner().IsActiveSelf()) visit(*node);
}

Vector3 Align(const RenderContainer& child, Vector2 parent_size) {
    return RenderUtil::GetAlignPosition(child.m_align, parent_size, child.m_size, child.m_margin);
}

// Children in rows stay where they are beside the top left corner, anchored ones at their anchors. The hidden
// ones in rows follow at the end of the layout.
void ApplySize(const RenderTree& tree, RenderContainer& node, Vector2 size, float up) {
    Vector3 way;
    const bool differs = size != node.m_size;
    // The top left corner of a centred box moves when the box grows: from 100 by 50 to 140 by 70
    // it goes by (-20, 10), and the rows go with it.
    if (differs) way = {(node.m_size.x - size.x) / 2, (size.y - node.m_size.y) / 2};
    // Here the size leaves out the outer margins, so the rows go up by the top margin even when
    // the size stays the same.
    if (node.m_is_size_ingore_margin)
        way.y += up;
    else if (!differs)
        return;
    for (const auto& child : tree.m_child_list) {
        RenderContainer* item = child->m_node.Get();
        if (!item) continue;
        // Hidden children in rows are left to MoveHiddenWithCorner. Moving them here as well would
        // shift them twice.
        if (item->m_layout_type == LayoutType::Auto && item->Owner().IsActiveSelf())
            item->GetTransform().MoveLocal(way);
        else if (item->m_layout_type == LayoutType::Aim)
            item->GetTransform().SetLocalPosition(Align(*item, size));
    }
    node.m_size = size;
}

void Measure(const RenderTree& tree, RenderContainer& node, bool only_rows) {
    if (tree.m_child_list.empty()) {
        // Hidden widgets have no bounds.
        if (!node.Owner().IsActiveSelf()) return;
        // A frame gets its size from the content it surrounds, and a container whose children are
        // ignored keeps the one it has.
        if (node.m_layout_type == LayoutType::Extend || node.m_is_child_ignore) return;
        // Both sides are taken from the widgets, even if only one of them is automatic.
        if (const Vector2 size = SizeOfWidgets(node); size != node.m_size) node.m_size = size;
        return;
    }
    constexpr float kFar = std::numeric_limits<float>::max();
    float top = -kFar, top_with_margin = -kFar, bottom = kFar;
    float left = kFar, left_with_margin = kFar, right = -kFar;
    ForActive(tree, [&](const RenderContainer& child) {
        if (only_rows && child.m_layout_type != LayoutType::Auto) return;
        // The local position is that of the pivot; the second term leads from there to the centre.
        const Vector3 center = engine::Uncovered(child.GetTransform(), engine::kLocalPosition) +
                               Vector3(RenderUtil::GetCenterPos(child.m_pivot, child.m_size));
        const Vector2 half = child.m_size * 0.5f;
        top = std::max(top, center.y + half.y);
        // Margins count only above and to the left. A single child of 100 by 40 with margin (10,
        // 5) gives 110 by 45, or 100 by 40 and a shift up of 5 when margins are ignored.
        top_with_margin = std::max(top_with_margin, center.y + half.y + child.m_margin.y);
        bottom = std::min(bottom, center.y - half.y);
        left = std::min(left, center.x - half.x);
        left_with_margin = std::min(left_with_margin, center.x - half.x - child.m_margin.x);
        right = std::max(right, center.x + half.x);
    });
    const bool is_empty = top == -kFar;
    Vector2 size;
    // With no child to count, the limits still hold their start values and their differences would
    // overflow; automatic sides become 0 instead.
    if (!is_empty)
        size = node.m_is_size_ingore_margin ? Vector2{right - left, top - bottom}
                                            : Vector2{right - left_with_margin, top_with_margin - bottom};
    // A side that isn't automatic keeps its size whatever is inside.
    if (!node.m_auto_width) size.x = node.m_size.x;
    if (!node.m_auto_height) size.y = node.m_size.y;
    ApplySize(tree, node, size, is_empty ? 0 : top_with_margin - top);
}

// The corner, counted from the middle of the parent, is the upper left one of the child with its margin.
void PutAtCorner(const RenderContainer& child, Vector2 corner) {
    const Vector3 center = RenderUtil::GetContainerPosition(corner, child.m_size, child.m_margin);
    // The position is set at the pivot, so the way from the pivot to the centre is taken off
    // again.
    child.GetTransform().SetLocalPosition(center - RenderUtil::GetCenterPos(child.m_pivot, child.m_size));
}

// From the top left corner to the right, then below. A stack holds the corners where the next element may
// start; corners count from the top left one, right and up.
void PlaceRows(const RenderTree& tree, RenderContainer& node) {
    const Vector2 room = {node.m_auto_width ? kOpenSize : node.m_size.x,
                          node.m_auto_height ? kOpenSize : node.m_size.y};
    // A growing size starts at 0: positions computed from a large number would lose precision.
    if (node.m_auto_width) node.m_size.x = 0;
    // With size 0 the corner lies at the middle of the parent. ApplySize later moves the rows from
    // there, by half the measured width to the left and half the height up.
    if (node.m_auto_height) node.m_size.y = 0;
    const Vector2 origin = {-node.m_size.x / 2, node.m_size.y / 2};

    // In a room 100 wide, A of 60 by 40 goes to (0, 0) and leaves the corners (0, -40) and (60,
    // 0). B of 40 by 20 takes (60, 0) and leaves (60, -20) and (100, 0). C of 40 by 20 doesn't fit
    // at 100, so it goes to (60, -20): under B and beside A.
    std::vector<Vector2> corners{{0, 0}};
    // Lies far below the content, so that the first element leaves a corner beneath it.
    float floor = -kOpenSize - room.y / 2;
    ForActive(tree, [&](RenderContainer& child) {
        // Anchored children get their final place in PlaceContainer, once the size is known.
        if (child.m_layout_type != LayoutType::Auto) return child.ShiftToPivot();
        const Vector2 margin = child.m_margin, size = child.m_size;
        Vector2 corner = corners.back();
        corners.pop_back();
        // The last corner is taken even if the element doesn't fit.
        while (!corners.empty() &&
               engine::RoundHalfEven(room.x - corner.x) < engine::RoundHalfEven(margin.x + size.x)) {
            // The element starts from an older corner, so its bottom isn't compared with that of
            // the element before it.
            floor = -kOpenSize / 10 - room.y / 2;
            corner = corners.back();
            corners.pop_back();
        }
        const float bottom = corner.y - (margin.y + size.y);
        float left = corner.x;
        // Corners higher than this element's bottom are dropped, since something wide that started
        // there could run into it. The left edge goes back to that of the last one dropped.
        while (!corners.empty() && corners.back().y > bottom + kHeightTolerance) {
            left = corners.back().x;
            corners.pop_back();
        }
        // An element that ends level with the one before adds no corner. After two of height 20
        // side by side, the corner (0, -20) of the first serves for the next row.
        if (bottom > floor + kHeightTolerance) corners.push_back({left, bottom});
        corners.push_back({corner.x + size.x + margin.x, corner.y});
        floor = bottom;
        PutAtCorner(child, origin + corner);
    });
}

// The frame's own children have been placed before: they are placed anew for its new size.
void SetFrameSize(RenderTree& frame, Vector2 size, bool dyn_dis) {
    RenderContainer& node = *frame.m_node;
    const bool differs = size != node.m_size;
    node.m_size = size;
    if (differs && !frame.m_child_list.empty()) {
        // A container with children is placed only when dirty, so the mark is needed for the pass
        // to do anything.
        node.SetDirty();
        PassContainer(frame, dyn_dis);
        // The pass may have measured the frame by its own children, but the size around the
        // content counts.
        node.m_size = size;
    }
    if (auto* widget = node.Owner().Get<UIWidget>())
        widget->SetSize(static_cast<int>(engine::RoundHalfEven(size.x)),
                        static_cast<int>(engine::RoundHalfEven(size.y)));
}

// The border holds left, right, top and bottom. Content of 100 by 40 with the border (10, 20, 5,
// 15) gives 130 by 60.
Vector2 AroundContent(Vector2 content, const engine::Vector4& border) {
    return {content.x + border.x + border.y, content.y + border.z + border.w};
}

void PlaceFrames(const RenderTree& tree, RenderContainer& node, bool dyn_dis) {
    // The order of the children has a meaning here: the first is the frame, the last is the
    // content.
    RenderTree& frame_tree = *tree.m_child_list.front();
    const engine::Ref<RenderContainer> frame = frame_tree.m_node, content = tree.m_child_list.back()->m_node;
    if (!frame || !content) return;
    if (frame == content) {  // around nothing
        frame->GetTransform().SetLocalPosition({});
        node.m_size = frame->m_size;
        return;
    }
    const Vector2 inner = content->m_size;
    const engine::Vector4 border = frame->m_border;
    const Vector2 outer = AroundContent(inner, border);
    SetFrameSize(frame_tree, outer, dyn_dis);
    frame->GetTransform().SetLocalPosition({});
    node.m_size = outer;
    // Counted from the middle of the frame. Content of 100 by 40 with the border (10, 20, 5, 15)
    // goes to (-5, 5), which leaves 10 free on the left and 5 at the top.
    const Vector3 place = {border.x - (outer.x - inner.x) / 2, (outer.y - inner.y) / 2 - border.z};
    content->GetTransform().SetLocalPosition(place);

    for (size_t i = 1; i + 1 < tree.m_child_list.size(); ++i) {
        RenderTree& item = *tree.m_child_list[i];
        if (!item.m_node || !item.m_node->Owner().IsActiveSelf() ||
            item.m_node->m_layout_type != LayoutType::Extend)
            continue;
        // Further frames take their size from their own border around the same content, not from
        // the first frame.
        const engine::Vector4 own = item.m_node->m_border;
        const Vector2 size = AroundContent(inner, own);
        SetFrameSize(item, size, dyn_dis);
        item.m_node->GetTransform().SetLocalPosition(
            place + Vector3((size.x - inner.x) / 2 - own.x, own.w - (size.y - inner.y) / 2));
    }
}

// Nothing marks such a container when its widgets change, so it is measured in each pass that
// reaches it.
bool FollowsWidgets(const RenderTree& tree, const RenderContainer& node) {
    return tree.m_child_list.empty() &&
           (node.m_auto_width || node.m_auto_height || node.m_is_size_ingore_margin);
}

bool PlaceContainer(RenderTree& tree, RenderContainer& node, bool is_dirty, bool spacing_changed,
                    bool dyn_dis) {
    const Vector2 before = node.m_size;
    const bool grows = node.m_auto_width || node.m_auto_height;
    const bool has_children = !tree.m_child_list.empty();
    node.SetDirty(false);
    if (has_children) {
        // Spacings found in the table don't suffice for placing: they are found again in each
        // pass, whether or not they are new.
        if (!is_dirty) return false;
        const RenderContainer* first = tree.m_child_list.front()->m_node.Get();
        // A frame as the first child turns the whole container into a framed one, without rows.
        if (first && first->m_layout_type == LayoutType::Extend) {
            PlaceFrames(tree, node, dyn_dis);
            return true;
        }
        PlaceRows(tree, node);
        // Anchored children need a size to be aligned to, and it comes from the rows alone. The
        // measuring at the end counts anchored ones too, so that one sticking out can enlarge an
        // automatic size.
        if (spacing_changed || node.m_is_size_ingore_margin || grows) Measure(tree, node, true);
        ForActive(tree, [&](RenderContainer& child) {
            if (child.m_layout_type == LayoutType::Aim)
                child.GetTransform().SetLocalPosition(Align(child, node.m_size));
        });
    }
    if (spacing_changed || node.m_is_size_ingore_margin || grows) Measure(tree, node, false);
    // Comes after the last change of the size, as it moves by the difference from the size at the
    // last pass.
    if (has_children) node.MoveHiddenWithCorner();
    // A container that only follows its widgets and has kept its size reports no change, which
    // spares the parent a new placing.
    return is_dirty || node.m_size != before;
}

// A hidden page is laid out when its tab group shows it, anything else by the next pass after it has
// appeared.
void LeaveOut(RenderContainer& hidden, bool dyn_dis) {
    hidden.LeaveOut(dyn_dis);
    // The marks may go, because an enabled container marks itself again when it is switched on.
    for (auto* below : hidden.Owner().GetAllBelow<RenderContainer>(true))
        below->SetDirty(false);
}

// Children first: their sizes decide where the next ones go. True when the parent has to place this one
// anew.
bool PassContainer(RenderTree& tree, bool dyn_dis) {
    RenderContainer& node = *tree.m_node;
    const std::string* previous = nullptr;
    bool spacing_changed = false, child_changed = false;
    // Widgets change their sizes without marking their container dirty.
    const bool follows_widgets = FollowsWidgets(tree, node);
    bool look_again = follows_widgets;
    for (const auto& child : tree.m_child_list) {
        RenderContainer* item = child->m_node.Get();
        if (!item) continue;
        if (item->Owner().IsActiveSelf()) {
            if (item->WantsLook() && PassContainer(*child, dyn_dis)) child_changed = true;
            // Read after the child's pass. A child that needs another look must be reachable next
            // time, so all containers above it have to want one, too.
            look_again |= item->WantsLook();
            // The distance goes straight into the lower block's top margin. The result is true
            // whenever the table has the pair, even if the margin already had that value.
            if (dyn_dis && previous && BlockSpacing::Find(*previous, item->m_id, item->m_margin.y))
                spacing_changed = true;
            // Only active blocks count as neighbours: with b hidden between a and c, the distance
            // of "a-c" is used.
            previous = &item->m_id;
        } else {
            // Being switched off marks a container dirty, so this is one that has just been
            // hidden: the others have to close the gap.
            if (item->IsDirty()) {
                LeaveOut(*item, dyn_dis);
                child_changed = true;
            }
            // A disabled container does not mark itself dirty when it appears.
            look_again |= !item->IsEnabled();
        }
    }
    const bool is_dirty = child_changed || node.IsDirty();
    bool changed = false;
    if (spacing_changed || is_dirty || follows_widgets)
        changed = PlaceContainer(tree, node, is_dirty, spacing_changed, dyn_dis);
    // Comes last, since resizing a frame during the placing asks for a look again, up through this
    // container.
    node.HadLook(look_again);
    return changed;
}

// The children must be exactly these three in this order, compared by m_id. One more, one fewer or
// one whose container has gone makes it an ordinary tree.
bool IsPage(const RenderTree& tree) {
    constexpr const char* kParts[] = {"head", "body", "foot"};
    return std::equal(
        tree.m_child_list.begin(), tree.m_child_list.end(), std::begin(kParts), std::end(kParts),
        [](const auto& child, const char* id) { return child->m_node && child->m_node->m_id == id; });
}

void UpdateViewPort(ScrollArea& area) {
    if (const auto* node = area.Owner().Get<RenderContainer>()) area.SetViewSize(node->m_size);
}

// What spreads over the body of a page, level by level.
std::vector<engine::Ref<RenderContainer>> FindSpread(Transform& body) {
    std::vector<engine::Ref<RenderContainer>> found;
    std::vector<Transform*> queue = body.Children();
    // By index, because the queue grows inside the loop. Outer elements come first: moving one
    // later would carry along an inner one that was already in place.
    for (size_t next = 0; next < queue.size(); ++next) {
        auto* node = queue[next]->Owner().Get<RenderContainer>();
        if (node && (node->m_layout_type == LayoutType::BodyExtend ||
                     node->m_layout_type == LayoutType::ScrollViewExtend))
            found.emplace_back(node);
        const auto& children = queue[next]->Children();
        queue.insert(queue.end(), children.begin(), children.end());
    }
    return found;
}

void Spread(RenderContainer& node, const RenderContainer& body) {
    // In a body 800 high, borders of 20 above and 0 below give 820. ShiftByBorder then moves the
    // element up by 10, so that it sticks out at the top only.
    node.m_size = AroundContent(body.m_size, node.m_border);
    if (node.m_layout_type == LayoutType::BodyExtend) node.PutAt(body.GetTransform().Position());
    node.ShiftByBorder();
    if (auto* picture = node.Owner().Get<engine::UIPicture>())
        picture->SetSize(static_cast<int>(node.m_size.x), static_cast<int>(node.m_size.y));
}

// The body takes what head and foot leave of the page.
void UpdatePage(RenderTree& tree, bool dyn_dis) {
    // Relies on IsPage: all three children are there and have their containers.
    const RenderContainer &page = *tree.m_node, &head = *tree.m_child_list[0]->m_node,
                          &foot = *tree.m_child_list[2]->m_node;
    RenderTree& body_tree = *tree.m_child_list[1];
    RenderContainer& body = *body_tree.m_node;
    ApplySize(body_tree, body, {page.m_size.x, page.m_size.y - head.m_size.y - foot.m_size.y}, 0);
    // In a page 960 high with a head of 100 and a foot of 60, the body is 800 high and lies at y
    // -20, with its top edge right under the head.
    body.GetTransform().SetLocalY((page.m_size.y - body.m_size.y) / 2 - head.m_size.y);
    for (const auto& node : FindSpread(body.GetTransform()))
        Spread(*node, body);
    // Held as a reference, because the body itself may be destroyed by such a call; the areas are
    // copied into references for the same reason.
    const engine::Ref<RenderContainer> kept = &body;  // scroll areas call others
    const auto areas = body.Owner().GetAllBelow<ScrollArea>(true);
    for (const engine::Ref<ScrollArea>& area :
         std::vector<engine::Ref<ScrollArea>>(areas.begin(), areas.end()))
        if (area) UpdateViewPort(*area);
    if (!kept) return;
    // The first pass ran before the body had its final size, so everything inside is placed again.
    RenderUtil::SetRenderTreeDirty(body_tree);
    PassContainer(body_tree, dyn_dis);
}

void SetChildrenDirty(const RenderTree& tree) {
    for (const auto& child : tree.m_child_list) {
        // Doesn't climb to the containers above, so they must already want a look;
        // SetRenderTreeDirty marks the root first for that.
        if (RenderContainer* node = child->m_node.Get()) node->SetDirtyLikeParent();
        SetChildrenDirty(*child);
    }
}

std::unique_ptr<RenderTree> MakeTree(RenderContainer& node, RenderTree* parent, bool with_children = true) {
    auto tree = std::make_unique<RenderTree>();
    tree->m_node = &node;
    tree->m_parent = parent;
    // The first pass over a new tree thus reaches each active container in it, though this marks
    // none of them dirty.
    node.AskForLook();
    node.RememberCorner();
    // Hidden children belong to the tree as well. A child without a container ends its branch,
    // even if there are containers further down.
    if (with_children && !node.m_is_child_ignore)
        for (const Transform* child : node.GetTransform().Children())
            if (auto* item = child->Owner().Get<RenderContainer>())
                tree->m_child_list.push_back(MakeTree(*item, tree.get()));
    return tree;
}

std::unique_ptr<RenderTree> MakePage(RenderContainer& page) {
    auto tree = MakeTree(page, nullptr, false);
    std::vector<RenderContainer*> parts;
    // Looked up by object name in this fixed order, which UpdatePage relies on; other children of
    // the page are left out. IsPage then compares m_id, so name and id have to agree.
    for (const char* name : {"head", "body", "foot"})
        if (const Transform* part = page.GetTransform().Find(name))
            if (auto* node = part->Owner().Get<RenderContainer>()) parts.push_back(node);
    if (parts.size() < 3) {
        Debuger::LogError("[Error]: Check Your UI Window!");
        return tree;
    }
    for (RenderContainer* part : parts)
        tree->m_child_list.push_back(MakeTree(*part, tree.get()));
    return tree;
}

// False while a running effect holds the element away from its position at rest.
bool IsInPlace(Transform& element) {
    return element.LocalPosition() == engine::AtRest(element, engine::kLocalPosition);
}

}  // namespace

std::string RenderTree::Print(const std::string& pre) const {
    std::string text = pre + (m_node ? m_node->Name() : std::string()) + "\n";
    for (const auto& child : m_child_list)
        text += pre + "  " + child->Print(pre + "  ");
    return text;
}

std::unique_ptr<RenderTree> RenderUtil::GenerateRenderTree(Transform* root_tran) {
    if (root_tran) {
        if (auto* own = root_tran->Owner().Get<RenderContainer>()) return MakeTree(*own, nullptr);
        if (auto* first = root_tran->Owner().GetBelow<RenderContainer>(true)) {
            // Has to be asked first, because a name that ends with "pop_page" also ends with
            // "_page" and would be taken for a page with three parts.
            if (first->Name().ends_with("pop_page")) return MakeTree(*first, nullptr);
            if (first->Name().ends_with("_page")) return MakePage(*first);
        }
    }
    Debuger::LogError("[Error]: Check Your Trans RenderContainer!");
    return nullptr;
}

void RenderUtil::SetRenderTreeDirty(RenderTree& tree) {
    // Goes up to the containers above, which prepares the ground for the children's marks.
    if (tree.m_node) tree.m_node->SetDirty();
    SetChildrenDirty(tree);
}

void RenderUtil::UpdateUI(RenderTree& tree, bool dyn_dis) {
    if (!tree.m_node) return;
    const bool is_page = IsPage(tree);
    // A page is passed over even if nothing in it asks for a look, and its body is fitted each
    // time.
    if (is_page || tree.m_node->WantsLook()) PassContainer(tree, dyn_dis);
    if (is_page)
        UpdatePage(tree, dyn_dis);
    else if (auto* area = ScrollArea::FindBelow(tree.m_node->GetTransform()))
        UpdateViewPort(*area);
}

void RenderUtil::UpdateView(Transform* trans) {
    const auto tree = GenerateRenderTree(trans);
    if (!tree) return;
    SetRenderTreeDirty(*tree);
    UpdateUI(*tree, true);
    // The pass has cleared the mark, but a container around this one hasn't heard of the new size.
    // Marked again, it gets its place in the next pass from above.
    if (tree->m_node) tree->m_node->SetDirty();
}

void RenderUtil::UpdateAlone(Transform& page) {
    auto* node = page.Owner().Get<RenderContainer>();
    if (!node) return;
    // The top left corner as seen from the page's own position. If a page with its pivot in the
    // centre grows from 100 by 50 to 140 by 70, the corner goes from (-50, 25) to (-70, 35);
    // moving the page by (20, -10) keeps the corner where it was.
    const auto corner = [&] {
        return Vector3(GetCenterPos(node->m_pivot, node->m_size)) +
               Vector3(-node->m_size.x / 2, node->m_size.y / 2);
    };
    // What slides to its place goes on doing so.
    std::vector<std::pair<engine::Ref<Transform>, Vector3>> sliding;
    for (auto* part : page.Owner().GetAllBelow<RenderContainer>())
        if (Transform& place = part->GetTransform(); !IsInPlace(place))
            sliding.emplace_back(&place, place.LocalPosition());
    const Transform* parent = page.Parent();
    auto* around = parent ? parent->Owner().Get<RenderContainer>() : nullptr;
    const bool is_aimed = around && node->m_layout_type == LayoutType::Aim;
    const auto anchor = [&] { return is_aimed ? Align(*node, around->m_size) : -corner(); };
    // One that was left out may never have been at its anchor. Later a script may have moved it from there.
    const Vector3 before = is_aimed && node->IsLeftOut() ? page.LocalPosition() : anchor();
    UpdateUI(*MakeTree(*node, nullptr), node->WasSpaced());
    page.MoveLocal(anchor() - before);
    // Only parts that the pass has put at rest are set back; those still on their way are left
    // alone.
    for (const auto& [part, seen] : sliding)
        if (part && IsInPlace(*part)) part->SetLocalPosition(seen);
    // The page was laid out without its parent, which has yet to make room for the new size.
    if (around) around->SetDirty();
    // What animators move stays where they have it. They may switch off each other.
    const auto animators = page.Owner().GetAllBelow<engine::Animator>();
    for (const auto& animator :
         std::vector<engine::Ref<engine::Animator>>(animators.begin(), animators.end()))
        if (animator && animator->IsRunning()) animator->Advance(0);
}

// Tells whether a pass over this tree could disturb a movement. Branches that the pass would skip
// don't count, and neither do hidden children.
bool RenderUtil::HasSliding(const Transform& tree) {
    const auto* node = tree.Owner().Get<RenderContainer>();
    if (!node || !node->WantsLook() || node->m_is_child_ignore) return false;
    const auto slides = [](const Transform& element) {
        const auto* tweener = element.Owner().Get<engine::UITweenPosition>();
        return (tweener && tweener->WillEnd()) || !IsInPlace(element.Owner().GetTransform());
    };
    // One of a fixed size stays where it is, and may slide meanwhile.
    if ((node->m_auto_width || node->m_auto_height) && slides(tree)) return true;
    return std::ranges::any_of(tree.Children(), [&](const Transform* child) {
        const auto* item = child->Owner().IsActiveSelf() ? child->Owner().Get<RenderContainer>() : nullptr;
        // An anchored one, such as an arrow that bobs, has the same place after the pass.
        return item && ((item->m_layout_type != LayoutType::Aim && slides(*child)) || HasSliding(*child));
    });
}

// Children come first. A growing child is never removed itself, so its flags can still be read
// after the call for it. The tree stays as it is, with empty nodes where containers were removed.
int RenderUtil::RemoveUnnecessaryRenderContainer(RenderTree& tree) {
    int removed = 0;
    bool holds_growing = false;
    for (const auto& child : tree.m_child_list) {
        removed += RemoveUnnecessaryRenderContainer(*child);
        holds_growing |= child->m_node && (child->m_node->m_auto_width || child->m_node->m_auto_height);
    }
    RenderContainer* node = tree.m_node.Get();
    // Kept are containers with an id, those with an automatic side and those directly around such
    // a one.
    if (!node || holds_growing || !node->m_id.empty() || node->m_auto_width || node->m_auto_height)
        return removed;
    engine::Scene::DestroyNow(node);
    return removed + 1;
}

RenderUtil::Vector3 RenderUtil::GetAlignPosition(Anchor an, Vector2 par_size, Vector2 child_size,
                                                 Vector2 margin) {
    const int place = static_cast<int>(an);
    if (place < 0 || place > 8) return {};
    // In a parent of 200 by 100, a child of 40 by 20 with margin (10, 5) goes to (70, 35) for
    // TopRight and to (-70, -35) for BottomLeft. At an edge the margin leads inwards; for
    // CenterCenter it moves the child right and down, to (10, -5).
    const int column = place % 3 - 1, row = 1 - place / 3;  // right and up are 1
    const auto side = [](int direction, float parent, float child, float inwards) {
        return static_cast<float>(direction) * ((parent - child) / 2 - inwards);
    };
    return {column ? side(column, par_size.x, child_size.x, margin.x) : margin.x,
            row ? side(row, par_size.y, child_size.y, margin.y) : -margin.y};
}

RenderUtil::Vector2 RenderUtil::GetCenterPos(engine::UIWidget::Pivot pivot, Vector2 size) {
    const int place = static_cast<int>(pivot);
    if (place < 0 || place > 8) return {};
    // The way from the pivot to the centre, with up as positive. For a size of 100 by 40, value 0
    // gives (50, -20), the way from the top left corner, and value 4 gives (0, 0).
    return {size.x / 2 * static_cast<float>(1 - place % 3), size.y / 2 * static_cast<float>(place / 3 - 1)};
}

}  // namespace game
