/*
 * Checks widgets that fill themselves from data: marquees, choices, lists, grids, chance strips
 * and progress bars. The item widgets share one way of working. AddItems collects a template's
 * name, values and a callback, and UpdateView then makes or reuses copies of the template and uses
 * the collected items up. Hence a second UpdateView without new items shows nothing. Templates and
 * spare copies stay in the same places as the shown items but inactive, so the tests look at
 * active children only. Several tests repeat the filling in a hidden or reopened window, where
 * layouts and active states easily go astray.
 */
#include "core/scene/scene_graph.h"
#include "folders.h"
#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/engine/input.h"
#include "platform/system/log.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/layout/render_container.h"
#include "ui/widgets/my_offset_progress.h"
#include "ui/widgets/my_progress.h"
#include "ui/widgets/zr_grid.h"
#include "ui/widgets/zr_list.h"
#include "ui/widgets/zr_marquee.h"
#include "ui/widgets/zr_percent.h"
#include "ui/widgets/zr_progress_step_bar.h"
#include "ui/widgets/zr_select.h"
#include "ui/widgets/zr_tab_group.h"

namespace game {
namespace {

using engine::List;
using engine::Transform;
using engine::UILabel;
using engine::UISprite;
using engine::Value;
using engine::Vector3;

class FilledWidgetsTest : public ToolkitTest {
  protected:
    FilledWidgetsTest() { DescribeUi(); }

