/*
 * Runs the developer tools in a scene driven by a test clock and checks what they draw, build or
 * write to disk. The base fixture fixes the screen at 1000 by 1000 and supplies an object to hang
 * tools on; a second fixture adds a camera and an editor of points and edges. Tests add
 * components, let frames pass, then send taps, keys or direct callbacks, and read the outcome from
 * drawn texts, the scene or saved JSON. Components do much of their work during frames, so a step
 * often needs one before its check.
 */
#include "client_test.h"
#include "core/json/json.h"
#include "devtools/animation_preview.h"
#include "devtools/describe_devtools.h"
#include "devtools/main_city_person_path_edit_tool.h"
#include "devtools/overlays.h"
#include "devtools/show_lua_c_func_call.h"
#include "devtools/test_ui_window.h"
#include "platform/engine/keyboard.h"
#include "platform/engine/screen.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_panel.h"
#include "resources/asset_update_manager.h"
#include "ui/describe_ui.h"
#include "ui/widgets/zr_list.h"
#include "ui/widgets/zr_tab_group.h"

namespace game {
namespace {

using engine::Gui;
using engine::Keyboard;
using engine::SceneObject;
using engine::Vector3;

class ToolsTest : public ClientTest {
  protected:
    ToolsTest() {
        engine::DescribeToolkit();
        DescribeUi();
        DescribeDevtools();
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.application_folder = folder / "app";
            facts.screen_height = 1000;
        });
        engine::Screen::SetResolution(1000, 1000, true);
        // The flag is shared by the whole program and one test turns it on, so it has to be put
        // back before each test.
        Const::IS_RELEASE = false;
        game = SceneObject::Create("Game");
    }
    // Here y counts from the top edge, while the press is given from the bottom: Tap(50, 75)
    // presses at y 925. The short frames afterwards let the tools react.
    void Tap(float x, float y) {
        engine::Input::Release(engine::Input::Press({x, 1000 - y}));
        Frames(3, 0.02);
    }
    SceneObject* game;
};

TEST_F(ToolsTest, OverlaysShowTheirFiguresInDevelopmentBuildsOnly) {
    game->Add<ShowFPS>();
    game->Add<ShowLuaMemory>();
    game->Add<ShowNetwork>();
    game->Add<DebugInfo>();
    SceneObject::Create("on")->Add<engine::UIPanel>();
    // With the enabled panel above this makes five panels. The name "on" belongs to an enabled and
    // a disabled one and must not be listed; "off" occurs twice.
    for (const char* name : {"off", "on", "off", "hidden"}) {
        auto* panel = SceneObject::Create(name)->Add<engine::UIPanel>();
        panel->SetEnabled(false);
    }
    Frames(1, 0.1);
    for (const char* text : {"FPS:0.00", "LuaMem:0", "网络：WIFI", "TCP：已断开", "off", "hidden"})
        EXPECT_TRUE(Gui::Shows(text)) << text;
    EXPECT_FALSE(Gui::Shows("on"));
    // The last text stands at 150 + 4 * 45 = 330, the fifth row, so panels left out still take up
    // their 45 units.
    EXPECT_EQ(Gui::Drawn().back().place.y, 150 + 4 * 45) << "what is passed over keeps its row";
    // One frame was too early for a figure and gave 0.00; with frames of 0.1 s the rate settles at
    // 1 / 0.1 = 10.
    Frames(6, 0.1);
    EXPECT_TRUE(Gui::Shows("FPS:10.00")) << Gui::Drawn()[0].text;

    Const::IS_RELEASE = true;
    const engine::Ref<SceneObject> other(SceneObject::Create("other"));
    other->Add<ShowFPS>();
    EXPECT_FALSE(other->Get<ShowFPS>());
    other->Add<DebugInfo>();
    EXPECT_FALSE(other->Get<DebugInfo>());
    // Gives the preview a child it could label, so that finding no TextMesh below proves
    // something.
    SceneObject::Create("unit", &other->GetTransform());
    other->Add<AnimationPreview>();
    other->Add<TestUIWindow>();
    Frames(1);
    EXPECT_TRUE(other->GetAllBelow<engine::TextMesh>().empty());
    EXPECT_FALSE(other->Get<AnimationPreview>() || other->Get<TestUIWindow>());
}

