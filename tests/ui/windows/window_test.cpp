/*
 * Runs windows from message to screen: hooks around actions and view steps, failing listeners and
 * steps, clicks, presses and drags, layers and depths of cameras, viewports, folders by screen
 * shape, and the making and dropping of windows. A broadcast such as ProbeA:action_open reaches
 * ProbeCtl, which fills the table and passes it to ProbeView; both write to one trace, as do the
 * listeners that Hear adds. Tests take the trace right after a broadcast or after some frames,
 * since steps go on from frame to frame. Callbacks kept by classes are cleared at the end of a
 * test, because they would outlast it.
 */
#include "ui/windows/window_manager.h"

#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/plugin.h"
#include "core/describe_core.h"
#include "core/settings/const.h"
#include "engine_test.h"
#include "folders.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/collider.h"
#include "platform/engine/screen.h"
#include "platform/script/script_state.h"
#include "platform/system/device.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_label.h"
#include "resources/resource_manager.h"
#include "ui/describe_ui.h"
#include "ui/input/form.h"
#include "ui/input/on_click_handle.h"
#include "ui/input/on_click_poly_handle.h"
#include "ui/input/on_drag_handle.h"
#include "ui/input/on_press_handle.h"
#include "ui/input/on_ui_event_handle.h"
#include "ui/input/reward_form.h"
#include "ui/lists/zr_viewport.h"
#include "ui/widgets/screen_fade_controller.h"
#include "ui/windows/view_base.h"
#include "ui/windows/window_base_ctl.h"
#include "ui/windows/window_base_view.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

std::string s_trace;

// Hands over the trace and leaves it empty. Tests also call it and ignore the result, to drop
// words they don't want to compare, such as those of an opening.
std::string TakeTrace() {
    return std::exchange(s_trace, {});
}

struct ProbeCtl : WindowBaseCtl {
    engine::Step action_open(Table map) override {
        co_await WindowBaseCtl::action_open(map);
        s_trace += "open ";
        // The second value replaces the first under the same key, which the trace shows as
        // view:second.
        AddParam(map, "text", "first");
        AddParam(map, "text", "second");
        RenderView(map);
    }
    // Runs the view's step before the base's, so the window is hidden while the action still
    // waits. The word closed is added when the base is done, later than the messages that announce
    // the end.
    engine::Step action_close(Table map) override {
        RenderView(map);
        co_await WindowBaseCtl::action_close(map);
        s_trace += "closed ";
    }
};
void Describe(engine::Class<ProbeCtl>& c) {
    c.Base<WindowBaseCtl>();
}
struct ProbeView : WindowBaseView {
    engine::Step view_open(Table map) override {
        // Written before the first wait, so it falls between the begin and end messages of
        // view_open. The word shown comes a second later, long after that end was announced.
        s_trace += "view:" + map.Get<std::string>("text") + (map.Has("top") ? "+top " : " ");
        co_await WindowBaseView::view_open(map);
        co_await engine::Seconds{1};
        s_trace += "shown ";
    }
    // Switches the window off at once and leaves out the base's step. The co_return makes this a
    // step although it waits for nothing.
    engine::Step view_close(Table) override {
        Owner().SetActive(false);
        co_return;
    }
    // No coroutine, so the error leaves the call directly and has to be caught by whoever runs the
    // step.
    void view_fail() { throw engine::ArgumentError("no picture"); }
    // Both answer 0 while the window holds no camera, as when it is hidden or was never open.
    int Depth() const { return m_camera_obj ? m_camera_obj->m_camera_depth : 0; }
    int Layer() const { return m_camera_obj ? m_camera_obj->m_layer : 0; }
};
void Describe(engine::Class<ProbeView>& c) {
    // RenderBase is given the step as text, so the method has to be registered under that name.
    c.Base<WindowBaseView>().Method("view_fail", &ProbeView::view_fail);
}

