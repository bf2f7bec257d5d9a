/*
 * Drives the scrolling lists as their users do and checks what is seen: ListViewTest mostly the
 * list with a moving camera, AnyListTest that one and the panel list with the same tests. A test
 * fills the list with AddItems, shows it with UpdateView, then moves, refreshes or hides it and
 * lets frames pass. UpdateView(true) starts anew at the first place, and UpdateView(false)
 * refreshes in place. Frames are needed in between, because glides, animations and incoming rows
 * need time. Screen resolution, time scale and input are global, so tests that change the last two
 * set them back.
 */
#include "ui/lists/zr_list_view.h"

#include <random>

#include "core/scene/scene_graph.h"
#include "platform/engine/input.h"
#include "platform/toolkit/running_text.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/input/on_click_handle.h"
#include "ui/input/on_ui_event_handle.h"
#include "ui/lists/flow_reference.h"
#include "ui/lists/list_scene.h"
#include "ui/widgets/restore_gray_color.h"

namespace game {
namespace {

using engine::List;
using engine::Scene;
using engine::Transform;
using engine::Value;
using engine::Vector2;
using engine::Vector3;
using Direction = ZRScrollView::ScrollDirction;

// The size that ListScene gives its node and its lists. Half the height, 250, is the distance from
// the view's middle to its upper edge.
constexpr Vector2 kView{400, 500};

// Provides three templates: "wide" fills a row, "half" leaves room for a second one beside it, and
// "any" can have a different height in each entry. Fill, Numbers and Hash supply the entries.
// ExpectRight then compares the whole list with the reference placement.
class ListViewTest : public ToolkitTest {
  protected:
    ListViewTest() {
        DescribeUi();
        // Has to come before the scene, whose cameras are sized from the screen height when they
        // are made.
        engine::Screen::SetResolution(400, 500, true);
        scene = std::make_unique<ListScene>();
        ListScene::Cell("wide", scene->content, {400, 100}, {0, 10});
        ListScene::Cell("half", scene->content, {200, 60}, {0, 4});
        ListScene::Cell("any", scene->content, {400, 50});
    }

    // Writes the value into the row. Rows of "any" are as high as their value.
    static void Fill(Transform* row, const Value& data, int) {
        // The tag records which value the object shows, so ExpectRight can tell a row that was
        // left with an old one.
        row->Owner().tag = std::to_string(data.As<int>());
        if (row->Name() != "any") return;
        // The container and the widget get the same height, as either may be asked for the row's
        // size.
        row->Owner().Get<RenderContainer>()->m_size.y = data.As<float>();
        row->Owner().Get<engine::UIWidget>()->SetHeight(data.As<int>());
    }
    static List Numbers(int count, int first = 100) {
        List numbers;
        for (int i = 0; i < count; ++i)
            numbers.emplace_back(first + i);
        return numbers;
    }
    // Tells entries apart by their value. With it a refresh can recognise an entry that now has
    // another index; lists filled without a hash go by the index.
    static std::optional<std::string> Hash(const Value& data) { return std::to_string(data.As<int>()); }

    // Entries lie where a placement from the start would put them; all that are in view are there, each with
    // an object of its own that shows its value.
    static void ExpectRight(const VirtualList& list, bool forward, Vector2 shown, const std::string& where) {
        const int count = list.ItemCount();
        std::vector<FlowPlacement::Box> boxes;
        for (int i = 0; i < count; ++i) {
            // A backward list is laid out from its last entry, so box 0 of the reference is entry
            // count - 1.
            const VirtualList::Item& item = *list.GetItem(forward ? i : count - 1 - i);
            // Entries from here on haven't been measured yet, so they have no place to compare.
            if (item.m_status == VirtualList::ItemStatus::UnInit) break;
            boxes.push_back({item.m_size, item.m_margin, item.m_margin.y});
        }
        const auto places = PlaceFromStart({kView, -200, 200, false, forward}, boxes);
        std::set<const Transform*> rows;
        for (size_t i = 0; i < places.size(); ++i) {
            const int idx = forward ? static_cast<int>(i) : count - 1 - static_cast<int>(i);
            const VirtualList::Item& item = *list.GetItem(idx);
            ASSERT_EQ((item.m_position - places[i]).SquaredLength(), 0) << where << ", entry " << idx;
            // Two spans overlap while their middles are closer than half the sum of their heights.
            // A row of 100 in a view of 500 is seen up to a distance of 300, where it merely
            // touches the edge and no longer counts.
            const bool is_in_view = std::fabs(item.m_position.y - shown.y) < (item.m_size.y + kView.y) / 2;
            if (!is_in_view) continue;
            // An assertion, not an expectation, since the next lines go through the pointer.
            ASSERT_TRUE(item.m_trans) << where << ", entry " << idx;
            EXPECT_TRUE(item.m_trans->Owner().IsActive()) << where << ", entry " << idx;
            EXPECT_EQ(item.m_trans->Owner().tag, std::to_string(item.m_data.As<int>())) << where;
            EXPECT_EQ(item.m_trans->LocalPosition(), item.m_position) << where;
            EXPECT_TRUE(rows.insert(item.m_trans.Get()).second) << where << ": a row shows two entries";
        }
        // A list with entries must show at least one, which catches a view that has come to rest
        // beyond them.
        EXPECT_EQ(rows.empty(), count == 0) << where;
    }