TEST_F(ToolsTest, CallsAreCountedAndSavedAtThePressOfAButton) {
    using Counter = ShowLuaCFuncCall;
    // Pairs Init with UnInit through the destructor, so the cleanup also happens when an ASSERT
    // leaves the test early.
    struct ContentFolder {
        ContentFolder() { AssetUpdateManager::Init(); }
        ~ContentFolder() { AssetUpdateManager::UnInit(); }
    } content_folder;
    // Checked before anything is saved, so that no file lands outside the test's folder. The empty
    // part adds a trailing separator, which keeps a sibling folder with a longer name from
    // matching.
    ASSERT_TRUE(AssetUpdateManager::GetAssetPath().starts_with(folder / ""));
    // No counter exists yet, so this call must not turn up in the totals.
    Counter::AddNewLuaCallFunc("before");
    game->Add<Counter>()->scene_name = "city";
    Frames(1);
    const int first = engine::Time::FrameCount();
    // Calls made between two frames are booked under the number of the frame that follows: these
    // four under first + 1, the later "c" under first + 2.
    for (const char* name : {"a", "b", "b", "c"})
        Counter::AddNewLuaCallFunc(name);
    Frames(1);
    Counter::AddNewLuaCallFunc("c");
    Frames(1);
    Tap(50, 75);
    const auto saved = [](const std::string& name) {
        return JSONObject(engine::ReadWholeFile(AssetUpdateManager::GetAssetPath() + name + ".json"), false);
    };
    const JSONObject document = saved("city");
    // Higher counts come first: b and c have 2 each, c from two different frames, then a with 1.
    EXPECT_EQ(document["total"].print(), R"({"b":2,"c":2,"a":1})");
    EXPECT_EQ(document["frame_call"].print(), "{\"" + std::to_string(first + 1) +
                                                  R"(":{"b":2,"a":1,"c":1},")" + std::to_string(first + 2) +
                                                  R"(":{"c":1}})");
    EXPECT_EQ(document["general"].list_count(), 3);

    // A name typed into the field; one that leaves the folder saves nothing.
    Tap(50, 125);
    // Two backspaces turn "city" into "ci", and the 2 makes it "ci2", the file name read below.
    engine::Input::Type("\b\b2");
    Frames(1);
    Tap(50, 75);
    // The first save emptied the counters, and frames without calls leave no entry, so the second
    // file holds nothing.
    EXPECT_EQ(saved("ci2").print(), R"({"total":{},"general":{},"frame_call":{},"general_func_call":0})");
    game->Get<Counter>()->scene_name = "../x";
    Tap(50, 75);
    EXPECT_FALSE(std::filesystem::exists(AssetUpdateManager::GetAssetPath() + "../x.json"));
}

// Must match the tool's own output byte for byte, tabs and number formats such as -1E-05 included,
// because the test compares whole texts. Edges name vertices counted from 1.
constexpr const char* kWays = R"({
	"max_people": 15,
	"max_speed": 2.5,
	"min_speed": 1,
	"vertex": [
		[1, 2.5, -3],
		[0.1, 0, 4],
		[1234.568, 0, -1E-05]
	],
	"edge": [
		[1, 2],
		[3, 1]
	]
})";