// Windows come from templates made here; the root and the cameras are the game's own.
class WindowTest : public EngineTest {
  protected:
    WindowTest() {
        engine::DescribeToolkit();
        DescribeCore();
        DescribeUi();
        engine::DescribeAll<ProbeCtl, ProbeView>();
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/tests/ui/windows/builtin";
            facts.screen_width = 1080;
            facts.screen_height = 1920;
        });
        Manager::CreateManagerObj();
        ResourceManager::Init();
        PluginManager::Init();
        WindowManager::Init();
        for (const char* name : {"ProbeA", "ProbeB", "ProbeC"})
            PluginManager::RegistPlugin(name, Plugin::UI);
        TakeTrace();
    }
    ~WindowTest() override {
        WindowManager::UnInit();
        MsgManager::UnInit();
        PluginManager::UnInit();
        // What was handed in is kept outside the fixture and would otherwise reach the next test.
        PluginManager::HandedIn() = {};
        ResourceManager::UnInit();
    }
    // Everything that is announced under these keys lands in the trace.
    static void Hear(std::initializer_list<const char*> keys) {
        // The listener captures key as a pointer, which holds because the callers pass string
        // literals.
        for (const char* key : keys)
            MsgManager::AddListener(key, Messenger::TableCallback([key](const Table&) {
                                        s_trace += std::string("<") + key + "> ";
                                    }));
    }
    // A finger on the middle of the screen.
    std::string Tap() {
        Frames(1);  // the cameras' order is settled at the end of a frame
        const int touch = engine::Input::Press(engine::Screen::Size() * 0.5f);
        // Press and release lie in different frames, so that the finger is seen down before it
        // goes up.
        Frames(2);
        engine::Input::Release(touch);
        Frames(2);
        return TakeTrace();
    }
    // Makes no window: the result is null when the plugin has none, so the tests open it first.
    static ProbeView* View(const char* plugin) {
        Transform* window = WindowManager::GetPluginTrans(plugin, false);
        return window ? window->Owner().Get<ProbeView>() : nullptr;
    }
};

TEST_F(WindowTest, FailingViewStepIsNamedAndEndsLikeOthers) {
    Hear({"ProbeA_uiwindow:view_fail:end"});
    auto* controller = WindowManager::GetPluginTrans("ProbeA", true)->Owner().Get<ProbeCtl>();
    const engine::LogCapture log;
    // The error doesn't reach the test: the log joins its text to the name of the step, and the
    // end message is sent as after a step that worked.
    controller->RenderBase("action_fail", "view_fail");
    EXPECT_TRUE(log.Contains("no picture RenderView ERROR: view_fail"));
    EXPECT_EQ(TakeTrace(), "<ProbeA_uiwindow:view_fail:end> ");
}

TEST_F(WindowTest, OpeningRunsAllHooksInOrder) {
    Hear({"window_action_open:begin", "window_action_open:end", "ProbeA_uiwindow:action_init:begin",
          "ProbeA_uiwindow:action_init:end", "ProbeA_uiwindow:action_open:begin",
          "ProbeA_uiwindow:action_open:end", "ProbeA_uiwindow:view_open:begin",
          "ProbeA_uiwindow:view_open:end"});
    // The window doesn't exist yet, so its making puts action_init first. The action then waits in
    // the base's step, and the broadcast returns before the end of the opening.
    MsgManager::Broadcast("ProbeA:action_open", Table{{"top", true}});
    EXPECT_EQ(TakeTrace(),
              "<ProbeA_uiwindow:action_init:begin> <ProbeA_uiwindow:action_init:end> "
              "<window_action_open:begin> <ProbeA_uiwindow:action_open:begin> ");
    // One frame resumes the action. It runs the view's step as far as the wait of one second, and
    // the ends are announced without waiting for that.
    Frames(1);
    EXPECT_EQ(TakeTrace(),
              "open <ProbeA_uiwindow:view_open:begin> view:second+top <ProbeA_uiwindow:view_open:end> "
              "<window_action_open:end> <ProbeA_uiwindow:action_open:end> ");
    Frames(11);
    EXPECT_EQ(TakeTrace(), "shown ");

    // The end of closing is announced at once, while its step still runs.
    const Transform* window = WindowManager::GetPluginTrans("ProbeA", false);
    Hear({"window_action_close:begin", "window_action_close:end", "ProbeA_uiwindow:action_close:begin",
          "ProbeA_uiwindow:action_close:end"});
    MsgManager::Broadcast("ProbeA:action_close");
    // The word closed is missing, as the action is still waiting, yet the view has already hidden
    // the window.
    EXPECT_EQ(TakeTrace(),
              "<window_action_close:begin> <ProbeA_uiwindow:action_close:begin> "
              "<window_action_close:end> <ProbeA_uiwindow:action_close:end> ");
    EXPECT_FALSE(window->Owner().IsActive());

    // The next opening finds the same window. A script may cut the action, but its end is still announced.
    engine::ScriptState scripts({[](const std::string&) { return std::nullopt; }, nullptr});
    // The script below calls MsgManager by name, so the classes have to be bound before it runs.
    scripts.BindClasses();
    scripts.RunText(
        "MsgManager.AddListener('ProbeA_uiwindow:action_open:begin', function() return true, true end)",
        "test");
    MsgManager::Broadcast("ProbeA:action_open");
    // The window's own begin message is missing: the script's answer also kept it from the
    // listener that Hear had added. There is no action_init either, as the window exists already.
    EXPECT_EQ(TakeTrace(),
              "<window_action_open:begin> <window_action_open:end> <ProbeA_uiwindow:action_open:end> ");
    EXPECT_EQ(WindowManager::GetPluginTrans("ProbeA", false), window);
    EXPECT_EQ(WindowManager::GetWindowName(window), "ProbeA");
}