    std::unique_ptr<ListScene> scene;
};

// Both lists, both ways: after any sequence of changes and moves.
TEST_F(ListViewTest, StaysRightWhateverWasChangedBefore) {
    std::mt19937 random(11);
    const auto pick = [&](int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); };
    for (int round = 0; round < 100; ++round) {
        // Four rounds go through the combinations: camera forward, camera backward, panel forward,
        // panel backward.
        const bool forward = round % 2 == 0, has_panel = round % 4 >= 2;
        // The old list goes with its node, while the window and its camera serve all rounds. The
        // templates went with the content and are made again below.
        Scene::DestroyNow(&scene->node->Owner());
        scene->node = ListScene::Make("scroll_view", scene->window);
        ListScene::Box(*scene->node, kView);
        scene->content = ListScene::Make("objects", scene->node);
        ListScene::Cell("wide", scene->content, {400, 100}, {0, 10});
        ListScene::Cell("half", scene->content, {200, 60}, {0, 4});
        ListScene::Cell("any", scene->content, {400, 50});
        VirtualList* list;
        Transform* mover;
        std::function<void(bool)> update;
        if (has_panel) {
            auto* made = scene->AddPanelList(engine::UIScrollView::Movement::Vertical);
            made->m_drag_forward = forward;
            update = [made](bool again) { made->UpdateView(again, false); };
            // What moves differs: a panel list shifts its content, the other list shifts its
            // camera, and the content then stands still.
            list = made, mover = scene->content;
        } else {
            auto* made = scene->AddCameraView<ZRListView>(Direction::Vertical);
            made->m_drag_forward = forward;
            update = [made](bool again) { made->UpdateView(again); };
            list = made, mover = made->m_camera_trans.Get();
        }
        constexpr const char* names[] = {"wide", "half", "any"};
        const auto make = [&](int count) { return Numbers(count, 30 + pick(90)); };
        std::string done;
        for (int step = 0; step < 25; ++step) {
            // The first step always fills the list, so the other changes find something to work
            // on. The count is taken before the change.
            const int what = step == 0 ? 0 : pick(7), kind = pick(3), count = list->ItemCount();
            // Never less than 1 here, as a remainder by zero is undefined.
            const int idx = pick(std::max(1, count));
            // Rows of "any" differ in height and must be measured one by one. The other two
            // templates have one size for all their entries.
            const bool is_static = kind != 2;
            // Each step leaves its kind and index in the message, so a failure shows the whole way
            // that led to it.
            done += " " + std::to_string(what) + ":" + std::to_string(idx);
            switch (what) {
                case 0:
                    // This group may be empty. The second has at least one entry, so the list
                    // never is after this step.
                    list->AddItems(names[kind], is_static, make(pick(60)), Fill, {});
                    list->AddItems(names[2], false, make(1 + pick(60)), Fill, Hash);
                    update(step == 0 || pick(2) == 0);
                    break;
                case 1:
                    list->AddExtraItems(names[kind], is_static, make(pick(8)), Fill, {});
                    list->PreviewIndex(idx, true, {}, {});
                    break;
                case 2:
                    // The two indices may be equal or in descending order, and the list has to
                    // cope with both.
                    list->ReplaceItems({idx, pick(std::max(1, count))}, names[kind], is_static, make(2), Fill,
                                       {});
                    break;
                case 3:
                    list->UpdateItem(idx, 30 + pick(90), {}, {});
                    break;
                case 4:
                    list->PreviewIndex(idx, true, {}, {0, static_cast<float>(pick(100))});
                    break;
                default:
                    // Kinds 5 and 6 both scroll. The signs are opposite because moving the content
                    // up shows the same as moving the camera down: one goes from -300 to 599, the
                    // other from 300 to -599.
                    if (has_panel)
                        mover->Owner().Get<engine::UIScrollView>()->MoveRelative(
                            {0, static_cast<float>(pick(900) - 300)});
                    else
                        mover->MoveLocal({0, static_cast<float>(300 - pick(900))});
                    break;
            }
            Frames(2, 0.02);
            Vector3 shown = has_panel ? -mover->LocalPosition()
                                      : mover->LocalPosition() - scene->content->LocalPosition();
            // Far past an end there is nothing to see.
            if (what >= 5) list->PreviewIndex(pick(std::max(1, list->ItemCount())), true, {}, {});
            Frames(1, 0.02);
            // The middle of the view in the content's coordinates. If the content has moved up by
            // 200, its point at -200 is in the middle.
            shown = has_panel ? -mover->LocalPosition()
                              : mover->LocalPosition() - scene->content->LocalPosition();
            ExpectRight(*list, forward, {shown.x, shown.y}, "round " + std::to_string(round) + done);
            // Later steps would only repeat the failure, with longer messages.
            if (HasFailure()) return;
        }
    }
}

// A value callback may do anything to its row, its list or its window. The next refresh is right again.
TEST_F(ListViewTest, RowsMayDoAnythingToTheirList) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    // Each deed runs inside the value callback, while the list is in the middle of filling its
    // rows. The name goes into the trace of a failure.
    const std::vector<std::pair<const char*, std::function<void(Transform*, int)>>> deeds{
        {"end the row", [](Transform* row, int) { Scene::DestroyNow(&row->Owner()); }},
        {"end the row later", [](Transform* row, int) { Scene::Destroy(&row->Owner()); }},
        {"switch the row off", [](Transform* row, int) { row->Owner().SetActive(false); }},
        {"refresh", [&](Transform*, int) { list->UpdateView(false); }},
        {"refresh with more",
         [&](Transform*, int) {
             list->AddItems("half", true, Numbers(9), Fill, Hash);
             list->UpdateView(true, true);
         }},
        {"refresh without end",
         [&](Transform*, int) {
             list->AddItems(
                 "any", false, Numbers(9),
                 [&](Transform*, Value, int) {
                     // The list that is filled here uses the plain Fill, so its rows start no
                     // further refresh.
                     list->AddItems("any", false, Numbers(9), Fill, Hash);
                     list->UpdateView(true, true);
                 },
                 Hash);
             list->UpdateView(true);
         }},
        {"append", [&](Transform*, int) { list->AddExtraItems("wide", true, Numbers(1), Fill, Hash); }},
        {"clear", [&](Transform*, int) { list->ClearAllItems(); }},
        {"replace itself",
         [&](Transform*, int idx) { list->ReplaceItems({idx}, "any", false, Numbers(1), Fill, {}); }},
        {"update itself", [&](Transform*, int idx) { list->UpdateItem(idx, 70, {}, {}); }},
        {"update the first", [&](Transform*, int) { list->UpdateItem(0, 70, Fill, {}); }},
        {"preview", [&](Transform*, int idx) { list->PreviewIndex(40 - idx, true, {}, {}); }},
        {"fail", [](Transform*, int) { throw engine::ScriptError("odd row"); }},
    };
    for (const auto& [name, deed] : deeds) {
        for (const bool is_static : {true, false}) {
            SCOPED_TRACE(name);
            list->AddItems(
                is_static ? "wide" : "any", is_static, Numbers(50),
                [&](Transform* row, const Value& data, int idx) {
                    // Filling comes first, since the deed may end the row, which mustn't be
                    // touched after that.
                    Fill(row, data, idx);
                    deed(row, idx);
                },
                Hash);
            list->UpdateView(true);
            Frames(2);
            // Brings new rows into view, so the deed also runs while scrolling and not just during
            // a refresh.
            list->m_camera_trans->MoveLocal({0, -400});
            Frames(2);
            // A plain filling from the start has to put right whatever the deed has left. The view
            // is then at its beginning, hence the empty offset in the check.
            list->AddItems("any", false, Numbers(50), Fill, Hash);
            list->UpdateView(true);
            Frames(1);
            ExpectRight(*list, true, {}, name);
        }
    }
    // Comes last, because the callback ends the window and the list with it. Neither the list nor
    // the scene's nodes may be used after this refresh.
    list->AddItems("any", false, Numbers(50),
                   [&](Transform*, Value, int) { Scene::DestroyNow(&scene->window->Owner()); }, {});
    list->UpdateView(true, true);
    Frames(2);
}

TEST_F(ListViewTest, RowsThatComeIntoViewMayEndTheCamera) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    // Off at first, so that the list fills and scrolls in the normal way before a callback ends
    // the camera.
    bool is_ending = false;
    const auto fill = [&](Transform* row, const Value& data, int idx) {
        Fill(row, data, idx);
        // Several rows may be filled in one go, and the camera is already gone for those after the
        // first.
        if (is_ending && list->m_camera_trans) Scene::DestroyNow(&list->m_camera_trans->Owner());
    };
    list->AddItems("wide", true, Numbers(60), fill, {});
    list->UpdateView(true);
    list->PreviewIndex(30, true, {}, {});
    Frames(1);
    is_ending = true;
    // Five times the height brings many new rows into view at once, and the first of them ends the
    // camera during that pass.
    list->SetViewSize({400, 2500});
    Frames(1);
    EXPECT_FALSE(list->m_camera_trans);
}

