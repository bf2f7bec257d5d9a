/*
 * Checks a scrolling view that works by moving a camera over still content. MakeView lays out ten
 * blocks and adds the view, and the tests then move the camera, resize the view or the content, or
 * ask for a block by name. The results are read through Shown, the camera's place relative to the
 * content's centre. With 1000 of content and a view 500 high that offset ranges from 250 at the
 * top to -250 at the bottom, which most expected numbers go back to.
 */
#include "ui/lists/zr_scroll_view.h"

#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/lists/list_scene.h"

namespace game {
namespace {

using engine::Transform;
using engine::Vector3;
using Direction = ZRScrollView::ScrollDirction;

class ScrollViewTest : public ToolkitTest {
  protected:
    ScrollViewTest() {
        DescribeUi();
        // The view's size follows from this resolution: 500 along a vertical list, 400 along a
        // horizontal one.
        engine::Screen::SetResolution(400, 500, true);
        scene = std::make_unique<ListScene>();
    }
    // Content of ten blocks, 100 long each.
    ZRScrollView* MakeView(Direction direction, bool forward) {
        const bool across = direction == Direction::Horizontal;
        ListScene::Box(*scene->content, across ? engine::Vector2{1000, 500} : engine::Vector2{400, 1000});
        for (int i = 0; i < 10; ++i) {
            // Block centres run from 450 for block0 down to -450 for block9. The sign is turned
            // round for a horizontal list, so that block0 is leftmost there.
            const float place = 450.0f - static_cast<float>(i) * 100;
            Transform* block =
                ListScene::Cell("block" + std::to_string(i), scene->content,
                                across ? engine::Vector2{100, 500} : engine::Vector2{400, 100});
            block->SetLocalPosition(across ? Vector3(-place, 0) : Vector3(0, place));
        }
        auto* view = scene->AddCameraView<ZRScrollView>(direction);
        view->m_drag_forward = forward;
        view->UpdateView(true);
        return view;
    }
    Vector3 Shown(const ZRScrollView& view) const {
        return view.m_camera_trans->LocalPosition() - scene->content->LocalPosition();
    }