TEST_F(WindowTest, FailingListenersKeepNoWindowFromOpening) {
    for (const char* key : {"window_action_open:begin", "ProbeA_uiwindow:action_open:begin",
                            "ProbeA_uiwindow:view_open:begin", "window_action_close:begin"})
        MsgManager::AddListener(
            key, Messenger::TableCallback([](const Table&) { throw engine::ScriptError("odd"); }));
    // Each error ends with its listener, so the steps run as usual; 12 frames cover the second
    // that the view waits.
    MsgManager::Broadcast("ProbeA:action_open");
    Frames(12);
    // There is no +top, since the message came without a table.
    EXPECT_EQ(TakeTrace(), "open view:second shown ");
    MsgManager::Broadcast("ProbeA:action_close");
    EXPECT_FALSE(View("ProbeA")->Owner().IsActive());
}

TEST_F(WindowTest, TouchesReachTheUppermostWindow) {
    for (const char* name : {"ProbeA", "ProbeB"}) {
        MsgManager::Broadcast(std::string(name) + ":action_open");
        Transform* window = WindowManager::GetPluginTrans(name, false);
        // Both buttons lie at the same place, so the order of the windows alone decides which one
        // is touched.
        auto* button = engine::SceneObject::Create("go_btn", window);
        button->Add<engine::BoxCollider>()->size = {300, 200, 1};
        button->Add<OnClickHandle>();
        // A window's camera sees just the window's layer, so on another layer the button could not
        // be hit through it.
        button->SetLayer(window->Owner().layer);
    }
    // Long enough for both openings to finish; their words are then dropped.
    Frames(12);
    TakeTrace();
    Hear({"ProbeA:action_go_btn", "ProbeB:action_go_btn"});
    // ProbeB was opened later and lies above.
    EXPECT_EQ(Tap(), "<ProbeB:action_go_btn> ");
    MsgManager::Broadcast("ProbeB:action_close");
    Frames(1);
    TakeTrace();
    // With ProbeB hidden, the tap gets through to ProbeA below it.
    EXPECT_EQ(Tap(), "<ProbeA:action_go_btn> ");
    MsgManager::Broadcast("ProbeB:action_open");
    Frames(12);
    TakeTrace();
    EXPECT_EQ(Tap(), "<ProbeB:action_go_btn> ");
    // SetCamera brings ProbeA above ProbeB without an opening.
    View("ProbeA")->SetCamera(false);
    EXPECT_EQ(Tap(), "<ProbeA:action_go_btn> ");
    // A depth set by hand decides about touches as well.
    View("ProbeB")->SetWindowDepth(2000);
    EXPECT_EQ(Tap(), "<ProbeB:action_go_btn> ");
}