// Puts camera, touch source and editor on one object. A point is a copy of a template whose child
// "body" stands in for it in clicks and drags.
class PathToolTest : public ToolsTest {
  protected:
    PathToolTest() {
        SceneObject* eye = SceneObject::Create("eye");
        eye->Add<engine::Camera>();
        touches = eye->Add<SceneCamera>();
        tool = eye->Add<MainCityPersonPathEditTool>();
        root = &SceneObject::Create("points")->GetTransform();
        tool->point_list_root = root;
        SceneObject* point = engine::Scene::CreateTemplate("template");
        engine::Scene::CreateTemplate("body", &point->GetTransform());
        tool->point_template = point;
    }
    // Counts from 0, while edges count from 1: Body(0) belongs to point 1.
    SceneObject* Body(int point) { return &root->GetChild(point)->GetChild(0)->Owner(); }
    std::string Edges() {
        const JSONObject document(tool->Text(), false);
        return document["edge"].print();
    }
    // The click callback carries only the object hit, so the place has to be stored before it is
    // called.
    void ClickGround(Vector3 place) {
        touches->lastWorldPosition = place;
        touches->onClick(SceneObject::Create("ground"));
    }
    SceneCamera* touches;
    MainCityPersonPathEditTool* tool;
    engine::Transform* root;
};

TEST_F(PathToolTest, AFileComesBackAsItWas) {
    // The file must be in place before the first frame, in which the tool loads it.
    std::filesystem::create_directories(std::filesystem::path(tool->FilePath()).parent_path());
    engine::ReplaceWholeFile(tool->FilePath(), kWays);
    Frames(1);
    EXPECT_EQ(root->ChildCount(), 3);
    EXPECT_EQ(Body(0)->layer, 8);
    Tap(50, 30);
    EXPECT_EQ(engine::ReadWholeFile(tool->FilePath()), kWays);

    const engine::LogCapture log;
    // Malformed vertices still count as points, so there are three. Of the edges only [1,3]
    // survives: 0 and 4 are outside 1 to 3, [2] is too short, 5 is no list and 1e99 fits no index.
    tool->Load(R"({"vertex":[[1],"x",["7",2,3]],"edge":[[1,3],[0,1],[1,4],[2],5,[1e99,1]]})");
    EXPECT_EQ(Edges(), "[[1,3]]");
    tool->Load("");
    EXPECT_TRUE(log.Contains("config.json没有vertex字段"));
    // A text without vertices is reported and leaves the three points of the previous load
    // standing.
    EXPECT_EQ(root->ChildCount(), 3);
}

TEST_F(PathToolTest, PointsAreAddedJoinedMovedAndDeleted) {
    Frames(1);
    ClickGround({1, 0, 0});
    EXPECT_EQ(Edges(), "[]");
    ClickGround({2, 0, 0});
    ClickGround({3, 0, 0});
    // A new point is joined to the selected one and then becomes the selection itself, which
    // doubles its scale. The first had nothing to join.
    EXPECT_EQ(Edges(), "[[2,1],[3,2]]");
    EXPECT_EQ(root->GetChild(2)->LocalScale().x, 2);
    EXPECT_EQ(root->GetChild(1)->LocalScale().x, 1);

    touches->onClick(Body(0));  // selects it
    // The key must be down during a frame for the tool to enter joining mode. The click then adds
    // the clicked point first and the selected one second, giving [3,1].
    Keyboard::Press("left ctrl");
    Frames(1);
    EXPECT_TRUE(Gui::Shows("连接点模式"));
    touches->onClick(Body(2));
    EXPECT_EQ(Edges(), "[[2,1],[3,2],[3,1]]");
    Keyboard::Release("left ctrl");
    Frames(1);

    touches->onClick(Body(0));
    touches->onDoubleClick(Body(0));
    // Deleting point 1 takes [2,1] and [3,1] with it; points 2 and 3 move up to 1 and 2, so [3,2]
    // turns into [2,1].
    EXPECT_EQ(Edges(), "[[2,1]]") << "the others have new numbers";
    ClickGround({4, 0, 0});
    EXPECT_EQ(Edges(), "[[2,1]]") << "what was selected is gone";

    touches->lastWorldPosition = {9, 0, 9};
    // A dragged point goes to the stored world position, whatever the drag distance says.
    touches->onDrag(Body(0), {5, 5});
    EXPECT_EQ(root->GetChild(0)->Position().x, 9);
    // Dragging anything else moves the camera's object instead: 15 sideways becomes a step of
    // length 1, split evenly between x and -z.
    touches->onDrag(SceneObject::Create("ground"), {15, 0});
    EXPECT_NEAR(tool->GetTransform().LocalPosition().x, 0.7071f, 1e-4f);
    EXPECT_NEAR(tool->GetTransform().LocalPosition().z, -0.7071f, 1e-4f);
    touches->onScroll(nullptr, -100);
    // A large scroll stops at the lower limit of 1.
    EXPECT_EQ(tool->Owner().Get<engine::Camera>()->fieldOfView, 1);
}