// Objects go round: a long way takes no more of them than the view needs.
TEST_F(ListViewTest, ScrollsThroughAllEntriesWithAFewObjects) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    list->AddItems("wide", true, Numbers(500), Fill, {});
    list->UpdateView(true);
    std::vector<int> left;
    list->SetCameraLeaveStableRectCallback([&](int centre) { left.push_back(centre); });
    // Rows are 100 high with 10 between them, so 500 of them take 500 * 100 + 499 * 10 = 54990.
    // Less the view of 500, that leaves 54490 to go, which 545 steps of 100 cover.
    for (int i = 0; i < 545; ++i) {
        list->m_camera_trans->MoveLocal({0, -100});
        Frames(1);
    }
    EXPECT_EQ(list->GetMaxIdxInScreen({}), 499);
    // Three templates and at most 20 rows. The view has room for about six at a time, so this
    // leaves some in reserve but far fewer than 500.
    EXPECT_LE(scene->content->ChildCount(), 3 + 20);
    EXPECT_GT(left.size(), 100u);
    // The view goes one way, so the middle entry that is reported must never go back.
    EXPECT_TRUE(std::ranges::is_sorted(left));
    EXPECT_FALSE(list->IsPreviewIndex(0, {}));
    // No entry was made from "any", so there is none to go to.
    EXPECT_TRUE(list->PreviewTrans("any", true, {}) == false);
}

// Scripts name rows after what these show, to find them again.
TEST_F(ListViewTest, RenamedRowsAreUsedAgain) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    const auto fill = [](Transform* row, const Value& data, int) {
        row->Owner().name = "row_" + std::to_string(data.As<int>());
    };
    int rows = 0;
    for (int refresh = 0; refresh < 20; ++refresh) {
        // New values at each refresh give new names, so a pool that looked for rows by their
        // current name would find none and copy without end.
        list->AddItems("wide", true, Numbers(5, refresh * 5), fill, {});
        list->UpdateView(refresh % 2 == 0);
        if (refresh % 5 == 4) list->ClearAllItems();
        Frames(1);
        // By now the list has been refreshed once anew and once in place. Neither way may need
        // more objects later, not even after the clearing at each fifth refresh.
        if (refresh == 1) rows = scene->content->ChildCount();
    }
    EXPECT_LE(scene->content->ChildCount(), rows);
}

TEST_F(ListViewTest, AListWithoutItsPanelStandsStill) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    list->AddItems("wide", true, Numbers(50), Fill, {});
    list->UpdateView(true);
    // The content is gone but the list and its camera live on. The calls below have nothing to
    // check; they must merely get through without it.
    Scene::DestroyNow(&scene->content->Owner());
    list->PreviewIndex(30, true, {}, {});
    list->m_camera_trans->MoveLocal({0, -2000});
    list->UpdateView(true);
    list->ZRScrollView::UpdateView(true);
    Frames(3);
}

TEST_F(ListViewTest, APanelListStartsAtItsSoftEdge) {
    auto* list = scene->AddPanelList(engine::UIScrollView::Movement::Vertical);
    list->m_softness = {0, 20};
    list->AddItems("wide", true, Numbers(50), Fill, {});
    list->UpdateView(true, false);
    // The content moves down by the 20 of the soft edge and the clip offset goes up by as much.
    // The two cancel out, so the clipped region stays where it was on the screen.
    EXPECT_EQ(scene->content->LocalPosition(), Vector3(0, -20));
    EXPECT_EQ(list->m_scroll_panel->clipOffset, Vector2({0, 20}));
}

TEST_F(ListViewTest, SavedSizesSpareMeasuringWhereThereAreAny) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    // Entry idx has the value 30 + idx and so that height. The jump to it makes the list measure
    // it before it is read.
    const auto height_after_refresh = [&](int idx) {
        list->AddItems("any", false, Numbers(50, 30), Fill, {});
        list->UpdateView(true);
        list->PreviewIndex(idx, true, {}, {});
        return list->GetItem(idx)->m_size.y;
    };
    EXPECT_EQ(height_after_refresh(0), 30);
    list->SetReUseItemIdx(50);  // the last entries have never been near the view
    list->AddItems("wide", true, Numbers(50), Fill, {});
    list->UpdateView(true);
    // A "wide" row would be 100 high, so 30 can only be the size that entry 0 had in the list
    // before.
    EXPECT_EQ(list->GetItem(0)->m_size.y, 30) << "saved";
    // Nothing was saved for entry 49, so its 30 + 49 = 79 comes from the row itself.
    EXPECT_EQ(height_after_refresh(49), 79) << "measured";
}

TEST_F(ListViewTest, PreviewsTellWhenTheyHaveArrived) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    int arrived = 0;
    const auto tell = [&] { ++arrived; };
    list->PreviewIndex(3, false, tell, {});
    // Before its first UpdateView the list can't go anywhere, and the request above is dropped
    // without a call.
    EXPECT_FALSE(list->CanPreviewTrans());
    list->UpdateView(true);
    EXPECT_TRUE(list->CanPreviewTrans());
    list->PreviewIndex(3, false, tell, {});
    EXPECT_EQ(arrived, 0) << "an empty list goes nowhere";

    list->AddItems("wide", true, Numbers(100), Fill, {});
    list->UpdateView(true);
    list->PreviewIndex(50, true, tell, {});
    // A jump doesn't call back, though it is there at once. The callback belongs to glides.
    EXPECT_EQ(arrived, 0);
    EXPECT_TRUE(list->IsPreviewIndex(50, {}));
    list->PreviewIndex(50, false, tell, {});
    EXPECT_EQ(arrived, 1) << "there already";
    // An index past the end leads to the last entry, 99. The glide takes time, so nobody is told
    // before the frames have passed.
    list->PreviewIndex(1000, false, tell, {});
    EXPECT_EQ(arrived, 1);
    Frames(60, 0.05);
    EXPECT_EQ(arrived, 2);
    EXPECT_TRUE(list->IsPreviewIndex(99, {}));
}

TEST_F(ListViewTest, ARefreshInPlaceLeavesTheViewToWhoeverMovesIt) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    // Refreshes in place unless told otherwise, with the same values but no hash.
    const auto refresh = [&](int count, bool anew = false) {
        list->AddItems("wide", true, Numbers(count), Fill, {});
        list->UpdateView(anew);
    };
    refresh(60, true);
    int arrived = 0;
    list->PreviewIndex(40, false, [&] { ++arrived; }, {});
    // The glide is still under way when the list is refreshed, and has to go on to entry 40 and
    // call back once.
    Frames(3, 0.05);
    refresh(60);
    Frames(60, 0.05);
    EXPECT_EQ(arrived, 1);
    const Transform& camera = *list->m_camera_trans;
    // The view's middle stands exactly on the entry's, without a remainder from the interrupted
    // glide.
    EXPECT_EQ(camera.LocalPosition().y - scene->content->LocalPosition().y, list->GetItem(40)->m_position.y);

    list->PreviewIndex(59, true, {}, {});
    // The lowest place at which the view can rest. The distances below are measured from it.
    const float end = camera.LocalPosition().y;
    list->GetDraggableCamera()->OnPress(true);
    list->m_camera_trans->MoveLocal({0, -80});
    refresh(60);
    Frames(2, 0.05);
    EXPECT_EQ(camera.LocalPosition().y, end - 80) << "under a finger";
    list->GetDraggableCamera()->OnPress(false);
    Frames(1, 0.05);
    refresh(60);
    // One frame after the release most of the 80 must be left. If the refresh put the view back
    // itself, it would stand at the end already.
    EXPECT_LT(camera.LocalPosition().y, end - 20) << "on its way back";
    Frames(60, 0.05);
    EXPECT_NEAR(camera.LocalPosition().y, end, 0.5);

    // Moving the camera directly stands for a player's scrolling: the list no longer counts as
    // brought to entry 59 by a script.
    list->m_camera_trans->MoveLocal({0, 50});
    list->SetViewSize({400, 200});  // a keyboard
    Frames(2, 0.05);
    EXPECT_FALSE(list->IsPreviewIndex(59, {})) << "moved by the player, the list keeps its beginning";
    list->PreviewIndex(59, true, {}, {});
    list->SetViewSize({400, 150});
    Frames(2, 0.05);
    EXPECT_TRUE(list->IsPreviewIndex(59, {})) << "brought there by a script";

    // Where it glides to is gone.
    list->PreviewIndex(0, true, {}, {});
    list->PreviewIndex(59, false, {}, {});
    Frames(3, 0.05);
    // Entry 59 no longer exists, so the glide has to end at the new last entry, 4.
    refresh(5);
    Frames(60, 0.05);
    EXPECT_TRUE(list->IsPreviewIndex(4, {}));
}