// The keys of clicks, their payload and their receivers.
TEST_F(WindowTest, ClicksCarryTheirForms) {
    auto make = [](const char* name, Transform* parent) {
        return &engine::SceneObject::Create(name, parent)->GetTransform();
    };
    // Two forms, one inside the other, hold a parameter of the same name. The value of the outer
    // one has to win.
    Transform* window = make("Shop_uiwindow", nullptr);
    window->Owner().Add<Form>();
    Transform* inner = make("inner", window);
    inner->Owner().Add<Form>();
    // The [7] stays in keys on the bus and is taken off in keys for scripts.
    Transform* button = make("[7]buy_btn", inner);
    auto* handle = button->Owner().Add<OnClickHandle>();
    auto add_param = [&](const char* name, Transform* parent, const char* text) {
        Transform* param = make(name, parent);
        param->Owner().Add<FormParam>();
        param->Owner().Add<engine::UILabel>()->SetText(text);
    };
    add_param("amount", inner, "secret inner");
    add_param("amount", window, "secret outer");

    auto hear = [](const Table& payload) { s_trace += payload.Get<std::string>("amount") + " "; };
    MsgManager::AddListener("Shop:action_[7]buy_btn", Messenger::TableCallback(hear));
    OnClickHandle::SetClickCallback(
        [](std::string key, Transform*, float, std::string) { s_trace += "script:" + key + " "; });
    {
        // Values of a form may not show up in the log, though they do reach the listener.
        const engine::LogCapture log;
        handle->OnClick();
        EXPECT_FALSE(log.Contains("secret"));
    }
    // A listener on the bus takes the click, so the script callback stays silent.
    EXPECT_EQ(TakeTrace(), "secret outer ");
    // With Release as the trigger, a click and the finger going down do nothing; the finger going
    // up sends the form.
    handle->trigger = OnClickHandle::Release;
    handle->OnClick();
    handle->OnPress(true);
    EXPECT_EQ(TakeTrace(), "");
    handle->OnPress(false);
    EXPECT_EQ(TakeTrace(), "secret outer ");

    // In a scene the click goes to the script callback, although the bus still has its listener.
    window->Owner().name = "Shop_scene";
    handle->OnPress(false);
    EXPECT_EQ(TakeTrace(), "script:Shop:action_buy_btn ");
    Hear({"RewardDialog:action_open"});
    // A RewardForm turns the click into the opening of its dialog, and the script callback isn't
    // called.
    button->Owner().Add<RewardForm>();
    handle->OnPress(false);
    EXPECT_EQ(TakeTrace(), "<RewardDialog:action_open> ");
    // A name that ends in neither _uiwindow nor _scene leads nowhere: nothing is sent, not even
    // for the RewardForm.
    window->Owner().name = "nowhere";
    handle->OnPress(false);
    EXPECT_EQ(TakeTrace(), "");
    OnClickHandle::SetClickCallback({});
}

TEST_F(WindowTest, PressesAndDragsGoToTheBusOrToScripts) {
    Hear({"Shop:action_press_[7]card", "Shop:action_drag_[7]card"});
    OnPressHandle::SetPressCallback(
        [](std::string key, Transform*, bool pressed) { s_trace += key + (pressed ? "+ " : "- "); });
    OnDragHandle::SetDragCallback([](std::string key, Transform*, engine::Vector2 way) {
        s_trace += key + std::to_string(int(way.x));
    });
    // A window with a ViewBaseLua sends its presses to the script callback, the others send them
    // to the bus. Unlike the click above, a press in a scene goes to the bus as well.
    const struct {
        const char* window;
        bool has_scripts;
        const char* pressed;
    } cases[] = {{"Shop_uiwindow", false, "<Shop:action_press_[7]card> "},
                 {"Shop_scene", false, "<Shop:action_press_[7]card> "},
                 {"Shop_uiwindow", true, "Shop:action_press_card+ "}};
    for (const auto& item : cases) {
        Transform* window = &engine::SceneObject::Create(item.window)->GetTransform();
        if (item.has_scripts) window->Owner().Add<ViewBaseLua>();
        auto* card = engine::SceneObject::Create("[7]card", window);
        card->Add<OnPressHandle>()->OnPress(true);
        EXPECT_EQ(TakeTrace(), item.pressed) << item.window;
        if (item.has_scripts) {
            // Hiding the card counts as letting go, so that a script isn't left with a press that
            // has no end.
            card->SetActive(false);
            EXPECT_EQ(TakeTrace(), "Shop:action_press_card- ") << "hidden under the finger";
        }
        auto* drag = card->Add<OnDragHandle>();
        drag->SetEnabled(false);  // drags count all the same
        // A drag goes both ways, first to the bus and then to the callback, whatever the kind of
        // window. The 5 at the end is the x of the movement.
        drag->OnDrag({5, 0});
        EXPECT_EQ(TakeTrace(), "<Shop:action_drag_[7]card> Shop:action_drag_card5") << item.window;
    }
    OnPressHandle::SetPressCallback({});
    OnDragHandle::SetDragCallback({});
}

