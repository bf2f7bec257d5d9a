/*
 * Compares the incremental layout with Plain, which works out the same rules directly. A tree is
 * generated once, containers are changed and UpdateUI brings them up to date; then a Plain built
 * from them computes sizes and places from the bottom up: children first, then their flow into
 * rows, then the size of the box. The random test does this for many trees, and the tests after it
 * pin down single rules with numbers. In Plain, y points up and places count from the middle of
 * the parent.
 */
#include "ui/layout/render_util.h"

#include <cmath>
#include <random>

#include "platform/engine/scene.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/tween/tween.h"
#include "toolkit_test.h"
#include "ui/layout/block_spacing.h"
#include "ui/layout/scroll_area.h"
#include "ui/widgets/zr_tab_group.h"

namespace game {
namespace {

using engine::Transform;
using engine::UIWidget;
using engine::Vector2;
using engine::Vector3;

// The rules of placement, written down one after the other: no marks, nothing skipped, all from the start.
struct Plain {
    RenderContainer* node;
    bool is_active;
    // x and y end up as the local position, that is, of the pivot, but inside the loop of Flow
    // they are first the centre. Doubles keep Plain's own rounding far below the 0.01 that Expect
    // allows.
    double x = 0, y = 0, w = 0, h = 0;
    std::vector<Plain> children;

    explicit Plain(RenderContainer& container)
        : node(&container),
          is_active(container.Owner().IsActive()),
          w(container.m_size.x),
          h(container.m_size.y) {
        if (container.m_is_child_ignore) return;
        for (Transform* child : container.GetTransform().Children())
            if (auto* item = child->Owner().Get<RenderContainer>()) children.emplace_back(*item);
    }

