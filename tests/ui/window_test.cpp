/*
 * Opens windows through messages such as ProbeA:action_open and checks the order of the hooks, the
 * layers and depths handed out, and which window gives way when too many exist. The fixture starts
 * the managers before each test and stops them afterwards. ProbeCtl and ProbeView append words to
 * one shared trace as their steps run, listeners add the keys they hear, and a test takes the
 * trace to compare it. Steps go on from frame to frame, so a test runs frames between a broadcast
 * and the later results it expects.
 */
#include "ui/window_manager.h"

#include "core/describe_core.h"
#include "core/manager.h"
#include "core/msg_manager.h"
#include "core/plugin.h"
#include "engine_test.h"
#include "platform/engine/device.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_camera.h"
#include "resources/resource_manager.h"
#include "ui/describe_ui.h"
#include "ui/window_base_ctl.h"
#include "ui/window_views.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

std::string s_trace;

std::string TakeTrace() {
    // Taking the trace also empties it, so each comparison sees just what was added since the last
    // one.
    return std::exchange(s_trace, {});
}

struct ProbeCtl : WindowBaseCtl {
    engine::Step action_open(Table map) override {
        co_await WindowBaseCtl::action_open(map);
        s_trace += "open ";
        // The same key twice: the later value wins, so the view has to print view:second.
        AddParam(map, "text", "first");
        AddParam(map, "text", "second");
        RenderView(map);
    }
};
void Describe(engine::Class<ProbeCtl>& c) {
    c.Base<WindowBaseCtl>();
}
struct ProbeView : WindowBaseView {
    engine::Step view_open(Table map) override {
        s_trace += "view:" + map.Get<std::string>("text") + (map.Has("top") ? "+top " : " ");
        co_await WindowBaseView::view_open(map);
        co_await engine::Seconds{1};
        s_trace += "shown ";
    }
    // A window without a camera record answers 0 here and in Layer, so a hidden one can be asked
    // too.
    int Depth() const { return m_camera_obj ? m_camera_obj->m_camera_depth : 0; }
    int Layer() const { return m_camera_obj ? m_camera_obj->m_layer : 0; }
};
void Describe(engine::Class<ProbeView>& c) {
    c.Base<WindowBaseView>();
}

// Windows come from templates made here; the root and the cameras are the game's own.
class WindowTest : public EngineTest {
  protected:
    WindowTest() {
        engine::DescribeScene();
        engine::DescribeToolkit();
        DescribeCore();
        DescribeUi();
        engine::DescribeAll<ProbeCtl, ProbeView>();
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/tests/ui/builtin";
            facts.screen_width = 1080;
            facts.screen_height = 1920;
        });
        Manager::CreateManagerObj();
        ResourceManager::Init();
        PluginManager::Init();
        // PluginManager reaches the controllers through this lookup. With force false a window
        // that isn't there stays absent and the answer is null; with true it is made first.
        PluginManager::SetWindowSource([](const std::string& plugin, bool force) -> engine::Component* {
            Transform* window = WindowManager::GetPluginTrans(plugin, force);
            return window ? window->Owner().Get<BaseController>() : nullptr;
        });
        WindowManager::Init();
        for (const char* name : {"ProbeA", "ProbeB", "ProbeC"}) PluginManager::RegistPlugin(name, Plugin::UI);
        TakeTrace();
    }
    ~WindowTest() override {
        WindowManager::UnInit();
        MsgManager::UnInit();
        PluginManager::UnInit();
        PluginManager::SetWindowSource(nullptr);
        ResourceManager::UnInit();
    }
    // Looks without making a window. The result is null unless one exists, so the tests open it
    // before they use the result.
    static ProbeView* View(const char* plugin) {
        Transform* window = WindowManager::GetPluginTrans(plugin, false);
        return window ? window->Owner().Get<ProbeView>() : nullptr;
    }
};