TEST_F(WindowTest, EachShapeOfAWidgetIsTouchedByItself) {
    engine::SceneObject* board = engine::SceneObject::Create("totem_inlay_bg");
    // Off until the list of areas is full, so that the handle has both of them when it is switched
    // on.
    board->SetActive(false);
    auto* handle = board->Add<OnClickPolyHandle>();
    std::vector<OnUIEventHandle*> items;
    std::vector<engine::UIWidget*> pictures;
    for (const float x : {0.f, 10.f}) {
        Transform* item = &engine::SceneObject::Create("item", &board->GetTransform())->GetTransform();
        item->SetLocalX(x);
        auto* picture = engine::SceneObject::Create("pos_icon", item)->Add<engine::UIWidget>();
        pictures.push_back(picture);
        items.push_back(item->Owner().Add<OnUIEventHandle>());
        items.back()->onPress = [x](engine::SceneObject*, bool pressed) {
            s_trace += std::to_string(int(x)) + (pressed ? "+ " : "- ");
        };
        auto* area = engine::SceneObject::Create("area", item)->Add<PolygonArea>();
        // A triangle with two sides of 4 along the axes, so a point inside has x + y of at most 4.
        area->points = {{0, 0}, {4, 0}, {0, 4}};
        handle->pc2ds.emplace_back(area);
    }
    board->SetActive(true);
    // Seen from the items, these are (1, 1) in the first, (1, 1) in the second and (3, 3) in the
    // second. The last lies in the square around the triangle but not in the triangle, as 3 + 3 is
    // more than 4, and presses nothing.
    for (const engine::Vector3 point : {engine::Vector3(1, 1, 0), {11, 1, 0}, {13, 3, 0}}) {
        engine::UICamera::lastHit.point = point;
        handle->OnPress(true);
        handle->OnPress(false);
    }
    EXPECT_EQ(TakeTrace(), "0+ 0- 10+ 10- ");
    // The finger stays down this time, so that the change of colour can be seen. It must keep to
    // the picture of the touched item.
    engine::UICamera::lastHit.point = {1, 1, 0};
    handle->OnPress(true);
    Frames(5);
    EXPECT_NE(engine::UIButtonColor::ShownColor(*pictures[0]), engine::Color::White());
    EXPECT_EQ(engine::UIButtonColor::ShownColor(*pictures[1]), engine::Color::White());
}

TEST_F(WindowTest, ActionsThatNoControllerHasAreLogged) {
    const engine::LogCapture log;
    // The plugin is registered, but its controller has no such action. That has to end in a log
    // line and not in an error here.
    MsgManager::Broadcast("ProbeA:action_unheard_of");
    Frames(1);
    EXPECT_TRUE(log.Contains("action_unheard_of"));
}