    // The way from the pivot to the centre. Pivots count in rows of three from the top left: with
    // w = 40, pivot 2 gives 40 / 2 * (1 - 2) = -20, as the centre lies to the left of a right-hand
    // pivot.
    double ToCenterX() const { return w / 2 * (1 - static_cast<int>(node->m_pivot) % 3); }
    double ToCenterY() const { return h / 2 * (static_cast<int>(node->m_pivot) / 3 - 1); }
    // Margins count inwards from the chosen side, and in the middle as a shift to the right and
    // down. In a parent 100 wide, an item of 20 with margin 5 at the left gets 5 + (20 - 100) / 2
    // = -35, so its left edge is at -45, 5 away from the parent's.
    void Align(double parent_w, double parent_h) {
        const int column = static_cast<int>(node->m_align) % 3, row = static_cast<int>(node->m_align) / 3;
        const double mx = node->m_margin.x, my = node->m_margin.y;
        x = column == 0 ? mx + (w - parent_w) / 2 : column == 1 ? mx : (parent_w - w) / 2 - mx;
        y = row == 0 ? (parent_h - h) / 2 - my : row == 1 ? -my : my + (h - parent_h) / 2;
    }
    // A new size moves the middle that places count from, so Auto children are shifted to keep
    // their distance from the left and top edges: when 100000 shrinks to 160, a child at -49950
    // comes to -30. Aim children are aligned anew. up lifts the rows by the top margin that the
    // size leaves out.
    void Apply(double new_w, double new_h, double up) {
        const double dx = (w - new_w) / 2, dy = (new_h - h) / 2 + (node->m_is_size_ingore_margin ? up : 0);
        for (Plain& child : children) {
            if (child.node->m_layout_type == LayoutType::Auto) {
                child.x += dx;
                child.y += dy;
            } else if (child.node->m_layout_type == LayoutType::Aim) {
                child.Align(new_w, new_h);
            }
        }
        w = new_w;
        h = new_h;
    }
    // only_rows measures the Auto children alone, before the Aim ones are aligned; otherwise all
    // active children count.
    void Measure(bool only_rows) {
        if (children.empty()) {
            if (node->m_layout_type == LayoutType::Extend || node->m_is_child_ignore) return;
            // A leaf takes the bounds of its widgets in both directions, whichever of the two may
            // grow.
            const Vector3 size = UIWidget::RelativeBounds(node->GetTransform()).Size();
            w = size.x;
            h = size.y;
            return;
        }
        double top = -1e9, top_m = -1e9, bottom = 1e9, left = 1e9, left_m = 1e9, right = -1e9;
        for (const Plain& child : children) {
            if (!child.is_active || (only_rows && child.node->m_layout_type != LayoutType::Auto)) continue;
            const double cx = child.x + child.ToCenterX(), cy = child.y + child.ToCenterY();
            top = std::max(top, cy + child.h / 2);
            // Margins widen the box at the left and top; at the right and bottom it ends with the
            // outermost item.
            top_m = std::max(top_m, cy + child.h / 2 + child.node->m_margin.y);
            bottom = std::min(bottom, cy - child.h / 2);
            left = std::min(left, cx - child.w / 2);
            left_m = std::min(left_m, cx - child.w / 2 - child.node->m_margin.x);
            right = std::max(right, cx + child.w / 2);
        }
        // When no child was counted, top still has its starting value. Without this case the width
        // would come out as -1e9 - 1e9.
        const bool ignores = node->m_is_size_ingore_margin, none = top < -1e8;
        const double new_w = none ? 0 : right - (ignores ? left : left_m);
        const double new_h = none ? 0 : (ignores ? top : top_m) - bottom;
        Apply(node->m_auto_width ? new_w : w, node->m_auto_height ? new_h : h, none ? 0 : top_m - top);
    }
    void Flow() {
        // Wide enough that the rows of a growing box don't break; Measure cuts it down afterwards.
        if (node->m_auto_width) w = 100000;
        if (node->m_auto_height) h = 100000;
        // Free corners, with the one to try first at the end. In a box of 100 by 100, an item of
        // 60 by 40 leaves (-50, 10) below and (10, 50) beside it. One of 40 by 20 goes to (10, 50)
        // and leaves (10, 30) and (50, 50). Another of that size finds no room at (50, 50) and
        // goes to (10, 30), under the one before and still beside the first.
        std::vector<std::pair<double, double>> stack{{-w / 2, h / 2}};
        double last = -100000;
        for (Plain& child : children) {
            if (!child.is_active) continue;
            if (child.node->m_layout_type == LayoutType::Auto) {
                const double mx = child.node->m_margin.x, my = child.node->m_margin.y;
                auto corner = stack.back();
                stack.pop_back();
                // Rounded to whole pixels, so 59.6 of room still takes an item of 60. The last
                // corner left is used even if the item is too wide for it.
                while (!stack.empty() &&
                       std::nearbyint(w / 2 - corner.first) < std::nearbyint(mx + child.w)) {
                    last = -10000;
                    corner = stack.back();
                    stack.pop_back();
                }
                const auto [cx, cy] = corner;
                child.x = cx + child.w / 2 + mx;
                child.y = cy - child.h / 2 - my;
                const double low = cy - (my + child.h);
                double edge = cx;
                // Corners higher than the item's lower edge are covered by it; the last one
                // dropped tells how far left the space below it reaches.
                while (!stack.empty() && stack.back().second > low + 0.001) {
                    edge = stack.back().first;
                    stack.pop_back();
                }
                if (low > last + 0.001) stack.emplace_back(edge, low);
                stack.emplace_back(cx + child.w + mx, cy);
                last = low;
            }
            // From centre to pivot. Aim children are shifted too, but Place aligns them
            // afterwards, which sets their position afresh.
            child.x -= child.ToCenterX();
            child.y -= child.ToCenterY();
        }
    }
    // The first child is the frame and the last its content; the border holds left, right, top and
    // bottom in x, y, z and w. Box and frame take the size of the content plus the border, and the
    // content moves off the centre by half the difference between opposite sides.
    void Frames() {
        Plain &frame = children.front(), &content = children.back();
        const auto& b = frame.node->m_border;
        w = frame.w = content.w + b.x + b.y;
        h = frame.h = content.h + b.z + b.w;
        frame.x = frame.y = 0;
        content.x = b.x - (frame.w - content.w) / 2;
        content.y = (frame.h - content.h) / 2 - b.z;
    }
    void Place() {
        const std::string* previous = nullptr;
        bool spaced = false;
        for (Plain& child : children) {
            if (!child.is_active) continue;
            child.Place();
            // |= goes on after a hit, so Find is asked about each pair of active neighbours. A
            // hidden child between two doesn't part them.
            spaced |= previous && BlockSpacing::Find(*previous, child.node->m_id, child.node->m_margin.y);
            previous = &child.node->m_id;
        }
        const bool ignores = node->m_is_size_ingore_margin, grows = node->m_auto_width || node->m_auto_height;
        if (!children.empty() && children.front().node->m_layout_type == LayoutType::Extend) return Frames();
        if (!children.empty()) {
            Flow();
            // Aim children need the size of the rows, so the box is measured before they are
            // aligned and once more with them in it.
            if (spaced || ignores || grows) Measure(true);
            for (Plain& child : children)
                if (child.is_active && child.node->m_layout_type == LayoutType::Aim) child.Align(w, h);
        }
        if (spaced || ignores || grows) Measure(false);
    }