// A chat shows its newest message above the keyboard, which a touch on the messages closes.
TEST_F(ListViewTest, AFingerHoldsAViewOnlyOnceItHasMovedIt) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    engine::UIDraggableCamera& camera = *list->GetDraggableCamera();
    const auto fill = [&](bool again) {
        // Thirty equal entries without a callback, which keep the template's height of 50. They
        // are 1500 high together, more than any view size used here.
        list->AddItems("any", true, List(30, 100), {}, {});
        list->UpdateView(again);
        Frames(1);
    };
    // Positive when the camera has gone beyond the last entry, zero when it rests there.
    const auto past_the_end = [&] { return -camera.GetCameraOffset().y; };
    fill(true);
    for (const bool is_smooth : {true, false}) {
        SCOPED_TRACE(is_smooth);
        // A smooth start may use up the first step of a drag, so both settings are tried.
        camera.smoothDragStart = is_smooth;
        list->SetViewSize({400, 200});
        list->PreviewIndex(29, true, {}, {});
        Frames(1);
        camera.OnPress(true);
        // The finger is down but hasn't moved anything, so the view may still follow the change of
        // size and keep the last entry at its edge.
        list->SetViewSize(kView);
        Frames(1);
        EXPECT_EQ(past_the_end(), 0);
        EXPECT_TRUE(list->IsPreviewIndex(29, {}));
        list->SetViewSize({400, 300});
        list->SetViewSize(kView);
        Frames(1);
        EXPECT_TRUE(list->IsPreviewIndex(29, {})) << "it still counts as brought there";
        // Three steps of 40 make 120, but the first may only start the drag and a pull past the
        // end may be damped, so no more than 40 is asked for.
        for (int i = 0; i < 3; ++i)
            camera.OnDrag({0, 40});
        const float pulled = past_the_end();
        EXPECT_GT(pulled, 40);
        fill(false);
        EXPECT_EQ(past_the_end(), pulled) << "a refresh leaves it to the finger";
        camera.OnPress(false);
        // Four seconds let the view spring back to the end before the next pass begins.
        Frames(200, 0.02);
    }
}

TEST_F(ListViewTest, DragsReportWhetherAnEntryIsInView) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    list->AddItems("wide", true, Numbers(50), Fill, {});
    list->UpdateView(true);
    std::string reports;
    const auto drag = [&](float way) {
        list->m_camera_trans->MoveLocal({0, way});
        Frames(1);
        list->GetDraggableCamera()->OnDrag({0, 0});
        list->GetDraggableCamera()->OnDrag({0, 0});  // the first step may only start a smooth drag
        // Takes the reports and empties them for the next drag. Both calls may report, so just the
        // first sign is kept.
        return std::exchange(reports, {}).substr(0, 1);
    };
    list->SetDragInViewCallback(0, [&](bool is_in_view) { reports += is_in_view ? "+" : "-"; });
    EXPECT_EQ(drag(0), "+");
    EXPECT_EQ(drag(-1000), "-");
    list->SetDragInViewCallback(0, {});
    // Entry 0 is in view again, but the empty callback has ended the reports.
    EXPECT_EQ(drag(1000), "");
}

// All entries come in one after the other, half way through the 0.15 seconds of the first.
TEST_F(ListViewTest, EntriesSlideInAfterANewStart) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    list->AddItems("wide", true, Numbers(50), Fill, {});
    list->UpdateView(true, true);
    // The slide has to run on real time, as scaled time stands still here.
    engine::Time::SetScale(0);  // over a paused game
    Frames(1, 0.075);
    const auto away = [&](int idx) {
        return list->GetItem(idx)->m_trans->LocalPosition().x - list->GetItem(idx)->m_position.x;
    };
    // Entries start 50 to the left, and half of 0.15 seconds has passed, so 25 remain.
    EXPECT_NEAR(away(0), -25, 0.1);
    // Entry 2 has been moving for 0.035 of the 0.075 seconds, so it started 0.04 late, which is
    // 0.02 for each entry before it. Entry 4 would start at 0.08 and hasn't moved yet.
    EXPECT_NEAR(away(2), -50 * (1 - 0.035f / 0.15f), 0.1);
    EXPECT_EQ(away(4), -50);
    Frames(5, 0.075);
    EXPECT_EQ(away(4), 0);
    // The scale is global and would stop the animations of later tests.
    engine::Time::SetScale(1);
}

TEST_F(ListViewTest, TheViewDoesNotFollowWhatFliesIn) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    // Three half rows are far lower than the view, so there is nothing to scroll and the camera
    // has no reason to move while they come in.
    list->AddItems("half", true, Numbers(3), Fill, {});
    list->UpdateView(true, true);
    const Vector3 place = list->m_camera_trans->LocalPosition();
    Frames(20, 0.02);
    EXPECT_EQ(list->m_camera_trans->LocalPosition(), place);
}

// Half way through the 0.3 seconds of a refresh in place.
TEST_F(ListViewTest, RefreshedEntriesComeGoAndMove) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    list->AddItems("wide", true, Numbers(4), Fill, Hash);
    list->UpdateView(true);
    // Held as a Ref, since the row is to end with its animation and the check after that must see
    // it empty.
    const engine::Ref<Transform> removed = list->GetItem(0)->m_trans;
    removed->Owner().Add<engine::BoxCollider>();
    const Vector3 second_place = list->GetItem(1)->m_position, first_place = list->GetItem(0)->m_position;

    // The values go from 100-103 to 101-104. By their hashes, 100 leaves, 101 to 103 move up one
    // place, and 104 is new at index 3.
    list->AddItems("wide", true, Numbers(4, 101), Fill, Hash);
    list->UpdateView(false, true);
    Frames(1, 0.15);
    EXPECT_EQ(list->GetItem(0)->m_trans->LocalPosition(), (second_place + first_place) / 2) << "moved up";
    const VirtualList::Item& added = *list->GetItem(3);
    // The new row comes from above: 25 are left of its way at half time, and its scale is at one
    // half as well.
    EXPECT_EQ(added.m_trans->LocalPosition(), added.m_position + Vector3(0, 25));
    EXPECT_EQ(added.m_trans->LocalScale(), Vector3::One() * 0.5f);
    // Halfway between 0.01 and 1: the fade starts just above zero.
    EXPECT_NEAR(added.m_trans->Owner().Get<engine::UIPanel>()->alpha, 0.505f, 1e-4f);
    ASSERT_TRUE(removed);
    EXPECT_EQ(removed->LocalScale(), Vector3::One() * 0.5f);
    // A row that is leaving must not take touches any more.
    EXPECT_FALSE(removed->Owner().Get<engine::BoxCollider>()->IsEnabled());
    // Brings the total to 0.35 seconds, past the 0.3 of the animation.
    Frames(2, 0.1);
    EXPECT_FALSE(removed);
    EXPECT_EQ(added.m_trans->LocalScale(), Vector3::One());
    EXPECT_EQ(added.m_trans->Owner().Get<engine::UIPanel>()->alpha, 1);
}