TEST_F(WindowTest, WindowsGetLayersAndDepthsOfTheirOwn) {
    for (const char* name : {"ProbeA", "ProbeB", "ProbeC"})
        MsgManager::Broadcast(std::string(name) + ":action_open");
    Frames(1);
    EXPECT_EQ(View("ProbeA")->Layer(), 13);
    EXPECT_EQ(View("ProbeB")->Depth(), 34);
    EXPECT_EQ(View("ProbeC")->Layer(), 15);
    // The camera is named after its layer and draws that one alone: for 14 the mask is 1 << 14 =
    // 16384.
    engine::Camera* camera =
        UICameraManeger::GetInstance().GetUICameraByTrans(&View("ProbeB")->GetTransform());
    EXPECT_EQ(camera->Name(), "UICamera_14");
    EXPECT_EQ(camera->cullingMask, 1 << 14);
    EXPECT_EQ(View("ProbeB")->Owner().layer, 14);

    // A fade of the screen ends with its window.
    camera->Owner().Add<ScreenFadeController>()->duration = 5;
    // ProbeA takes over layer 14 and with it this camera, which has to come without the fade begun
    // for ProbeB.
    View("ProbeA")->Owner().SetActive(false);
    View("ProbeB")->Owner().SetActive(false);
    MsgManager::Broadcast("ProbeA:action_open", Table{{"top", true}});
    Frames(1);
    EXPECT_TRUE(camera->Owner().IsActive());
    EXPECT_FALSE(camera->Owner().Get<ScreenFadeController>());
    EXPECT_EQ(View("ProbeA")->Layer(), 14);
    // Hiding windows doesn't bring the count back down: 62 lies above the 34 that ProbeB had.
    EXPECT_EQ(View("ProbeA")->Depth(), 62);

    ProbeView* fixed = View("ProbeC");
    fixed->SetWindowDepth(100);
    EXPECT_EQ(fixed->Depth(), 100);
    // The next depth is 62 + 14 = 76; the 100 set by hand isn't taken into the count.
    MsgManager::Broadcast("ProbeB:action_open");
    Frames(1);
    EXPECT_EQ(View("ProbeB")->Depth(), 76);

    // Where the next window always opens before the last one closes, they come to lie ever higher. What
    // belongs above them stays there.
    fixed->SetDepthAboveBasic(1);
    // The basis is 2000 while the ordinary windows lie below it: 2000 + 1.
    EXPECT_EQ(fixed->Depth(), 2001);
    // A hidden ProbeB answers depth 0, so the loop can end only after a round that has just opened
    // it. The one to be opened comes before the other is closed, and so it has to go above a
    // window still open.
    for (const char* next = "ProbeA"; View("ProbeB")->Depth() < 2100;) {
        // last keeps the old name while next becomes the other one. Comparing with a std::string
        // compares the text and not the pointers.
        const char* last = std::exchange(next, next == std::string("ProbeA") ? "ProbeB" : "ProbeA");
        View(next)->Owner().SetActive(true);
        View(last)->Owner().SetActive(false);
    }
    // ProbeB has risen past 2001 by now, so the same request has to give a greater depth than
    // before.
    fixed->SetDepthAboveBasic(1);
    EXPECT_GT(fixed->Depth(), View("ProbeB")->Depth());

    // A closed window takes its depth with it to the next opening.
    fixed->Owner().SetActive(false);
    // The depth is remembered and not yet applied: the window holds no camera, and its layer is 0,
    // until it is shown again.
    fixed->SetWindowDepth(55);
    EXPECT_EQ(fixed->Layer(), 0);
    fixed->Owner().SetActive(true);
    EXPECT_EQ(fixed->Depth(), 55);
    // One that was never open has nothing yet to work on.
    engine::SceneObject* folder = engine::SceneObject::Create("folder");
    // Under a folder that is off the view is added without being shown, so it has no camera when
    // the calls below reach it.
    folder->SetActive(false);
    auto* unseen = engine::SceneObject::Create("Unseen_uiwindow", &folder->GetTransform())->Add<ProbeView>();
    unseen->SetWindowDepth(55);
    unseen->SetGems();
    EXPECT_EQ(unseen->Layer(), 0);
}