TEST_F(WindowTest, OpeningRunsAllHooksInOrder) {
    for (const char* key : {"window_action_open:begin", "window_action_open:end", "ProbeA_uiwindow:action_init:begin",
                            "ProbeA_uiwindow:action_init:end", "ProbeA_uiwindow:action_open:begin",
                            "ProbeA_uiwindow:action_open:end", "ProbeA_uiwindow:view_open:begin",
                            "ProbeA_uiwindow:view_open:end"})
        MsgManager::AddListener(key, Messenger::TableCallback([key](const Table&) { s_trace += std::string("<") + key + "> "; }));
    // The action waits inside the base's step, so the broadcast returns with the begin hooks
    // alone; the ends follow in the next frame.
    MsgManager::Broadcast("ProbeA:action_open", Table{{"top", true}});
    EXPECT_EQ(TakeTrace(),
              "<ProbeA_uiwindow:action_init:begin> <ProbeA_uiwindow:action_init:end> "
              "<window_action_open:begin> <ProbeA_uiwindow:action_open:begin> ");
    Frames(1);
    EXPECT_EQ(TakeTrace(),
              "open <ProbeA_uiwindow:view_open:begin> view:second+top <ProbeA_uiwindow:view_open:end> "
              "<window_action_open:end> <ProbeA_uiwindow:action_open:end> ");
    Frames(11);
    EXPECT_EQ(TakeTrace(), "shown ");

    // The second time the window is there, and a listener keeps the action from running.
    MsgManager::RemoveListener("ProbeA_uiwindow:action_open:begin",
                               Messenger::TableCallback([](const Table&) {}));  // another callback: nothing happens
    EXPECT_EQ(WindowManager::GetWindowName(WindowManager::GetPluginTrans("ProbeA", false)), "ProbeA");
}

TEST_F(WindowTest, WindowsGetLayersAndDepthsOfTheirOwn) {
    for (const char* name : {"ProbeA", "ProbeB", "ProbeC"}) MsgManager::Broadcast(std::string(name) + ":action_open");
    Frames(1);
    // Layers go up by one in the order of opening: 13, 14, 15.
    EXPECT_EQ(View("ProbeA")->Layer(), 13);
    EXPECT_EQ(View("ProbeB")->Depth(), 34);
    EXPECT_EQ(View("ProbeC")->Layer(), 15);
    engine::Camera* camera = UICameraManeger::GetInstance().GetUICameraByTrans(&View("ProbeB")->GetTransform());
    EXPECT_EQ(camera->Name(), "UICamera_14");
    EXPECT_EQ(camera->cullingMask, 1 << 14);
    EXPECT_EQ(View("ProbeB")->Owner().layer, 14);

    View("ProbeA")->Owner().SetActive(false);
    View("ProbeB")->Owner().SetActive(false);
    // Two layers were given back. ProbeA returns with 14, which ProbeB held last, not with its own
    // 13, and at depth 62, above the 34 that ProbeB had.
    MsgManager::Broadcast("ProbeA:action_open", Table{{"top", true}});
    Frames(1);
    EXPECT_EQ(View("ProbeA")->Layer(), 14);
    EXPECT_EQ(View("ProbeA")->Depth(), 62);

    ProbeView* fixed = View("ProbeC");
    fixed->SetWindowDepth(100);
    EXPECT_EQ(fixed->Depth(), 100);
    MsgManager::Broadcast("ProbeB:action_open");
    Frames(1);
    // The 100 set by hand doesn't count for the next window: 62 + 14 = 76.
    EXPECT_EQ(View("ProbeB")->Depth(), 76);
}

TEST_F(WindowTest, IdleWindowsMakeRoomForNewOnes) {
    Transform* first = WindowManager::GetPluginTrans("ProbeA", true);
    EXPECT_EQ(WindowManager::GetPluginTrans("ProbeA", true), first);
    // A Ref turns false when its object is destroyed, which a plain pointer could not show.
    engine::Ref<Transform> a = first, b = WindowManager::GetPluginTrans("ProbeB", true);
    for (int i = 0; i < 5; ++i) {
        Transform* window = WindowManager::GetPluginTrans("Extra", true, "Extra" + std::to_string(i) + "_uiwindow");
        ASSERT_TRUE(window);
        window->Owner().SetActive(true);
    }
    a->Owner().SetActive(false);  // its announcement had switched it on
    // Seven windows exist by now: ProbeA, ProbeB and five extras. The eighth pushes out ProbeA,
    // the one switched off, while ProbeB stays.
    WindowManager::GetPluginTrans("ProbeC", true);
    EXPECT_FALSE(a);
    EXPECT_TRUE(b);
    EXPECT_EQ(WindowManager::GetPluginTrans("ProbeA", false), nullptr);
    // Removal goes by the full window name, and takes a window that nobody switched off.
    WindowManager::RemoveWindow("ProbeB_uiwindow");
    EXPECT_FALSE(b);
    engine::LogCapture log;
    // Even force gives null when there is no window to make, and the log names the plugin.
    EXPECT_EQ(WindowManager::GetPluginTrans("Nobody", true), nullptr);
    EXPECT_TRUE(log.Contains("[GetPluginTrans]: window not exist! : Nobody"));
}

}  // namespace
}  // namespace game