// Whatever a row was on its way to when another entry took it.
TEST_F(ListViewTest, RowsAreSeenWhoeverHadThemBefore) {
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    list->m_drag_forward = false;
    list->AddItems("wide", true, Numbers(40), Fill, {});
    list->UpdateView(true, true);
    Frames(1, 0.02);
    list->AddExtraItems("wide", true, Numbers(1, 200), Fill, {});
    // Ten steps up and thirty down, while rows are still coming in, pass rows with unfinished
    // fades on to other entries.
    for (int i = 0; i < 40; ++i) {
        list->m_camera_trans->MoveLocal({0, i < 10 ? 100.0f : -100.0f});
        Frames(1, 0.02);
    }
    list->PreviewIndex(40, true, {}, {});
    Frames(60, 0.02);
    for (int idx = 36; idx <= 40; ++idx) {
        const Transform* row = list->GetItem(idx)->m_trans.Get();
        ASSERT_TRUE(row) << idx;
        // Not each row has a panel. Where there is one, no half-finished fade may be left in its
        // alpha.
        const auto* panel = row->Owner().Get<engine::UIPanel>();
        EXPECT_TRUE(!panel || panel->alpha == 1) << idx;
    }
}

// Sold-out goods can't be bought, neither after they came in nor when the row shows others.
TEST_F(ListViewTest, GreyButtonsOfRowsStayGrey) {
    const Transform* good = ListScene::Cell("good", scene->content, {400, 100});
    good->Owner().Add<engine::BoxCollider>();
    good->Owner().Add<RestoreGrayColor>();
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    const auto fill = [](Transform* row, const Value& data, int) {
        // Greys the even values but never undoes it for the odd ones. The list has to hand over a
        // row whose grey was taken back first.
        if (data.As<int>() % 2 == 0) row->Owner().Get<RestoreGrayColor>()->SetGray();
    };
    const auto can_buy = [&](int idx) {
        return list->GetItem(idx)->m_trans->Owner().Get<engine::BoxCollider>()->IsEnabled();
    };
    list->AddItems("good", true, Numbers(40), fill, {});
    list->UpdateView(true, true);
    EXPECT_FALSE(can_buy(0));
    // This grey comes from outside the fill callback while the row is still moving. The end of the
    // animation must not switch its collider on again.
    list->GetItem(1)->m_trans->Owner().Get<RestoreGrayColor>()->SetGray();
    Frames(60, 0.02);
    EXPECT_FALSE(can_buy(0)) << "after its animation";
    EXPECT_FALSE(can_buy(1)) << "greyed while it came in";
    for (int idx = 0; idx < 40; ++idx) {
        list->PreviewIndex(idx, true, {}, {});
        // Values start at 100, so even indices are sold out. Entry 1 is odd but was greyed by hand
        // above.
        ASSERT_EQ(can_buy(idx), idx > 1 && idx % 2 == 1) << idx;
        // Takes the row that was greyed by hand out of view, so that other entries can have it.
        if (idx == 1) list->PreviewIndex(20, true, {}, {});
    }
    // The entry had 138 and was grey. With 3 the callback does nothing, and an update in place
    // keeps what the row had.
    list->UpdateItem(38, 3, {}, {});
    EXPECT_FALSE(can_buy(38)) << "an update that doesn't touch the button";
    scene->node->Owner().SetActive(false);
    scene->node->Owner().SetActive(true);
    EXPECT_TRUE(can_buy(38)) << "hiding restores it";
    // Values now start at 1, so the parity turns round: index 0 can be bought and index 1 can't.
    list->AddItems("good", true, Numbers(40, 1), fill, {});
    list->UpdateView(true, false);
    EXPECT_TRUE(can_buy(0));
    EXPECT_FALSE(can_buy(1));
}

// A button that is held, or a field that is typed into, while a countdown in its row goes on.
TEST_F(ListViewTest, AnEntryIsUpdatedUnderTheFinger) {
    const Transform* good = ListScene::Cell("good", scene->content, {400, 100});
    good->Owner().Add<engine::UIInput>();
    auto* list = scene->AddCameraView<ZRListView>(Direction::Vertical);
    list->AddItems("good", true, Numbers(3), {}, {});
    list->UpdateView(true);
    auto* field = list->GetItem(1)->m_trans->Owner().Get<engine::UIInput>();
    // A selected field loses its selection when its row is hidden or replaced, so it reveals
    // whether the update kept the row.
    field->SetSelected(true);
    list->UpdateItem(1, 7, [](Transform*, const Value&, int) {}, {});
    EXPECT_TRUE(field->IsSelected());

    // Each digit of an amount refreshes the list. It belongs to the entry that it was typed for.
    const auto show = [&](int first) {
        list->AddItems("good", true, Numbers(3, first), Fill, Hash);
        list->UpdateView(false);
    };
    show(100);
    auto* amount = list->GetItem(1)->m_trans->Owner().Get<engine::UIInput>();
    amount->SetSelected(true);
    // The values are now 99, 100, 101. The field was opened for 101, which moves from index 1 to
    // index 2, and its row has to move along with the selection intact.
    show(99);
    EXPECT_TRUE(amount->IsSelected());
    EXPECT_EQ(list->GetItem(2)->m_trans, &amount->GetTransform());
    EXPECT_EQ(amount->Owner().tag, "101");
    show(200);
    EXPECT_FALSE(amount->IsSelected()) << "its entry is gone";
}