    std::unique_ptr<ListScene> scene;
};

TEST_F(ScrollViewTest, StartsAtTheEndThatContentStartsFrom) {
    struct Case {
        Direction direction;
        bool forward;
        Vector3 shown;
    };
    for (const auto& [direction, forward, shown] : {Case{Direction::Vertical, true, {0, 250}},
                                                    {Direction::Vertical, false, {0, -250}},
                                                    {Direction::Horizontal, true, {-300, 0}},
                                                    {Direction::Horizontal, false, {300, 0}}}) {
        // A fresh scene for each case, since MakeView adds its blocks and view to whatever the
        // content already holds.
        scene = std::make_unique<ListScene>();
        EXPECT_EQ(Shown(*MakeView(direction, forward)), shown) << static_cast<int>(direction) << forward;
    }
}

TEST_F(ScrollViewTest, BarShowsWhereTheViewIsAndFadesAtRest) {
    ZRScrollView* view = MakeView(Direction::Vertical, true);
    Frames(2);
    auto see = [&](float way) {
        view->m_camera_trans->MoveLocal({0, way});
        Frames(1);
        return std::pair{view->m_scroll_bar->Value(), view->m_scroll_bar->BarSize()};
    };
    // From the start at 250 the first step leads to 0, the middle, and the next to -250, the end.
    // The bar's size is the visible share, 500 of 1000.
    EXPECT_EQ(see(-250), std::pair(0.5f, 0.5f));
    EXPECT_EQ(see(-250), std::pair(1.0f, 0.5f));
    EXPECT_EQ(see(500), std::pair(0.0f, 0.5f));
    // The fade works on a widget's alpha, so the bar needs one here for the test to read.
    view->m_scroll_bar->Owner().GetOrAdd<engine::UIWidget>();
    const auto alpha = [&] { return view->m_scroll_bar->Owner().Get<engine::UIWidget>()->Alpha(); };
    see(-2);
    Frames(3);
    EXPECT_EQ(alpha(), 1);
    Frames(30);
    EXPECT_EQ(alpha(), 0);
}

TEST_F(ScrollViewTest, BringsNamedContentIntoView) {
    ZRScrollView* view = MakeView(Direction::Vertical, true);
    int arrived = 0;
    const auto tell = [&] { ++arrived; };
    EXPECT_FALSE(view->PreviewTrans("nobody", true, tell));
    // block5 is centred at 450 - 500 = -50, and the camera goes there at once. A jump like this
    // doesn't call the callback, as the zero count below shows.
    EXPECT_TRUE(view->PreviewTrans("block5", true, tell));
    EXPECT_EQ(Shown(*view), Vector3(0, -50));
    // The top of what is less high than the view goes to the view's top, as far as the content allows.
    EXPECT_TRUE(view->ConstrainTrans("block3", true, tell));
    EXPECT_EQ(Shown(*view), Vector3(0, -50));
    EXPECT_EQ(arrived, 0);
    // Without the jump the camera starts from where it is and needs frames to travel. The middle
    // of block0 is at 450, but the content's end stops the view at 250.
    EXPECT_TRUE(view->PreviewTrans("block0", false, tell));
    EXPECT_EQ(Shown(*view), Vector3(0, -50));
    Frames(60, 0.05);
    EXPECT_EQ(Shown(*view), Vector3(0, 250));
    EXPECT_EQ(arrived, 1);
    // The view is already there, so the callback comes during the call, without a frame in
    // between.
    view->PreviewTrans("block0", false, tell);
    EXPECT_EQ(arrived, 2);
}

TEST_F(ScrollViewTest, FollowsContentThatGetsShorter) {
    ZRScrollView* view = MakeView(Direction::Vertical, true);
    EXPECT_TRUE(view->PreviewTrans("block9", true, {}));
    EXPECT_EQ(Shown(*view), Vector3(0, -250));
    for (const char* name : {"block7", "block8", "block9"})
        scene->content->Find(name)->Owner().SetActive(false);
    // The seven blocks left end at -200, so the lowest place for a view 500 high is -200 + 250 =
    // 50.
    view->UpdateView(false);
    EXPECT_EQ(Shown(*view), Vector3(0, 50));
}

TEST_F(ScrollViewTest, ContentKeepsItsBeginningWhateverGrows) {
    for (const bool forward : {true, false}) {
        SCOPED_TRACE(forward);
        scene = std::make_unique<ListScene>();
        ZRScrollView* view = MakeView(Direction::Vertical, forward);
        auto* box = scene->content->Owner().Get<RenderContainer>();
        box->m_is_child_ignore = false;
        auto* paper = scene->content->Owner().Add<engine::UIWidget>();
        // Stays the same when the content or the view changes its length, if the camera is moved
        // along. For example, a view moved from 250 to 150 is 100 away from the top, and with 1200
        // of content it must stand at 250 to be 100 away again.
        const auto away = [&] {  // from the view's edge to the content's, at which it begins
            const float beyond =
                Shown(*view).y + (forward ? 0.5f : -0.5f) * (view->ViewportSize().y - box->m_size.y);
            return forward ? -beyond : beyond;
        };
        view->m_camera_trans->MoveLocal({0, forward ? -100.0f : 100.0f});
        box->m_size.y = 1200;  // by a layout of the content
        paper->SetSize(400, 1200);
        Frames(1);
        EXPECT_EQ(away(), 100);
        view->GetDraggableCamera()->OnPress(true);
        view->SetViewSize({400, 300});
        EXPECT_EQ(away(), 100) << "also under a finger";
        view->GetDraggableCamera()->OnPress(false);
        view->SetCameraPosition(view->m_camera_trans->Position(), nullptr);

        // In a window that will grow from nothing.
        scene->window->SetLocalScale({});
        view->SetViewSize({400, 350});
        view->UpdateView(true);
        EXPECT_EQ(view->ViewportSize().y, 350);
        EXPECT_EQ(away(), 0);
    }
}

TEST_F(ScrollViewTest, AResizedViewShowsAgainWhatAScriptHasBrought) {
    // The limit is half of what doesn't fit: 350 for a view 300 high, 250 for one 500 high. Merely
    // keeping the camera within the limits would leave it at -250 in the last step. Reaching -350
    // means that the view aims at block9 anew after each change of size.
    ZRScrollView* view = MakeView(Direction::Vertical, true);
    for (const auto& [name, height, shown] :
         {std::tuple("block5", 300.0f, -50.0f), {"block9", 500.0f, -250.0f}}) {
        EXPECT_TRUE(view->PreviewTrans(name, true, {}));
        view->SetViewSize({400, height});
        EXPECT_EQ(Shown(*view).y, shown) << name;
    }
    view->SetViewSize({400, 300});
    EXPECT_EQ(Shown(*view).y, -350) << "the end had held it back";
}

TEST_F(ScrollViewTest, ATextThatWasFilledWhileHiddenBeginsAtItsBeginning) {
    ZRScrollView* view = MakeView(Direction::Vertical, true);
    auto* box = scene->content->Owner().Get<RenderContainer>();
    box->m_is_child_ignore = false;
    box->m_auto_height = true;
    view->Owner().SetTreeActive(false);
    // The request to start at the beginning comes while nothing is active, and must still hold
    // once the height has been measured after showing.
    view->UpdateView(true);
    view->Owner().SetTreeActive(true);
    Frames(1);
    EXPECT_EQ(box->m_size.y, 1000);
    EXPECT_EQ(Shown(*view), Vector3(0, 250));
}

TEST_F(ScrollViewTest, PullsPastTheEndsAreTold) {
    ZRScrollView* view = MakeView(Direction::Vertical, true);
    std::string told;
    view->SetDragTopCallback([&] { told += "top "; }, 50);
    view->SetDragBottomCallback([&] { told += "bottom "; }, 50);
    view->SetLeftOrRightDragCallBack([&] { told += "left "; }, [&] { told += "right "; }, 10);
    // Puts the camera at a place between press and release, as a finger would, and hands over what
    // was told, emptying it for the next pull.
    const auto pull = [&](float to) {
        view->GetDraggableCamera()->OnPress(true);
        view->m_camera_trans->SetLocalPosition(scene->content->LocalPosition() + Vector3(0, to));
        view->GetDraggableCamera()->OnPress(false);
        return std::exchange(told, {});
    };
    // The content ends at 250 and the callbacks ask for 50 more, so 290 is too little and 310
    // enough. The sideways callbacks must stay silent in a vertical view although their distance
    // is just 10.
    EXPECT_EQ(pull(290), "");
    EXPECT_EQ(pull(310), "top ");
    EXPECT_EQ(pull(-290), "");
    EXPECT_EQ(pull(-310), "bottom ");
}

}  // namespace
}  // namespace game