TEST_F(PathToolTest, OnlyPointsInViewAreMarked) {
    Frames(1);
    // One point ahead of the camera, one behind it and one far off to the side at the same depth
    // as the first.
    for (const Vector3 place : {Vector3{0, 0, 5}, Vector3{0, 0, -5}, Vector3{500, 0, 5}})
        ClickGround(place);
    Frames(1);
    EXPECT_TRUE(Gui::Shows("point 1"));
    EXPECT_FALSE(Gui::Shows("point 2"));
    // Point 3 was added last and is therefore selected, so its mark is looked for with the tick.
    EXPECT_FALSE(Gui::Shows("✓ point 3"));
}

TEST_F(ToolsTest, AWindowIsShownWithContent) {
    SceneObject* stage = engine::Scene::CreateTemplate("stage");
    SceneObject* window = engine::Scene::CreateTemplate("shop_uiwindow", &stage->GetTransform());
    SceneObject* list = engine::Scene::CreateTemplate("list", &window->GetTransform());
    SceneObject* panel = engine::Scene::CreateTemplate("panel", &list->GetTransform());
    SceneObject* item = engine::Scene::CreateTemplate("item", &panel->GetTransform());
    auto* tabs = item->Add<ZRTabGroup>();
    for (const char* name : {"on", "off"})
        tabs->m_trans_list.emplace_back(
            &engine::Scene::CreateTemplate(name, &item->GetTransform())->GetTransform());
    auto* shown = list->Add<ZRList>();
    shown->m_objects_panel_trans = &panel->GetTransform();
    // Produces three items, whose tabs alternate: on, off, on.
    shown->m_editor_item_str_list = "1:3";
    stage->Add<TestUIWindow>();
    SceneObject* made = engine::Scene::Instantiate(*stage);
    Frames(3);
    std::string states;
    for (const ZRTabGroup* group : made->GetAllBelow<ZRTabGroup>())
        states += group->ActiveTabName() + " ";
    EXPECT_EQ(states, "on off on ");
}

TEST_F(ToolsTest, PreviewsShowTheUnitsNamesAndAllEffects) {
    SceneObject* unit = SceneObject::Create("commander-1", &game->GetTransform());
    auto* preview = game->Add<AnimationPreview>();
    auto* ball = SceneObject::Create("ball", &unit->GetTransform());
    ball->Add<ZRSpriteAnimation>()->clipNames = {"idle_flag_4"};
    Frames(1);
    const auto labels = game->GetAllBelow<engine::TextMesh>();
    ASSERT_EQ(labels.size(), 2u);
    // Hiding names must only disable the labels; the pointers gathered above are read again after
    // the next frame.
    preview->isname = false;
    Frames(1);
    for (const engine::TextMesh* label : labels)
        EXPECT_TRUE(!label->IsEnabled() && label->text == "commander-1");

    for (const char* name : {"a", "b", "c"})
        Write("builtin/Skill/" + std::string(name) + ".template.json", "{}");
    auto* effects = game->Add<EffectPlayHandle>();
    effects->skill_name = game->Add<engine::CanvasText>();
    Frames(1);
    std::string shown;
    // Cuts off the fixed caption; size and substr both count bytes, so the Chinese characters do
    // no harm.
    auto note = [&] { shown += effects->skill_name->text.substr(std::string("技能名字:").size()); };
    note();
    for (int i = 0; i < 3; ++i)
        effects->PlayNextEffect(), note();
    effects->PlayPreEffect();
    note();
    // Starts at a, goes on to b and c, wraps to a, and one step back wraps to c again.
    EXPECT_EQ(shown, "abcac");
}

}  // namespace
}  // namespace game