// Runs each test with both lists: the parameter is true for the panel list and false for the one
// with a camera. The tests work through the common list and update; where the two differ, they ask
// GetParam() or look at view_camera.
class AnyListTest : public ListViewTest, public testing::WithParamInterface<bool> {
  protected:
    AnyListTest() {
        if (GetParam()) {
            auto* made = scene->AddPanelList(engine::UIScrollView::Movement::Vertical);
            update = [made](bool again) { made->UpdateView(again, false); };
            list = made;
            scene->node->Owner().Add<engine::UIScrollRelay>()->scrollView = made->m_scroll_view;
        } else {
            auto* made = scene->AddCameraView<ZRListView>(Direction::Vertical);
            update = [made](bool again) { made->UpdateView(again); };
            list = made, view_camera = made->m_camera_trans.Get();
            // Touches land on the node, and the relay passes them on to the view's camera. The
            // panel list has its collider already and needs just the relay.
            scene->node->Owner().Add<engine::BoxCollider>()->size = {400, 500, 0};
            scene->node->Owner().Add<engine::UIDragRelay>()->draggableCamera = made->GetDraggableCamera();
        }
        // The rows lie at the camera's own depth, so the range that it sees has to reach to both
        // sides of zero.
        scene->window_camera->nearClip = -10;
        scene->window_camera->farClip = 10;
        scene->window_camera->Owner().Add<engine::UICamera>();
    }
    // A test that fails early may leave a finger down, which the next one would inherit.
    ~AnyListTest() override { engine::Input::Clear(); }
    // The middle of what is seen, down from the first entry's upper edge.
    float Depth() const {
        // The camera moves down where the content would move up, so both are turned into the place
        // of the view's middle. At the start this is 0, which gives a depth of 250.
        const Vector3 place = view_camera ? view_camera->LocalPosition() - scene->content->LocalPosition()
                                          : -scene->content->LocalPosition();
        return 250 - place.y;
    }
    void Show(int count, bool again) {
        // All values are 100, so n entries are 100 * n high and the view's middle can get down to
        // 100 * n - 250. Many numbers below come from this.
        list->AddItems("any", false, List(static_cast<size_t>(count), 100), Fill, {});
        update(again);
        Frames(1, 0.02);
    }
    // The view, as layout does it.
    void Resize(float height) const {
        if (GetParam()) {
            auto* made = scene->node->Owner().Get<ZRListView2>();
            made->m_box_collider->size = {400, height, 0};
            made->m_scroll_panel->baseClipRegion = {0, 0, 400, height};
        } else {
            scene->node->Owner().Get<ZRListView>()->UpdateViewPort({-200, height / 2, 0},
                                                                   {200, -height / 2, 0});
        }
    }
    // The finger stays on the screen.
    int Drag(float way) {
        // Presses in the middle of the screen and moves in five equal steps. A positive way goes
        // up and leads to later entries. The finger is returned while still down, and the caller
        // has to release it.
        const int finger = engine::Input::Press({200, 250});
        Frames(1, 0.02);
        for (int i = 1; i <= 5; ++i) {
            engine::Input::Move(finger, {200, 250 + way * static_cast<float>(i) / 5});
            Frames(1, 0.02);
        }
        return finger;
    }

    VirtualList* list;
    // Stays null for the panel list, which has no camera of its own.
    Transform* view_camera = nullptr;
    std::function<void(bool)> update;
};
INSTANTIATE_TEST_SUITE_P(Both, AnyListTest, testing::Bool());

TEST_P(AnyListTest, TheViewFollowsAListThatGetsShorter) {
    Show(60, true);
    list->PreviewIndex(59, true, {}, {});
    // 60 * 100 - 250.
    EXPECT_NEAR(Depth(), 5750, 1);
    Show(10, false);
    // With ten entries the end is at 1000 - 250 = 750, and the view has to come back from 5750.
    EXPECT_NEAR(Depth(), 750, 1);
    EXPECT_EQ(list->GetMaxIdxInScreen({}), 9);

    // The view goes to the end of a very high last entry, which then shrinks and leaves it in
    // empty space.
    list->UpdateItem(9, 3000, {}, {});
    list->PreviewIndex(9, true, {}, {});
    Frames(1, 0.02);
    list->UpdateItem(9, 100, {}, {});
    Frames(60, 0.02);
    EXPECT_NEAR(Depth(), 750, 1) << "the last entry was folded";

    list->UpdateItem(9, 400, {}, {});
    list->PreviewIndex(0, true, {}, {});
    // The glide starts for an entry 400 high, whose end is lower than the one that is left when it
    // shrinks to 100.
    list->PreviewIndex(9, false, {}, {});
    Frames(1, 0.02);
    list->UpdateItem(9, 100, {}, {});
    Frames(100, 0.02);
    EXPECT_NEAR(Depth(), 750, 1) << "folded while the view was on its way there";

    Util::SetActive(scene->window, false);
    Show(6, false);
    Util::SetActive(scene->window, true);
    Frames(1, 0.02);
    // Six entries put the middle at 600 - 250 = 350 once the window is shown again.
    EXPECT_NEAR(Depth(), 350, 1) << "it got shorter while it was hidden";

    Show(30, true);
    Resize(900);
    Frames(2, 0.02);
    // The upper edge stays at the first entry, so the middle moves to half of 900. Nine rows now
    // fit, hence an index of at least 8 below.
    EXPECT_NEAR(Depth(), 450, 1) << "the view got longer, and begins with the first entry as before";
    EXPECT_GE(list->GetMaxIdxInScreen({}), 8);
}

// Entries leave at the end of the list while the view, flung by a finger, glides away from there.
TEST_P(AnyListTest, AFlungListThatGetsShorterEndsAtItsEntries) {
    const auto show = [this](int count) {
        list->AddItems("wide", true, Numbers(count), Fill, Hash);
        GetParam() ? scene->node->Owner().Get<ZRListView2>()->UpdateView(false, true)
                   : scene->node->Owner().Get<ZRListView>()->UpdateView(false, true);
    };
    Show(1, true);
    for (int way = 50; way < 150; way += 10) {
        show(12);
        Frames(30, 0.02);
        // Starts from the end of twelve entries, where the finger then pulls the view back towards
        // earlier ones.
        list->PreviewIndex(11, true, {}, {});
        engine::Input::Release(Drag(static_cast<float>(-way)));
        Frames(2, 0.02);
        show(8);
        Frames(200, 0.02);
        // How far the lower edge of the last entry, 7, lies below the top of the content, which is
        // at 250.
        const float end = 250 - list->GetItem(7)->Box().y;
        // The middle must be at least half a view above that edge, with one unit of tolerance.
        EXPECT_LE(Depth(), end - 249) << way;
    }
}

TEST_P(AnyListTest, AListMayBeClearedShownAndFilledInOneFrame) {
    Show(20, true);
    list->PreviewIndex(19, true, {}, {});
    list->ClearAllItems();
    // No frame passes between the clearing and the new filling, so nothing that is put off to the
    // next frame can be relied on here.
    Util::SetActive(scene->window, true);
    Show(6, false);
    EXPECT_NEAR(Depth(), 350, 1);
}

// It comes back unfilled, with all that its script has made of it.
TEST_P(AnyListTest, ARowThatLeavesTheViewForAMomentStaysAsItIs) {
    list->AddItems("wide", true, Numbers(1), Fill, {});  // the only one of its kind: nobody takes its row
    Show(20, true);
    list->GetItem(0)->m_trans->SetLocalScale({0.5f, 0.5f, 1});
    list->PreviewIndex(15, true, {}, {});
    // Its row is free for others but stays tied to the entry until somebody needs it.
    EXPECT_EQ(list->GetItem(0)->m_status, VirtualList::ItemStatus::CanReuse);
    list->PreviewIndex(0, true, {}, {});
    EXPECT_EQ(list->GetItem(0)->m_trans->LocalScale().x, 0.5f);
}

TEST_P(AnyListTest, AGlideArrivesThoughEntriesAreAdded) {
    Show(60, true);
    int arrived = 0;
    list->PreviewIndex(50, false, [&] { ++arrived; }, {});
    // The list grows from 60 to 110 entries during the glide. The target stays entry 50, and its
    // callback must come once, not once for each addition.
    for (int i = 0; i < 10; ++i) {
        list->AddExtraItems("any", false, List(5, 100), Fill, {});
        Frames(1, 0.02);
    }
    Frames(100, 0.02);
    EXPECT_EQ(arrived, 1);
    EXPECT_TRUE(list->IsPreviewIndex(50, {}));
}