// Its own camera, through which the view looks, slides along.
TEST_F(WindowTest, AViewStaysInItsPlaceWhenItsWindowSlides) {
    MsgManager::Broadcast("ProbeA:action_open");
    Transform* window = &View("ProbeA")->GetTransform();
    const auto make = [&](const char* name, engine::Vector3 place) {
        Transform* part = &engine::SceneObject::Create(name, window)->GetTransform();
        part->SetLocalPosition(place);
        return part;
    };
    auto* own = make("UICamera", {})->Owner().Add<engine::Camera>();
    own->orthographic = true;
    own->orthographicSize = 1;
    auto* view = make("view", {})->Owner().Add<engine::Camera>();
    auto* viewport = view->Owner().Add<ZRViewport>();
    // The two markers give the corners of the area, which is measured through the window's camera
    // and becomes the rectangle of view.
    viewport->sourceCamera = own;
    viewport->topLeft = make("top_left", {-100, 100, 0});
    viewport->bottomRight = make("bottom_right", {100, -100, 0});
    Frames(1);
    // A copy, since the next frame changes the rectangle of the camera itself.
    const engine::Rectangle at_rest = view->viewport;
    // The screen is 1334 units high here, so 667 / 1334 = 0.5 is the share by which the rectangle
    // sinks.
    window->MoveLocal({0, -667, 0});
    Frames(1);
    EXPECT_NEAR(view->viewport.y, at_rest.y - 0.5f, 1e-4) << "half a screen lower";
    EXPECT_FLOAT_EQ(view->viewport.height, at_rest.height);

    // What lies in a row of a list is seen by the camera of that list alone, which looks aside.
    view->GetTransform().SetLocalPosition({3000, 0});
    auto* inner = make("inner", {})->Owner().Add<engine::Camera>();
    auto* below = inner->Owner().Add<ZRViewport>();
    // Measured through view, which looks at x = 3000, the row from 2950 to 3050 lies around the
    // middle. Through the window's own camera at x = 0 it would lie far off the screen, and the
    // checks below would fail.
    below->sourceCamera = view;
    below->topLeft = make("row_top_left", {2950, 50, 0});
    below->bottomRight = make("row_bottom_right", {3050, -50, 0});
    Frames(1);
    EXPECT_GT(inner->viewport.x, 0);
    EXPECT_LT(inner->viewport.Right(), 1);
}

TEST_F(WindowTest, ASecondStartKeepsTheWindows) {
    const Transform* window = WindowManager::GetPluginTrans("ProbeA", true);
    const Transform* root = WindowManager::Root();
    // A second root would leave the existing windows behind under the first one.
    WindowManager::Init();
    EXPECT_EQ(WindowManager::Root(), root);
    EXPECT_EQ(WindowManager::GetPluginTrans("ProbeA", false), window);
}

TEST_F(WindowTest, SquatAndTallScreensHaveFoldersOfTheirOwn) {
    // Width divided by height: 0.56, 0.69 and 0.56 use the usual folder, 0.75 counts as squat and
    // 0.46 as tall, each of these two with its own log line.
    const struct {
        int width, height;
        const char* log;  // none: the usual folder, without a word
    } cases[] = {{1080, 1920, nullptr},
                 {1000, 1450, nullptr},
                 {1000, 1780, nullptr},
                 {1536, 2048, "Load ipad window:ProbeA_uiwindow"},
                 {1125, 2436, "Load other windowProbeA_uiwindow"}};
    for (const auto& item : cases) {
        engine::Screen::SetResolution(item.width, item.height, true);
        const engine::LogCapture log;
        EXPECT_TRUE(WindowManager::GetPluginTrans("ProbeA", true)) << "the usual folder serves all screens";
        EXPECT_EQ(log.Count("Load "), item.log ? 1 : 0) << item.width;
        if (item.log) {
            EXPECT_TRUE(log.Contains(item.log));
        }
        // Otherwise the next size would be given the window that is already there, and nothing
        // would be loaded.
        WindowManager::RemoveWindow("ProbeA_uiwindow");
    }
}