    // Safe to call again for an object that has a container: it just gets another size, as the
    // marquee's callback does with a longer text.
    static RenderContainer* Node(Transform& place, float width, float height) {
        auto* node = place.Owner().GetOrAdd<RenderContainer>();
        node->m_size = {width, height};
        return node;
    }
    template <class T>
    T* MakeSized(const char* name, Transform* parent, int width, int height) {
        T* widget = Make<T>(name, parent);
        widget->SetSize(width, height);
        return widget;
    }
    // Inactive items are left out, since they are templates or copies waiting for their next use.
    static std::vector<float> Places(const std::vector<Transform*>& items) {
        std::vector<float> places;
        for (const Transform* item : items)
            if (item->Owner().IsActive()) places.push_back(item->LocalPosition().x);
        return places;
    }
    // The window, which switches on all that is in it.
    void Reopen() {
        Util::SetActive(root, false);
        Util::SetActive(root, true);
        Frames(1);
    }
};

TEST_F(FilledWidgetsTest, NewsCrossTheirAreaInTurn) {
    auto* marquee = Make<ZRMarquee>("news", root);
    Node(marquee->GetTransform(), 600, 40);
    Transform* content = MakeTransform("content", &marquee->GetTransform());
    marquee->m_objects_panel_trans = content;
    // One entry for each kind of item in the order of the AddItems calls: "line" runs across in 2
    // seconds, "drop" comes down in 3.
    marquee->m_editor_item_param = "h:2,v:3";
    for (const char* name : {"line", "drop"}) {
        Node(*MakeTransform(name, content), 200, 40);
        Node(*MakeTransform("text", content->Find(name)), 100, 40);
        content->Find(std::string(name) + "/text")->Owner().Add<UILabel>();
    }
    std::string filled;
    // The tag tells later which item is running. The text becomes 500 wide in here, so the marquee
    // may measure it only after this callback.
    const auto fill = [&](Transform* item, const Value& data, int index) {
        filled += data.As<std::string>() + std::to_string(index) + " ";
        item->Owner().tag = data.As<std::string>();
        if (data.As<std::string>() == "long") Node(*item->Find("text"), 500, 40);
    };
    const auto running = [&] {
        for (Transform* item : content->Children())
            if (item->Owner().IsActive()) return item;
        // With no item shown this gives the content itself, whose tag matches no run, so the test
        // fails instead of reading through null.
        return content;
    };
    marquee->AddItems("line", {"a", "long"}, fill, true);
    // The last argument false adds to what is there: the numbering goes on, and "b" gets 2.
    marquee->AddItems("drop", {"b"}, fill, false);
    marquee->UpdateView(1, 1);
    EXPECT_EQ(filled, "a0 long1 b2 ");
    const struct {
        const char* tag;
        Vector3 start;
        double seconds;
    } runs[] = {{"a", {400, 0, 0}, 2}, {"long", {550, 0, 0}, 25}, {"b", {0, 40, 0}, 3}};
    for (const auto& run : runs) {
        Transform* item = running();
        EXPECT_EQ(item->Owner().tag, run.tag);
        EXPECT_EQ(item->LocalPosition(), run.start) << run.tag;
        const double start = engine::Time::Now();
        // An item rests for one second besides its run. The last one never gives way, so for "b"
        // the 300 frames run out and the other branch is taken.
        if (FramesUntil([&] { return running() != item; }, 300))
            EXPECT_NEAR(engine::Time::Now() - start, 1 + run.seconds, 0.15) << run.tag;
        else
            EXPECT_EQ(run.tag, std::string("b"));  // it's over, and the last one stays
    }
    EXPECT_EQ(running()->LocalPosition(), Vector3());
    Reopen();
    // Switching on the whole window also switches on templates and finished items, which the
    // marquee has to hide again.
    EXPECT_EQ(Places(content->Children()).size(), 1U);

    marquee->UpdateView(0, -1);  // nothing to show
    Frames(2);
    engine::LogCapture log;
    marquee->SetActiveIndex(-1);
    EXPECT_TRUE(log.Contains("select index error"));
}

TEST_F(FilledWidgetsTest, ChoicesStandAtThePlacesForTheirNumber) {
    auto* select = Make<ZRSelect>("choice", root);
    Transform* content = MakeTransform("content", &select->GetTransform());
    Node(*content, 100, 100);
    select->m_objects_panel_trans = content;
    Node(*MakeTransform("card", content), 50, 50);
    // The unreadable entry is skipped and doesn't use up a place, so the second choice stands at
    // -10. The next line gives nine choices only a single place, which has to be accepted, too.
    select->SetOffsetListData(2, "10:0:0,bad,-10:0:0");
    select->SetOffsetListData(9, "1:1:1");
    select->AddItems("card", List(2), {});
    select->UpdateView();
    EXPECT_EQ(Places(content->Children()), (std::vector<float>{10, -10}));
    // A value callback may show other items.
    select->AddItems("card", List(3), [&](Transform*, const Value&, int) {
        select->AddItems("card", List(1), {});
        select->UpdateView();
    });
    select->UpdateView();
    EXPECT_EQ(Places(content->Children()), (std::vector<float>{0}));
    // Nothing was added since, so nothing is shown.
    select->UpdateView();
    EXPECT_EQ(Places(content->Children()), (std::vector<float>{}));
    select->SetEditorItems("");
    EXPECT_EQ(select->m_editor_item_str_list.substr(0, 7), "1:1,2:1");
}

TEST_F(FilledWidgetsTest, AListIsAsWideAsItsItemsAlsoWhenItIsFilledWhileHidden) {
    auto* list = Make<ZRList>("list", root);
    RenderContainer* own = Node(list->GetTransform(), 600, 40);
    Transform* content = MakeTransform("content", &list->GetTransform());
    auto* row = Node(*content, 600, 40);
    row->m_auto_height = true;
    list->m_objects_panel_trans = content;
    list->m_auto_width = true;
    Node(MakeSized<UISprite>("flag", content, 50, 40)->GetTransform(), 50, 40);
    // No frame passes between filling and checking, so the width must be worked out within
    // UpdateView: two flags of 50 make 100, three make 150, though the second time the whole
    // window is inactive.
    for (const bool is_shown : {true, false}) {
        root->Owner().SetActive(is_shown);
        list->AddItems("flag", List(is_shown ? 2 : 3), {});
        list->UpdateView();
        EXPECT_EQ(own->m_size, engine::Vector2({is_shown ? 100.0f : 150.0f, 40}));
    }
}

TEST_F(FilledWidgetsTest, AListOnlyAsksForRoomAndFillsTheSamePlaceAgain) {
    auto* list = Make<ZRList>("list", root);
    RenderContainer* own = Node(list->GetTransform(), 100, 0);
    Transform* content = MakeTransform("content", &list->GetTransform());
    Node(*content, 100, 300);
    list->m_objects_panel_trans = content;
    Node(*MakeTransform("row", content), 100, 50);
    Transform* first = nullptr;
    // Fills the list twice with the same number of rows and gives the height it then asks for. The
    // mark for a new layout is cleared before the first filling only.
    const auto fill = [&](size_t count) {
        own->SetDirty(false);
        for (int times = 0; times < 2; ++times) {
            list->AddItems("row", List(count), [&](Transform* row, const Value&, int number) {
                first = number == 0 ? row : first;
            });
            list->UpdateView();
        }
        return own->m_size.y;
    };
    // The height is the content's 300 and not the 100 of two rows, because the content doesn't fit
    // itself to them. An empty list asks for no room at all.
    EXPECT_EQ(fill(2), 300);
    EXPECT_TRUE(own->IsDirty()) << "also when it was filled once more since";
    const Vector3 place = first->LocalPosition();
    EXPECT_EQ(fill(0), 0);
    EXPECT_EQ(fill(1), 300);
    // The first row's place must not depend on how many rows follow or on the list having been
    // empty in between.
    EXPECT_EQ(first->LocalPosition(), place);
}

TEST_F(FilledWidgetsTest, AListShowsOnlyItsItemsWheneverItIsShown) {
    auto* list = Make<ZRList>("list", root);
    Transform* content = MakeTransform("content", &list->GetTransform());
    Node(*content, 600, 40);
    list->m_objects_panel_trans = content;
    MakeTransform("flag", content);
    // Fills the list, then switches on everything under the root, as opening a window does, and
    // counts what is left visible. With a count of 0 UpdateView is left out, so the list has never
    // been filled when it is first shown.
    const auto seen = [&](int count) {
        list->AddItems("late", List(static_cast<size_t>(count)), {});
        if (count > 0) list->UpdateView();
        Util::SetActive(root, true);
        return Places(content->Children()).size();
    };
    EXPECT_EQ(seen(0), 0U) << "not filled yet";
    MakeTransform("late", content);  // a template that a script adds to the open window
    EXPECT_EQ(seen(3), 3U);
    // The copy never saw AddItems or UpdateView, yet it must tell its three items from the
    // templates when it wakes up.
    const Transform& copy = engine::Scene::Instantiate(list->Owner(), root)->GetTransform();
    EXPECT_EQ(Places(copy.Find("content")->Children()).size(), 3U) << "to be dragged, say";
    EXPECT_EQ(seen(1), 1U);
}

// Small lists have no hashes: the item at the pressed place is chosen, unless it was gone meanwhile.
TEST_F(FilledWidgetsTest, AClickMeansTheItemThatWasPressed) {
    auto* camera = Make<engine::Camera>("camera", root);
    camera->orthographic = true;
    camera->orthographicSize = 1;
    camera->nearClip = -10;
    camera->Owner().Add<engine::UICamera>();
    // Without a collider the camera's touches would pass through the sprite, and without a button
    // there would be no click to count.
    const auto make_button = [&](Transform* parent) {
        auto* button = MakeSized<UISprite>("good", parent, 100, 100);
        button->Owner().Add<engine::BoxCollider>()->size = {100, 100, 1};
        button->Owner().Add<engine::UIButton>();
    };
    std::string chosen;
    const auto fill = [&](Transform* item, const Value& data, int) {
        // Set replaces the handler of an earlier filling. A reused button would otherwise report
        // "oil" along with "rope".
        item->Owner().Get<engine::UIButton>()->onClick.Set(
            [&chosen, data] { chosen += data.As<std::string>(); });
    };
    // Presses "oil", fills the list again under the finger, then releases. Same goods give "oil"
    // and other goods at the same place give "rope". In the third round the list is emptied in
    // between, so the release must choose nothing even though a new button stands there.
    const auto play = [&](const std::function<void(const List&)>& show) {
        const auto goods = [](const char* name) { return List{Value(name)}; };
        for (const char* next : {"oil", "rope", ""}) {
            show(goods("oil"));
            Frames(1, 0.02);
            const int finger = engine::Input::Press({375, 667});
            Frames(1, 0.02);
            // A weak reference, since refilling the list may destroy the pressed button.
            const engine::Ref<Transform> pressed(&engine::UICamera::lastHit.object->GetTransform());
            pressed->SetParent(root);  // lifted out of its list to be dragged
            if (!*next) show({});
            show(goods(*next ? next : "rope"));
            Frames(1, 0.02);
            // Where the item lives on, the list must have taken it back from the root, or it would
            // lie there beside its successor.
            EXPECT_TRUE(!*next || pressed->Parent() != root) << next;
            engine::Input::Release(finger);
            Frames(1, 0.02);
            EXPECT_EQ(std::exchange(chosen, {}), next);
        }
        // The list is left empty, so that its button doesn't catch the presses meant for the next
        // widget.
        show({});
        Frames(1);
    };

    auto* select = Make<ZRSelect>("choice", root);
    select->m_objects_panel_trans = MakeTransform("content", &select->GetTransform());
    make_button(select->m_objects_panel_trans.Get());
    play([&](const List& data) {
        select->AddItems("good", data, fill);
        select->UpdateView();
    });

    auto* grid = Make<ZRGrid>("grid", root);
    grid->m_objects_panel_trans = MakeTransform("content", &grid->GetTransform());
    Transform* pool = MakeTransform("pool", &grid->GetTransform());
    // The inner calls run first, so each parent exists before its child. There are no backgrounds
    // and no cell lines in this pool, and the grid has to do without them.
    MakeTransform("cell_item_content", MakeTransform("cell_content", MakeTransform("grid_list_item", pool)));
    for (const char* name : {"row_line_item", "cell_item"})
        MakeTransform(name, pool);
    make_button(pool);
    grid->m_grid_pool_root = pool;
    play([&](const List& data) {
        grid->AddItems("good", data, fill, {});
        grid->UpdateView(1, -1);
    });
}

TEST_F(FilledWidgetsTest, CellsMakeATable) {
    auto* grid = Make<ZRGrid>("grid", root);
    Transform* content = MakeTransform("content", &grid->GetTransform());
    Transform* pool = MakeTransform("pool", &grid->GetTransform());
    Transform* row = MakeTransform("grid_list_item", pool);
    auto* status = Make<ZRTabGroup>("row_bg_status", row);
    for (const char* name : {"dark_bg", "highlight_bg", "normal_bg", "header_bg"})
        status->m_trans_list.emplace_back(&Make<UISprite>(name, &status->GetTransform())->GetTransform());
    Transform* cells = MakeTransform("cell_content", row);
    MakeTransform("cell_line_content", cells);
    MakeTransform("cell_item_content", cells);
    for (const char* name : {"row_line_item", "cell_item"})
        MakeTransform(name, pool);
    MakeSized<UISprite>("cell_line", pool, 2, 10);
    MakeSized<UISprite>("text", pool, 40, 45);
    grid->m_objects_panel_trans = content;
    grid->m_grid_pool_root = pool;
    grid->m_row_width = 400;
    // The first column gets a quarter of 400, which is 100, and the other two share the rest, 150
    // each.
    grid->m_col_style = "1:4";
    grid->m_cell_tb_padding = 5;
    grid->m_row_min_height = 50;
    std::string widths;
    // Called for each item with its column's width, so seven items over three columns give two and
    // a third rounds of 100 150 150.
    const auto adapt = [&](Transform*, int width) { widths += std::to_string(width) + " "; };
    // The second one is made of the first one's parts, in a hidden window.
    for (int round = 0; round < 2; ++round) {
        widths.clear();
        root->Owner().SetActive(round == 0);
        grid->AddItems("text", List(7), {}, adapt);
        grid->UpdateView(3, 2);
        root->Owner().SetActive(true);
        EXPECT_EQ(widths, "100 150 150 100 150 150 100 ");
        EXPECT_EQ(content->ChildCount(), 6);  // three rows, a line below each
        Transform* last = content->Find("grid_list_item[2]");
        ASSERT_TRUE(last);
        // The last row has only the seventh item but is filled up to three cells. The columns span
        // -200 to -100, -100 to 50 and 50 to 200, which gives these centres, and the lines stand
        // on the two inner borders.
        EXPECT_EQ(Places(last->Find("cell_content/cell_item_content")->Children()),
                  (std::vector<float>{-150, -25, 125}));
        EXPECT_EQ(Places(last->Find("cell_content/cell_line_content")->Children()),
                  (std::vector<float>{-100, 50}));
        // The second argument of UpdateView, 2, picks the row to highlight, counted from 0 with
        // the header row included.
        const char* backgrounds[] = {"header_bg", "normal_bg", "highlight_bg"};
        for (int i = 0; i < 3; ++i) {
            const Transform* shown = content->Find("grid_list_item[" + std::to_string(i) + "]/row_bg_status");
            EXPECT_EQ(shown->Owner().Get<ZRTabGroup>()->ActiveTabName(), backgrounds[i]);
        }
        // The text of 45 with a padding of 5 above and below makes 55, more than the least height
        // of 50, and the background is 2 higher than that.
        EXPECT_EQ(last->Find("row_bg_status/highlight_bg")->Owner().Get<UISprite>()->Height(), 57);
    }
    const auto rename = [](Transform* cell, const Value&, int index) {
        cell->Owner().name = "cell" + std::to_string(index);
    };
    int cells_made = 0;
    for (int round = 0; round < 5; ++round) {
        grid->AddItems("text", List(7), rename, adapt);
        grid->UpdateView(3, -1);
        // The second call has no items and so sends all rows, lines and cells back to the pool.
        grid->UpdateView(3, -1);
        EXPECT_EQ(content->ChildCount(), 0);
        // Counted after the first round, when the pool holds everything that was made. Later
        // rounds must add nothing, so returned cells have to be recognised by something other than
        // their names, which the callback changes.
        cells_made = round == 0 ? pool->ChildCount() : cells_made;
    }
    EXPECT_EQ(pool->ChildCount(), cells_made) << "renamed cells are used again";
}

TEST_F(FilledWidgetsTest, ChancesAndStepsTakeTheirShare) {
    auto* strip = Make<ZRPercent>("strip", root);
    Node(strip->GetTransform(), 500, 50);
    Transform* buttons = MakeTransform("grid_root", &strip->GetTransform());
    for (int i = 0; i < 3; ++i) {
        auto* button = Make<UISprite>("[" + std::to_string(i) + "]equip_quality_btn", buttons);
        Make<UILabel>("desc", &button->GetTransform());
    }
    const auto widths = [&] {
        std::vector<int> all;
        for (Transform* button : buttons->Children())
            all.push_back(button->Owner().Get<UISprite>()->Width());
        return all;
    };
    // Chances may come as whole numbers, texts or fractions.
    strip->SetData(3, {50, "30", 12.5}, 1);
    strip->UpdateView();
    // The widths aren't in strict proportion: 12.5 percent of 500 would be about 62, but the
    // smallest part still gets 125.
    EXPECT_EQ(widths(), (std::vector<int>{200, 160, 125}));
    // The parts adjoin from the left edge at -250. The first is centred at -250 + 100 = -150, the
    // second at -50 + 80 = 30, and the third at 110 + 62.5, cut to 172.
    EXPECT_EQ(Places(buttons->Children()), (std::vector<float>{-150, 30, 172}));
    EXPECT_EQ(buttons->GetChild(2)->Find("desc")->Owner().Get<UILabel>()->Text(), "12.5%");
    strip->SetData(3, {0, 0, 0}, 0);
    strip->UpdateView();
    // A sum of zero must not become a divisor; the strip is split evenly, 500 / 3 cut to 166.
    EXPECT_EQ(widths(), (std::vector<int>{166, 166, 166}));

    auto* slider = Make<engine::UIProgressBar>("steps", root);
    slider->foregroundWidget = MakeSized<UISprite>("bar", &slider->GetTransform(), 300, 20);
    Transform* step = MakeTransform("step_item", MakeTransform("step_root", &slider->GetTransform()));
    Make<UILabel>("label_desc", step);
    MakeTransform("split_sp", step);
    auto* steps = slider->Owner().Add<ZRProgressStepBar>();
    steps->UpdateView(300, std::vector<int64_t>{100, 200, 4000});
    // Every step gets an equal third of the 300, whatever its value, with its mark at the third's
    // right end.
    EXPECT_EQ(Places(step->Parent()->Children()), (std::vector<float>{-50, 50, 150}));
    const struct {
        int64_t value;
        float part;
    } cases[] = {{50, 1 / 6.0f}, {150, 0.5f}, {2100, 5 / 6.0f}, {4000, 1}, {-5, 0}};
    // Within a step the value counts in proportion: 2100 is halfway from 200 to 4000, so two and a
    // half of three parts, 5/6. Values below zero stay at 0. Without a list the steps of the
    // earlier call are kept.
    for (const auto& item : cases) {
        steps->UpdateView(item.value, std::nullopt);
        EXPECT_FLOAT_EQ(slider->Value(), item.part) << item.value;
    }
    // Floats near ten billion are 1024 apart, so the difference to the step's start must be taken
    // in integers first. Here 50 of 100 in the second of two steps gives 0.5 + 0.25.
    steps->UpdateView(10'000'000'050, std::vector<int64_t>{10'000'000'000, 10'000'000'100});
    EXPECT_FLOAT_EQ(slider->Value(), 0.75f) << "a float can't tell these apart";
    Reopen();
    // The third mark is left over from the longer list and must not come back with the window.
    EXPECT_EQ(Places(step->Parent()->Children()).size(), 2U) << "in a reopened window";
}

TEST_F(FilledWidgetsTest, MarksStandAtTheirValues) {
    engine::Device::Change(
        [](engine::DeviceFacts& facts) { facts.builtin_folder = SOURCE_FOLDER "/content/builtin"; });
    auto* slider = Make<engine::UIProgressBar>("bar", root);
    auto* foreground = MakeSized<engine::UITexture>("foreground", root, 300, 20);
    foreground->border.x = 30;
    slider->foregroundWidget = foreground;
    slider->backgroundWidget = MakeSized<UISprite>("background", root, 300, 20);
    slider->thumb = MakeTransform("thumb", root);
    slider->Owner().Add<MyProgress>()->InitProgress({100, 200, 4000}, 150);
    // One mark for zero and one for each value, at equal distances along the 300 of the bar.
    EXPECT_EQ(Places(slider->GetTransform().Children()), (std::vector<float>{0, 100, 200, 300}));
    EXPECT_EQ(slider->GetTransform().GetChild(3)->Find("label")->Owner().Get<UILabel>()->Text(), "4000");
    // 150 is halfway through the second of three parts, so 1.5 / 3, and the thumb goes to the same
    // share of 300.
    EXPECT_FLOAT_EQ(slider->Value(), 0.5f);
    EXPECT_FLOAT_EQ(root->Find("thumb")->LocalPosition().x, 150);

    engine::LogCapture log;
    auto* marked = slider->Owner().Add<MyOffsetProgress>();
    // Before InitProgress there are no values to measure against, so the call is logged and must
    // not crash.
    marked->SetSliderValue(1);
    EXPECT_TRUE(log.Contains("You must InitProgress before using!"));
    marked->offset = 0.1f;
    marked->InitProgress({1000, 2000}, 1);
    // The offset would push so small a value below zero, so a sliver of 0.01 is shown. Only 0
    // itself gives an empty bar.
    EXPECT_FLOAT_EQ(slider->Value(), 0.01f);
    EXPECT_FLOAT_EQ(slider->GetTransform().GetChild(1)->LocalPosition().x, 120);
    // In the first part the offset is taken off: 500 is a quarter of the bar, less 0.1 makes 0.15.
    // In the second part it no longer counts, so 1500 is a plain 0.75.
    for (const auto& [value, part] : {std::pair(0, 0.0f), {500, 0.15f}, {1500, 0.75f}, {2000, 1.0f}}) {
        marked->SetSliderValue(value);
        EXPECT_FLOAT_EQ(slider->Value(), part) << value;
    }
}

}  // namespace
}  // namespace game