// A chat with one line gets so many at once that the view has a long way to go, and finds new ones on it.
TEST_P(AnyListTest, TheViewGoesOnToTheEndOfALongerList) {
    // The list is laid out from its last entry, so the direction is set before it is first filled.
    GetParam() ? scene->node->Owner().Get<ZRListView2>()->m_drag_forward = false
               : scene->node->Owner().Get<ZRListView>()->m_drag_forward = false;
    for (const float height : {500.0f, 1200.0f}) {
        Resize(height);
        list->AddItems("any", false, List(1, 100), Fill, {});
        update(true);
        list->AddExtraItems("any", false, List(39, 100), Fill, {});
        Frames(400, 0.02);
        // The view's middle is at 250 - Depth() in the content, and its lower edge half a height
        // below that. The last entry's box must begin there.
        EXPECT_NEAR(list->GetItem(39)->Box().y, 250 - Depth() - height / 2, 1)
            << "the last line stands at the lower edge";
    }
}

// In a long frame the view comes to where no rows are yet.
TEST_P(AnyListTest, ALongFrameLeavesTheViewAtAnEntry) {
    for (const double seconds : {0.5, 5.0}) {
        SCOPED_TRACE(seconds);
        Show(60, true);
        list->PreviewIndex(45, false, {}, {});
        // The whole glide, or a large part of it, falls into this one frame, far beyond the rows
        // that exist so far.
        Frames(1, seconds);
        Frames(200, 0.02);
        // Entry 45 begins at 4500, and its middle is 50 further down.
        EXPECT_NEAR(Depth(), 4550, 1) << "a glide ends where it was to go";

        Show(60, true);
        engine::Input::Release(Drag(1000));
        Frames(1, seconds);
        Frames(200, 0.02);
        EXPECT_GT(Depth(), 2000) << "a flick carries on";

        // The first ones are higher than the others, so the list is shorter than it seems.
        list->AddItems("any", false, List(15, 100), Fill, {});
        list->AddItems("any", false, List(45, 30), Fill, {});
        update(true);
        engine::Input::Release(Drag(1500));
        Frames(1, seconds);
        Frames(200, 0.02);
        // 15 entries of 100 and 45 of 30 are 2850 high, which puts the middle at 2850 - 250 = 2600
        // at most.
        EXPECT_NEAR(Depth(), 2600, 1) << "the view rests at the last entry";
    }
}

TEST_P(AnyListTest, AnEntryThatGrewOutOfViewCoversNobody) {
    Show(60, true);
    list->PreviewIndex(59, true, {}, {});
    // The entry is out of view when it grows, so its new height has to be taken into account when
    // the view comes back.
    list->UpdateItem(2, 300, {}, {});
    list->PreviewIndex(0, true, {}, {});
    Frames(2, 0.02);
    const ListItem &grown = *list->GetItem(2), &next = *list->GetItem(3);
    EXPECT_EQ(grown.m_size.y, 300);
    // From middle to middle it is half of 300 and half of 100. With the old height it would be
    // 100, and entry 3 would be covered.
    EXPECT_EQ(grown.m_position.y - next.m_position.y, 200);
    EXPECT_EQ(next.m_trans->LocalPosition(), next.m_position);
}

TEST_P(AnyListTest, ANewStartEndsAFlick) {
    Show(60, true);
    engine::Input::Release(Drag(200));
    Frames(1, 0.02);
    const float before = Depth();
    Frames(1, 0.02);
    // Makes sure that the flick is still under way, or the new start would have nothing to end.
    EXPECT_GT(Depth(), before + 10) << "it runs on";
    Show(60, true);
    Frames(20, 0.02);
    EXPECT_NEAR(Depth(), 250, 1);
}

// A window that opens switches on all that is in it.
TEST_P(AnyListTest, TemplatesAndFreeRowsStayHiddenInAReopenedWindow) {
    const auto seen = [this] {
        return std::ranges::count_if(scene->content->Children(),
                                     [](const Transform* row) { return row->Owner().IsActive(); });
    };
    Util::SetActive(scene->window, true);
    EXPECT_EQ(seen(), 0) << "not filled yet";
    Show(20, true);
    // The second filling needs two rows, so the others of the first 20 become free but remain
    // below the content.
    Show(2, true);
    Util::SetActive(scene->window, false);
    Util::SetActive(scene->window, true);
    EXPECT_EQ(seen(), 2);
    Util::SetActive(scene->window, true);
    EXPECT_EQ(seen(), 2) << "it was shown already";
}

// The layout of a window leaves out what is hidden.
TEST_P(AnyListTest, AHiddenTemplateHasTheSizeOfItsParts) {
    Transform* row = ListScene::Cell("letter", scene->content, {400, 0});
    // The row itself has no height. Its parts of 50 and 150 make the 200 that the check expects.
    for (const float height : {50.0f, 150.0f})
        ListScene::Cell("part", row, {400, height});
    auto* box = row->Owner().Get<RenderContainer>();
    // Cell fixes the size of what it makes, so this has to be undone before the row can take its
    // height from its parts.
    box->m_is_child_ignore = false;
    box->m_auto_height = true;
    row->Owner().SetActive(false);
    if (!GetParam()) scene->node->Owner().Get<ZRListView>()->Setup();  // again: the fixture did it before
    list->AddItems("letter", true, Numbers(3), Fill, {});
    update(true);
    EXPECT_EQ(list->GetItem(0)->m_position.y - list->GetItem(1)->m_position.y, 200);
}

// An entry on its way to a place out of view doesn't stop before it gets there.
TEST_P(AnyListTest, EntriesThatMoveOutOfViewLeaveNothingBehind) {
    const auto show = [this](int first) {
        list->AddItems("wide", true, Numbers(30, first), Fill, Hash);
        GetParam() ? scene->node->Owner().Get<ZRListView2>()->UpdateView(false, true)
                   : scene->node->Owner().Get<ZRListView>()->UpdateView(false, true);
    };
    Show(1, true);
    show(100);
    Frames(30, 0.02);
    // The values now start at 90, which sends 100 to 119 ten places down while 90 to 99 come in
    // above them.
    show(90);
    Frames(3, 0.02);
    // Going to the end and back during the animation takes moving rows out of view and brings them
    // in again.
    list->PreviewIndex(29, true, {}, {});
    list->PreviewIndex(3, true, {}, {});
    Frames(60, 0.02);
    for (int idx = 0; idx < 30; ++idx)
        if (const Transform* row = list->GetItem(idx)->m_trans.Get()) {
            EXPECT_EQ(row->LocalPosition(), list->GetItem(idx)->m_position) << idx;
        }
}

// The last entries are small and away from their places while they come in.
TEST_P(AnyListTest, AListThatIsTouchedWhileItsEntriesComeInStaysWhereItIs) {
    Show(30, true);
    list->PreviewIndex(29, true, {}, {});
    const float before = Depth();
    list->AddItems("any", false, List(30, 100), Fill, {});
    // Without a hash and with the animation on, so rows at the end are off their places when the
    // finger comes.
    GetParam() ? scene->node->Owner().Get<ZRListView2>()->UpdateView(false, true)
               : scene->node->Owner().Get<ZRListView>()->UpdateView(false, true);
    Frames(3, 0.02);
    // A touch that moves nothing. The view must not measure the list's end by rows that are still
    // coming in.
    engine::Input::Release(Drag(0));
    Frames(60, 0.02);
    EXPECT_NEAR(Depth(), before, 1);
}