TEST_F(WindowTest, OperatorsHearOfLargeWindowsAndScarceLayers) {
    UICameraManeger::HandedIn().operate_log = [](const std::string& text) { s_trace += text + ";"; };
    Transform* window = WindowManager::GetPluginTrans("ProbeA", true);
    // The window itself is the first node, so each round leaves it with count nodes. It is shown
    // at 500 and at 501, under both settings of IS_RELEASE.
    for (int count = 2; count <= 501; ++count) {
        engine::SceneObject::Create("node", window);
        if (count < 500) continue;
        for (const bool is_release : {true, false}) {
            Const::IS_RELEASE = is_release;
            window->Owner().SetActive(true);
            window->Owner().SetActive(false);
        }
    }
    // The switch is shared by the whole program, and the loop has left it at false.
    Const::IS_RELEASE = true;
    // Four showings give one report: 500 nodes pass without a word, and at 501 just one of the two
    // settings reports.
    EXPECT_EQ(TakeTrace(), "PREFAB_NODE_STAT:ProbeA_uiwindow, node:501;");

    UICameraManeger& cameras = UICameraManeger::GetInstance();
    const engine::LogCapture log;
    // The records are kept, so that twenty cameras are out at the same time. ProbeA is hidden and
    // has given back its layer, so the count starts at 13.
    std::vector<UICameraManeger::Record> held;
    std::vector<int> layers;
    for (int i = 1; i <= 20; ++i) {
        Transform* other = &engine::SceneObject::Create("w" + std::to_string(i))->GetTransform();
        held.push_back(cameras.GetCamera(other));
        layers.push_back(held.back()->m_layer);
        if (i == 15) {
            EXPECT_EQ(TakeTrace(), "");
        }
        // The 16th camera finds 15 layers in use. The report lists the holders by name, with the
        // new one already among them.
        if (i == 16) {
            EXPECT_EQ(TakeTrace(),
                      "[Layer Alloc] 15 w1,w2,w3,w4,w5,w6,w7,w8,w9,w10,w11,w12,w13,w14,w15,w16,;");
        }
        if (i == 19) {
            EXPECT_FALSE(log.Contains("no free layer."));
        }
    }
    // The layers 13 to 31 serve 19 cameras, as 13 + 18 = 31, the highest bit of a 32-bit mask. The
    // 20th gets the temporary layer, and the log says so.
    EXPECT_EQ(layers.front(), 13);
    EXPECT_EQ(layers[18], 31);
    EXPECT_EQ(layers.back(), UICameraManeger::UI_TEMP_LAYER);
    EXPECT_TRUE(log.Contains("no free layer."));
    UICameraManeger::HandedIn() = {};
}

TEST_F(WindowTest, IdleWindowsMakeRoomForNewOnes) {
    // force makes the window at the first call and finds the same one at the second.
    Transform* first = WindowManager::GetPluginTrans("ProbeA", true);
    EXPECT_EQ(WindowManager::GetPluginTrans("ProbeA", true), first);
    engine::Ref<Transform> a = first, b = WindowManager::GetPluginTrans("ProbeB", true);
    for (int i = 0; i < 5; ++i) {
        // The third argument names the window, so that one plugin can have several.
        Transform* window =
            WindowManager::GetPluginTrans("Extra", true, "Extra" + std::to_string(i) + "_uiwindow");
        ASSERT_TRUE(window);
        window->Owner().SetActive(true);
    }
    a->Owner().SetActive(false);  // its announcement had switched it on
    // Seven windows exist. ProbeA, the one that is off, is destroyed to make room for the eighth;
    // ProbeB is nearly as old but still on, and stays.
    WindowManager::GetPluginTrans("ProbeC", true);
    EXPECT_FALSE(a);
    EXPECT_TRUE(b);
    EXPECT_EQ(WindowManager::GetPluginTrans("ProbeA", false), nullptr);
    // This asks for the window's full name and not the plugin's. It removes a window that is still
    // on.
    WindowManager::RemoveWindow("ProbeB_uiwindow");
    EXPECT_FALSE(b);
    engine::LogCapture log;
    // force can't help where there is no window to make: the answer is null, and the log says for
    // which plugin.
    EXPECT_EQ(WindowManager::GetPluginTrans("Nobody", true), nullptr);
    EXPECT_TRUE(log.Contains("[GetPluginTrans]: window not exist! : Nobody"));
}

}  // namespace
}  // namespace game