    // What is hidden isn't placed.
    void Expect(const std::string& path) const {
        EXPECT_NEAR(node->m_size.x, w, 0.01) << path;
        EXPECT_NEAR(node->m_size.y, h, 0.01) << path;
        for (const Plain& child : children) {
            if (!child.is_active) continue;
            const Vector3 at = child.node->GetTransform().LocalPosition();
            EXPECT_NEAR(at.x, child.x, 0.01) << path << "/" << child.node->Name();
            EXPECT_NEAR(at.y, child.y, 0.01) << path << "/" << child.node->Name();
            child.Expect(path + "/" + child.node->Name());
        }
    }
};

class RenderUtilTest : public ToolkitTest {
  protected:
    RenderContainer* Add(Transform* parent, Vector2 size, LayoutType type = LayoutType::Auto,
                         const std::string& name = "item") {
        auto* node = Make<RenderContainer>(name, parent);
        node->m_size = size;
        node->m_layout_type = type;
        node->m_pivot = UIWidget::Pivot::Center;
        return node;
    }
    static void LayOut(RenderContainer& node) { node.ForceRefresh(); }
    static Vector2 At(const RenderContainer* node) {
        const Vector3 place = node->GetTransform().LocalPosition();
        return {place.x, place.y};
    }

    // ---- Trees by chance
    int Pick(int low, int high) { return std::uniform_int_distribution(low, high)(chance); }
    bool Maybe(int percent) { return Pick(1, 100) <= percent; }
    void Change(RenderContainer& node, bool may_grow) {
        node.m_size = {static_cast<float>(Pick(4, 80)) / 2, static_cast<float>(Pick(4, 80)) / 2};
        node.m_margin = {static_cast<float>(Pick(0, 9)), static_cast<float>(Pick(-2, 9))};
        node.m_pivot = static_cast<UIWidget::Pivot>(Pick(0, 8));
        node.m_align = static_cast<Anchor>(Pick(0, 8));
        node.m_auto_width = may_grow && Maybe(40);
        node.m_auto_height = may_grow && Maybe(40);
        node.m_is_size_ingore_margin = may_grow && Maybe(15);
        if (node.m_layout_type != LayoutType::Extend)
            node.m_layout_type = Maybe(75) ? LayoutType::Auto : LayoutType::Aim;
        node.SetDirty();
    }
    void Grow(RenderContainer& node, int levels) {
        all.push_back(&node);
        const int count = levels > 0 ? Pick(0, 6) : 0;
        if (count == 0) {
            auto* widget = node.Owner().Add<UIWidget>();
            widget->SetSize(Pick(1, 60), Pick(1, 60));
            return;
        }
        const bool is_framed = count > 1 && Maybe(15);
        // A framed node gets the frame and one more child, the pair that Plain::Frames works on;
        // the loop below then runs once.
        if (is_framed) all.push_back(Add(&node.GetTransform(), {}, LayoutType::Extend, "frame"));
        for (int i = is_framed ? count - 1 : 0; i < count; ++i) {
            RenderContainer* child = Add(&node.GetTransform(), {}, LayoutType::Auto, std::to_string(i));
            Change(*child, true);
            Grow(*child, levels - 1);
        }
    }
    // A fixed seed, so a failing round comes back on the next run.
    std::mt19937 chance{7};
    std::vector<RenderContainer*> all;
};

TEST_F(RenderUtilTest, AnyChangesEndWhereAFreshStartEnds) {
    for (int round = 0; round < 60 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        all.clear();
        RenderContainer* top = Add(root, {300, 200}, LayoutType::Auto, "top");
        Grow(*top, 4);
        // Made once per round, so the later steps depend on the layout noticing what has changed,
        // with or without SetDirty.
        const auto tree = RenderUtil::GenerateRenderTree(&top->GetTransform());
        for (int step = 0; step < 12 && !HasFailure(); ++step) {
            SCOPED_TRACE(step);
            for (int i = Pick(0, 3); i > 0; --i) {
                RenderContainer& node = *all[static_cast<size_t>(Pick(0, static_cast<int>(all.size()) - 1))];
                auto* widget = node.Owner().Get<UIWidget>();
                // Hidden nodes are neither placed nor compared, so top stays on.
                if (Maybe(30) && &node != top)
                    node.Owner().SetActive(!node.Owner().IsActiveSelf());
                else if (widget && Maybe(50))
                    widget->SetSize(Pick(1, 60), Pick(1, 60));  // without a word to the layout
                else
                    Change(node, node.m_layout_type != LayoutType::Extend);
            }
            RenderUtil::UpdateUI(*tree);
            // Built after the update: sizes that don't grow are taken over from the containers,
            // and the rest is worked out again.
            Plain plain(*top);
            plain.Place();
            plain.Expect("top");

            // To the last bit, so that nothing wanders with time.
            std::vector<float> before;
            for (const RenderContainer* node : all)
                if (node->Owner().IsActive())
                    before.insert(before.end(), {node->m_size.x, node->m_size.y, At(node).x, At(node).y});
            RenderUtil::SetRenderTreeDirty(*tree);
            RenderUtil::UpdateUI(*tree);
            std::vector<float> after;
            for (const RenderContainer* node : all)
                if (node->Owner().IsActive())
                    after.insert(after.end(), {node->m_size.x, node->m_size.y, At(node).x, At(node).y});
            EXPECT_EQ(before, after);
        }
        // From here on all points to destroyed containers; the next round clears it before
        // anything else.
        engine::Scene::DestroyNow(&top->Owner());
    }
}

TEST_F(RenderUtilTest, RowsGrowWithTheirContent) {
    RenderContainer* box = Add(root, {});
    box->m_auto_width = box->m_auto_height = true;
    const RenderContainer* first = Add(&box->GetTransform(), {100, 50});
    RenderContainer* second = Add(&box->GetTransform(), {60, 80});
    LayOut(*box);
    // 100 + 60 wide and as high as the taller item. The first centre lies at -80 + 50 = -30 and 40
    // - 25 = 15.
    EXPECT_EQ(box->m_size, (Vector2{160, 80}));
    EXPECT_EQ(At(first), (Vector2{-30, 15}));
    EXPECT_EQ(At(second), (Vector2{50, 0}));

    // Nothing to see is no size, and not a huge one.
    first->Owner().SetActive(false);
    second->Owner().SetActive(false);
    LayOut(*box);
    EXPECT_EQ(box->m_size, Vector2());
}

TEST_F(RenderUtilTest, FramesLieAroundTheirContent) {
    RenderContainer* box = Add(root, {});
    RenderContainer* frame = Add(&box->GetTransform(), {}, LayoutType::Extend);
    frame->m_border = {10, 10, 20, 5};
    auto* picture = frame->Owner().Add<engine::UISprite>();
    RenderContainer* corner = Add(&frame->GetTransform(), {10, 10}, LayoutType::Aim);
    const RenderContainer* content = Add(&box->GetTransform(), {200, 100});
    LayOut(*box);
    // 10 + 200 + 10 wide and 20 + 100 + 5 high. The content then lies at (125 - 100) / 2 - 20 =
    // -7.5.
    EXPECT_EQ(box->m_size, (Vector2{220, 125}));
    EXPECT_EQ(At(content), (Vector2{0, -7.5f}));
    EXPECT_EQ(picture->Width(), 220);
    EXPECT_EQ(At(corner), (Vector2{-105, 57.5f}));  // of the frame as it is now
}

struct Area : ScrollArea {
    void SetViewSize(Vector2 told) override {
        size = told;
        ++layouts;
    }
    Vector2 size;
    int layouts = 0;
};

TEST_F(RenderUtilTest, ScrollAreasAreToldTheirSizeInEachLayout) {
    RenderContainer* view = Add(root, {100, 50}, LayoutType::Auto, "view");
    auto* area = view->Owner().Add<Area>();
    const auto tree = RenderUtil::GenerateRenderTree(&view->GetTransform());
    RenderUtil::UpdateUI(*tree);
    EXPECT_EQ(area->size, (Vector2{100, 50}));
    view->GetTransform().MoveLocal(
        {10, 0, 0});  // which makes no container dirty, but its corners may hang elsewhere
    RenderUtil::UpdateUI(*tree);
    EXPECT_EQ(area->layouts, 2);
}

TEST_F(RenderUtilTest, ThePageBodyTakesWhatHeadAndFootLeave) {
    Transform* window = MakeTransform("Shop_uiwindow", root);
    RenderContainer* page = Add(window, {700, 1000}, LayoutType::Auto, "shop_page");
    for (const char* part : {"head", "body", "foot"})
        Add(&page->GetTransform(), {700, 100}, LayoutType::Auto, part)->m_id = part;
    Transform* body = page->GetTransform().Find("body");
    RenderContainer* view = Add(body, {10, 10}, LayoutType::ScrollViewExtend, "view");
    view->m_border = {0, 0, 0, 40};
    view->m_pivot = UIWidget::Pivot::Top;
    auto* area = view->Owner().Add<Area>();
    auto* pages = MakeTransform("pages", body)->Owner().Add<ZRTabGroup>();
    for (const char* name : {"bag", "mail"})
        pages->m_trans_list.emplace_back(MakeTransform(name, &pages->GetTransform()));
    auto* hidden =
        Add(pages->m_trans_list[1].Get(), {10, 10}, LayoutType::ScrollViewExtend)->Owner().Add<Area>();
    pages->ActiveSelf("bag");

    const auto tree = RenderUtil::GenerateRenderTree(window);
    ASSERT_TRUE(tree);
    RenderUtil::UpdateUI(*tree);
    // 1000 less 100 each for head and foot leaves 800; the view adds its lower border of 40 to
    // that.
    EXPECT_EQ(body->Owner().Get<RenderContainer>()->m_size, (Vector2{700, 800}));
    EXPECT_EQ(body->LocalPosition().y, 0);
    EXPECT_EQ(view->m_size, (Vector2{700, 840}));
    EXPECT_EQ(area->size.y, 840);
    EXPECT_EQ(hidden->size.y, 800) << "on a page that isn't shown yet";
    const Vector2 place = At(view);
    for (int i = 0; i < 3; ++i)
        RenderUtil::UpdateUI(*tree);
    EXPECT_EQ(At(view), place);

    // Nor does a tremble take it away.
    engine::Tween::ShakePosition(&view->GetTransform(), 0.4f, {9, 9, 0});
    for (int i = 0; i < 6; ++i) {
        Frames(1);
        RenderUtil::UpdateUI(*tree);
    }
    EXPECT_EQ(At(view), place);
}

TEST_F(RenderUtilTest, APageThatLayoutHasLeftOutIsLaidOutAloneWhenItIsShown) {
    RenderContainer* pages = Add(root, {100, 0});
    pages->m_auto_height = true;
    auto* group = pages->Owner().Add<ZRTabGroup>();
    std::vector<RenderContainer*> parts;
    for (const char* name : {"bag", "mail"}) {
        RenderContainer* page = Add(&pages->GetTransform(), {100, 0}, LayoutType::Auto, name);
        page->m_auto_height = true;
        group->m_trans_list.emplace_back(&page->GetTransform());
        for (const float height : {50.0f, 30.0f})
            parts.push_back(Add(&page->GetTransform(), {100, height}));
    }
    const auto* mail = group->m_trans_list[1]->Owner().Get<RenderContainer>();
    const auto top = [](const RenderContainer* node) { return At(node).y + node->m_size.y / 2; };
    for (const bool was_laid_out : {false, true}) {
        SCOPED_TRACE(was_laid_out);
        was_laid_out ? group->Active("bag") : group->ActiveSelf("bag");  // the first leaves all parts off
        LayOut(*pages);
        EXPECT_EQ(pages->m_size.y, 80) << "hidden pages take no room";
        group->Active("mail");
        // Read with no LayOut or frame in between: Active itself lays out the chosen page.
        EXPECT_EQ(mail->m_size.y, 80);
        EXPECT_EQ(top(mail), 40);
        EXPECT_EQ(At(parts[2]).y - At(parts[3]).y, 40);
        parts[2]->Owner().SetActive(false);
        // One frame is enough for the page to notice; it shrinks from 80 to 30 and keeps its top
        // at 40.
        Frames(1);
        EXPECT_EQ(top(mail), 40);
        EXPECT_EQ(top(parts[3]), mail->m_size.y / 2) << "the hidden part leaves no gap";
        LayOut(*pages);
    }
    // Chosen while all of it is hidden.
    group->Active("bag");
    LayOut(*pages);
    pages->Owner().SetActive(false);
    group->Active("mail");
    pages->Owner().SetActive(true);
    parts[3]->m_size.y = 60;
    Frames(1);
    // 50 + 60: the page is laid out with the new height although SetDirty wasn't called.
    EXPECT_EQ(mail->m_size.y, 110);
}

TEST_F(RenderUtilTest, ScreensWithoutContainersAreReported) {
    engine::LogCapture log;
    Transform* window = MakeTransform("Shop_uiwindow", root);
    EXPECT_FALSE(RenderUtil::GenerateRenderTree(window));
    EXPECT_FALSE(RenderUtil::GenerateRenderTree(nullptr));
    EXPECT_EQ(log.Count("[Error]: Check Your Trans RenderContainer!"), 2);
    Add(window, {1, 1}, LayoutType::Auto, "shop_page");
    const auto tree = RenderUtil::GenerateRenderTree(window);
    ASSERT_TRUE(tree);
    // A page without head, body or foot still gives a tree, with an empty child list and a report
    // in the log.
    EXPECT_TRUE(tree->m_child_list.empty());
    EXPECT_EQ(log.Count("[Error]: Check Your UI Window!"), 1);
}

}  // namespace
}  // namespace game