// The finger lies on the third row, entry 102, while the list changes, or changes it as it leaves.
TEST_P(AnyListTest, APressedRowStaysWithItsEntry) {
    // Counts how often the pressed row is switched off, which for the finger on it means a
    // release.
    struct Watcher : engine::Component {
        void SwitchedOff() override { ++hidings; }
        int hidings = 0;
    };
    const Transform* good = scene->content->Find("wide");
    good->Owner().Add<engine::BoxCollider>()->size = {400, 100, 1};
    good->Owner().Add<engine::UIButton>();
    good->Owner().Add<OnUIEventHandle>();
    good->Owner().Add<OnClickHandle>()->trigger = OnClickHandle::Release;
    std::string bought, released;
    const auto fill = [&](Transform* row, const Value& data, int) {
        // The value is copied into the handler, as the reference ends with the callback. The text
        // outside is shared by reference, so a click shows which entry was bought.
        row->Owner().Get<engine::UIButton>()->onClick.Set([&bought, data] { bought += data.Describe(); });
        row->Owner().Get<OnClickHandle>()->ClickPreAction = [&released, data] {
            released += data.Describe();
        };
    };
    if (view_camera) {
        auto* camera = view_camera->Owner().Get<engine::Camera>();
        camera->nearClip = -10;
        camera->farClip = 10;
        // The rows are seen by the view's camera, which therefore needs a UICamera of its own and
        // a depth in front of the window's camera.
        camera->depth = 1;
        view_camera->Owner().Add<engine::UICamera>();
    }
    // The last field is the value that the click must buy, empty if the entry has gone. With
    // hashes, 102 is still bought when the values start at 99 and it has moved to index 3. Without
    // them the index counts, so 202 is bought, and nothing if just two entries are left.
    const struct {
        bool has_hashes, is_replaced;
        int count, first;
        const char* bought;
    } cases[] = {{true, false, 30, 100, "102"},  {true, false, 30, 99, "102"}, {true, false, 30, 200, ""},
                 {false, false, 30, 200, "202"}, {false, false, 2, 100, ""},   {true, true, 1, 102, "102"},
                 {true, true, 1, 202, ""},       {false, true, 1, 202, "202"}};
    for (const auto& one : cases) {
        // Even kinds use rows of one fixed size. From 2 on, the list changes in the handler of the
        // release instead of under the resting finger.
        for (const int kind : {0, 1, 2, 3}) {
            const bool is_static = kind % 2 == 0, on_release = kind >= 2;
            if (on_release && one.is_replaced) continue;  // its row may be filled after the click
            SCOPED_TRACE(testing::Message() << "case " << &one - cases << ", static " << is_static
                                            << ", on release " << on_release);
            const auto hash = one.has_hashes ? VirtualList::HashCallback(Hash) : nullptr;
            list->AddItems("wide", is_static, Numbers(30), fill, hash);
            update(true);
            Frames(1, 0.02);
            auto* watcher = list->GetItem(2)->m_trans->Owner().Add<Watcher>();
            // Rows begin every 110 units, so the third reaches from 220 to 320 below the top, and
            // the screen's middle at 250 is on it.
            const int finger = engine::Input::Press({200, 250});
            Frames(1, 0.02);
            const auto change = [&] {
                watcher->GetTransform().SetParent(scene->window);  // a script drags it
                if (one.is_replaced) {
                    list->ReplaceItems({2}, "wide", is_static, Numbers(1, one.first), fill, hash);
                } else {
                    list->AddItems("wide", is_static, Numbers(one.count, one.first), fill, hash);
                    update(false);
                }
            };
            // The press has already happened, so the next call of this handler is the one for the
            // release.
            auto& heard = watcher->Owner().Get<OnUIEventHandle>()->onPress;
            if (on_release)
                heard = [&](engine::SceneObject*, bool) { change(); };
            else
                change();
            Frames(1, 0.02);
            if (!on_release) {
                // A row that keeps its entry must never be hidden, not even for a moment. One
                // whose entry has gone must be.
                EXPECT_EQ(watcher->hidings == 0, *one.bought != 0) << "to be hidden is to be released";
            }
            EXPECT_TRUE(on_release || !*one.bought || watcher->GetTransform().Parent() == scene->content);
            engine::Input::Release(finger);
            Frames(1, 0.02);
            // The handler refers to variables of this pass, while its row lives on into the next
            // one.
            heard = {};
            // Emptied for the next case. The click and the action before it have to name the same
            // entry.
            EXPECT_EQ(std::exchange(bought, {}), one.bought);
            EXPECT_EQ(std::exchange(released, {}), one.bought);
            // Removes just the counter, as the row itself goes back into use.
            Scene::DestroyNow(watcher);
        }
    }
}

TEST_P(AnyListTest, ARefillEndsWhatCountsInTheRow) {
    scene->content->Find("wide")->Owner().Add<engine::UILabel>();
    const auto label = [&] { return list->GetItem(0)->m_trans->Owner().Get<engine::UILabel>(); };
    const auto fill = [](Transform* row, const Value& data, int) {
        row->Owner().Get<engine::UILabel>()->SetText(data.Describe());
    };
    const auto show = [&](int value) {
        list->AddItems("wide", true, Numbers(1, value), fill, {});
        update(true);
    };
    show(1);
    for (const bool in_place : {true, false}) {
        // A count that was started for the old value, with 900 as its last text. The refill has to
        // end it for good, so Show must not write 450 over the 7.
        engine::RunningText count(label(), "900");
        in_place ? list->UpdateItem(0, 7, {}, {}) : show(7);
        count.Show("450");
        EXPECT_EQ(label()->Text(), "7") << in_place;
    }
    // Without a last text to jump to, it runs on while the entry is the same.
    list->AddItems("wide", true, Numbers(1, 1), fill, Hash);
    update(true);
    // 1 has the hash that the entry already had, so the count may go on. 2 makes it another entry
    // and ends the count.
    for (const int value : {1, 2}) {
        engine::RunningText count(label());
        list->UpdateItem(0, value, {}, Hash);
        count.Show("450");
        EXPECT_EQ(label()->Text(), value == 1 ? "450" : "2");
    }
}

TEST_P(AnyListTest, AListThatIsHiddenWhileItIsPulledComesBackInPlace) {
    Show(60, true);
    const int finger = Drag(-200);
    // The finger has pulled the view more than 150 beyond its beginning, where it would normally
    // spring back after the release.
    EXPECT_LT(Depth(), 100);
    scene->window->Owner().SetActive(false);
    // The finger leaves while the window is hidden, so the list may not hear of it and must settle
    // when it is shown again.
    engine::Input::Release(finger);
    Frames(2, 0.02);
    scene->window->Owner().SetActive(true);
    Frames(1, 0.02);
    EXPECT_NEAR(Depth(), 250, 1);

    // Free rows, which a window that opens shows for a moment, lie past the end.
    list->PreviewIndex(15, true, {}, {});
    Show(10, false);
    const int other = Drag(200);
    // Ten entries end at a depth of 750, so the view is now well past them, where the rows freed
    // by the shorter list lie.
    EXPECT_GT(Depth(), 900);
    Util::SetActive(scene->window, false);
    engine::Input::Release(other);
    Frames(2, 0.02);
    Util::SetActive(scene->window, true);
    Frames(1, 0.02);
    EXPECT_NEAR(Depth(), 750, 1);
}

}  // namespace
}  // namespace game
