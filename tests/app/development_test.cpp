/*
 * Starts the whole client on a simulated device and works its development menu as a tester would.
 * Start() writes the enciphered environment name and creates the game object; the tests then touch
 * things by name, which becomes a tap at their place on the screen, and read labels, error boxes
 * and static settings. A listener counts the system:game_load broadcasts, which tell whether the
 * game has gone on past the menu. Much of the state is static and outlives a test, so the fixture
 * sets it before and puts it back after.
 */
#include <unistd.h>

#include <regex>

#include "app/game_main.h"
#include "app/sequences.h"
#include "client_test.h"
#include "core/account/account_login_model.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/scene/scene_graph.h"
#include "devtools/auto_test.h"
#include "devtools/overlays.h"
#include "folders.h"
#include "own_process.h"
#include "platform/engine/screen.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "screens/a_meau_view.h"
#include "screens/install_list.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

// A development build begins with its menu, without any server.
class DevelopmentTest : public ClientTest {
  protected:
    DevelopmentTest() {
        // A static local is initialised once, so ComposeClient() runs a single time per process
        // however many tests construct the fixture.
        static const bool s_composed = (ComposeClient(), true);
        (void)s_composed;
        // The menu's profile line is made from these figures: 2400 shows as 2.4GHz, 4000 as 4GB
        // and 512 as .5GB.
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/content/builtin";
            facts.processor_frequency = 2400;
            facts.system_memory = 4000;
            facts.graphics_memory = 512;
        });
        engine::Screen::SetResolution(750, 1334, true);
        Const::GAME_INIT_FINISH = false;
        AMeauView::_select_type = BACKSTAGE_SELECT_TYPE::online;
        Messenger::MarkAsPermanent("system:game_load");
        MsgManager::AddListener("system:game_load", m_load);
    }
    // The callback captures this, so it must be off the messenger before the fixture's members are
    // gone. It is removed by the same m_load that was added.
    ~DevelopmentTest() override {
        Manager::UnInit();
        engine::Scene::Clear();
        MsgManager::RemoveListener("system:game_load", m_load);
        Const::GAME_INIT_FINISH = false;
        AMeauView::_select_type = BACKSTAGE_SELECT_TYPE::online;
        // These events are static members and survive the clearing of the scene; handlers left in
        // them would reach into the next test.
        for (auto* event :
             {&engine::UICamera::onClick, &engine::UICamera::onDragStart, &engine::UICamera::onDragEnd})
            event->Clear();
    }
    // The configuration has to be in place before GameMain runs its first frames, since the
    // environment decides whether the menu appears at all.
    void Start(const char* environment = "development") {
        Write("streaming/config/game_config.txt", crypt_compress::Encipher(environment));
        engine::SceneObject::Create("Game")->Add<GameMain>();
        Frames(10);
    }
    // Gives null both when the window doesn't exist and when it is there but inactive, so a closed
    // menu and one that never opened look alike to the tests.
    static Transform* Menu() {
        Transform* window = WindowManager::GetPluginTrans("AMeau", false);
        return window && window->Owner().IsActive() ? window : nullptr;
    }
    static Transform* Thing(const char* name) { return Util::GetTrans(Menu(), name); }
    // Needs an open menu and an existing name, as the result of Thing() is used without a check.
    static bool IsSeen(const char* name) { return Thing(name)->Owner().IsActive(); }
    static std::string Label(const char* name) {
        return Thing(name)->Owner().GetBelow<engine::UILabel>(true)->Text();
    }
    void Tap(engine::Vector2 point) {
        engine::Input::Release(engine::Input::Press(point));
        Frames(5);
    }
    // Goes through the menu's own camera from world to screen coordinates, so the tap takes the
    // same way as a finger and can be recorded by AutoTest.
    void Touch(const char* name) {
        const engine::Camera* camera = UICameraManeger::GetInstance().GetUICameraByTrans(Menu());
        const engine::Vector3 point = camera->WorldToScreen(Thing(name)->Position());
        Tap({point.x, point.y});
    }
    void Type(const char* input, const char* text) {
        Thing(input)->Owner().Get<engine::UIInput>()->SetValue(text);
    }
    // Reading an error also closes its box, so that the box doesn't cover the menu for the next
    // touch. An empty answer means no box, an inactive one, or one whose text isn't set yet; who
    // expects an error that comes late has to ask again.
    std::string Error() {
        Transform* box = WindowManager::GetPluginTrans("Error", false);
        if (!box || !box->Owner().IsActive()) return "";
        std::string text = Util::GetTrans(box, "error_desc")->Owner().GetBelow<engine::UILabel>()->Text();
        if (text.empty()) return "";  // it is only just opening
        MsgManager::Broadcast("Error:action_close", Table());
        Frames(10);
        return text;
    }

    int m_loads = 0;
    Messenger::TableCallback m_load{[this](const Table&) { ++m_loads; }};
};

TEST_F(DevelopmentTest, TheMenuChoosesTheBackEnd) {
    if (!IsInOwnProcess()) return;  // a recording, once begun, shows in the menu until the process ends
    Start();
    ASSERT_TRUE(Menu());
    EXPECT_EQ(m_loads, 0);
    EXPECT_TRUE(Label("profile_lb").starts_with("CPU:2.4GHz  RAM:4GB  Graphics:.5GB  "))
        << Label("profile_lb");
    EXPECT_FALSE(IsSeen("recording_results_btn") || IsSeen("select_platform_meau") ||
                 IsSeen("init_check_root"));
    Touch("dev_platform_btn");
    EXPECT_TRUE(IsSeen("select_platform_meau"));
    Touch("gamma_btn");
    EXPECT_EQ(Label("dev_type_root"), "gamma");
    Touch("dev_use_btn");
    // The kind of back end comes from both choices: gamma in the platform panel and then the dev
    // button give gamma_dev.
    EXPECT_EQ(UrlReplaceModel::BACKSTAGE_SELECT, BACKSTAGE_SELECT_TYPE::gamma_dev);
    EXPECT_EQ(m_loads, 1);
    Frames(10);
    EXPECT_FALSE(Menu());
    // There is no server, and the box that says so would cover the menu.
    while (Error().empty())
        Frames(1);

    MsgManager::Broadcast("AMeau:action_open");
    Frames(10);
    EXPECT_TRUE(IsSeen("dev_root"));
    EXPECT_FALSE(IsSeen("test_use_btn") || IsSeen("num_use_btn") || IsSeen("prod_use_btn"));
    Touch("dev_use_btn");
    EXPECT_EQ(UrlReplaceModel::BACKSTAGE_SELECT, BACKSTAGE_SELECT_TYPE::dev)
        << "an opening forgets the platform";
}

TEST_F(DevelopmentTest, TheMenuSetsUserAndFrameRate) {
    Start();
    constexpr const char* kBadUid = "输入的UID格式不正确(全数字并且大于0，不做其他验证)。";
    constexpr const char* kBadRate = "帧数输入不合法";
    // The rows build on one another: rate and uid are what holds after the row, so a refused input
    // must leave the earlier value. After 60 is set, 29 and -45 bring an error and abc brings
    // none, yet the rate stays 60. The second 77 is refused because the first has already set it.
    const struct {
        const char *input, *text, *button, *error;
        int32_t rate, uid;
    } cases[] = {
        {"rate_input", "60", "set_rate_btn", "", 60, 0},
        {"rate_input", "29", "set_rate_btn", kBadRate, 60, 0},
        {"rate_input", "-45", "set_rate_btn", kBadRate, 60, 0},
        {"rate_input", "abc", "set_rate_btn", "", 60, 0},
        {"rate_input", "30", "set_rate_btn", "", 30, 0},
        {"login_uid_input", "12a", "set_uid_btn", kBadUid, 30, 0},
        {"login_uid_input", "0", "set_uid_btn", kBadUid, 30, 0},
        {"login_uid_input", "77", "set_uid_btn", "", 30, 77},
        {"login_uid_input", "77", "set_uid_btn", "UID没有发生变化", 30, 77},
        {"login_uid_input", "77", "clear_uid_btn", "", 30, 0},
    };
    for (const auto& test : cases) {
        Type(test.input, test.text);
        Touch(test.button);
        EXPECT_EQ(Error(), test.error) << test.text;
        EXPECT_EQ(Const::FrameRate, test.rate) << test.text;
        EXPECT_EQ(ConfigUtil::GetIntField(ConfigType::QUICK_LOGIN_KEY), test.uid) << test.text;
    }
    // The last row cleared the UID, so the menu is back to the normal account flow.
    EXPECT_EQ(Label("load_status_info_lb"), "当前走正常账号流程");
    // Who chooses an account after all doesn't begin a new one.
    for (const char* button : {"clear_uid_btn", "set_uid_btn"}) {
        Touch("new_account_btn");
        EXPECT_TRUE(AccountLoginModel::AccountNewGame);
        Type("login_uid_input", "42");
        Touch(button);
        EXPECT_FALSE(AccountLoginModel::AccountNewGame) << button;
    }
}

TEST_F(DevelopmentTest, ReleaseBuildsHaveNoMenu) {
    Start("release");
    // Without a touch the load has already been broadcast once, where a development build still
    // stands at 0 and waits for the menu.
    EXPECT_EQ(m_loads, 1);
    const engine::LogCapture log;
    // With no buttons to touch, the menu's messages are sent directly; neither may open a choice
    // or start a second load.
    for (const char* key : {"AMeau:action_open", "AMeau:action_dev_use_btn"})
        MsgManager::Broadcast(key, Table());
    Frames(3);
    EXPECT_EQ(UrlReplaceModel::BACKSTAGE_SELECT, BACKSTAGE_SELECT_TYPE::online);
    EXPECT_EQ(m_loads, 1);
}

// What a tester did is done again from the recording: each touch at the place it names.
TEST_F(DevelopmentTest, RecordedClicksCanBeReplayed) {
    Start();
    // Recording begins before the first touch, so the program holds the three touches below. The
    // later reopening is a broadcast and adds no click.
    AutoTest::StartTest("replay", "1", "1");
    engine::SceneObject* game = engine::Scene::Find("Game");
    Touch("fps_checkbox");
    Touch("dev_platform_btn");
    Touch("beta_btn");
    const auto* overlay = game->Get<ShowFPS>();
    ASSERT_TRUE(overlay && overlay->IsEnabled());
    // Reopening puts the overlay and the platform back to their defaults, so what is seen after
    // the replay can't be left over from the first round.
    MsgManager::Broadcast("AMeau:action_open");
    Frames(10);
    EXPECT_FALSE(overlay->IsEnabled());
    EXPECT_EQ(Label("dev_type_root"), "base");
    EXPECT_TRUE(IsSeen("recording_results_btn"));

    const std::string program = Read("data/AutoTest/replay_point.py");
    static const std::regex s_click(R"(poco\.click\(\[([\d.]+), ([\d.]+)\]\))");
    // Each smatch keeps iterators into program, which therefore has to be a named string that
    // lives as long as the matches.
    const std::vector<std::smatch> clicks{std::sregex_iterator(program.begin(), program.end(), s_click), {}};
    ASSERT_EQ(clicks.size(), 3u) << program;
    const engine::Vector2 size = engine::Screen::Size();
    // Clicks are recorded as fractions of the screen with y counted from the top, while Tap counts
    // from the bottom. On a height of 1334 a recorded 0.25 becomes 0.75 * 1334 = 1000.5.
    for (const std::smatch& click : clicks)
        Tap({std::stof(click[1]) * size.x, (1 - std::stof(click[2])) * size.y});
    EXPECT_TRUE(overlay->IsEnabled());
    // The same pointer shows that the replay switched the existing overlay on again and didn't add
    // a second one.
    EXPECT_EQ(game->Get<ShowFPS>(), overlay);
    EXPECT_EQ(Label("dev_type_root"), "beta");
}

TEST_F(DevelopmentTest, ABuildEntersOnlyWhatTheInstallServerLists) {
    struct Case {
        // Null stands for a page that can't be fetched: the file is removed, or the case before
        // would still supply it.
        const char* page;
        const char* seen;
        const char* text;
    };
    // The flag is static and the fixture doesn't reset it, so it is set back at the end of the
    // test.
    AMeauView::is_editor = false;
    for (const Case& c : std::initializer_list<Case>{
             {R"(<p hidden>[{"dev_ad":"1101-0810","op_ad":"x1101-0810"}]</p>)",
              "btn_meau dev_root num_use_btn ", ""},
             {"<html/>", "init_check_root ", "此版本无法进入任何环境\n请点击[下载新版本]下载可用版本"},
             {nullptr, "init_check_root ", "无法确认版本信息,请点击[下载新版本]\n"}}) {
        if (c.page)
            Write("list.html", c.page);
        else
            std::filesystem::remove(folder / "list.html");
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.services["servers"] = R"({"install_list_page":"file://)" + (folder / "list.html") + R"("})";
        });
        // Read as seconds in UTC, this gives month, day, hour and minute 1101 and 0810, the form
        // in which the pages name a build.
        Const::S_BUILD_VERSION_TIME = 1604218200;
        Start();
        // The page comes in its own time.
        EXPECT_TRUE(FramesUntil([&] {
            // The page loads in real time, which simulated frames don't advance, so each poll
            // sleeps 3 ms. The wait ends when the menu's buttons appear or the label no longer
            // says that the version is being confirmed.
            usleep(3000);
            return IsSeen("btn_meau") || !Label("init_check_desc").starts_with("正在确认版本信息");
        }));
        std::string seen;
        for (const char* name : {"btn_meau", "init_check_root", "dev_root", "test_use_btn", "num_use_btn"})
            if (IsSeen(name)) seen += std::string(name) + " ";
        EXPECT_EQ(seen, c.seen);
        if (*c.text) {
            EXPECT_TRUE(Label("init_check_desc").starts_with(c.text)) << Label("init_check_desc");
        }
        // Each case starts a new game within one test, so the teardown between tests has to be
        // repeated here.
        Manager::UnInit();
        engine::Scene::Clear();
        Const::GAME_INIT_FINISH = false;
    }
    AMeauView::is_editor = true;
}

TEST_F(DevelopmentTest, AnInstallListSaysWhatABuildMayEnter) {
    auto joined = [&](bool ios, bool person, std::string_view page) {
        std::string text;
        for (const std::string& name : InstallList::Environments(page, {1604218200, ios, person}))
            text += name + " ";
        return text;
    };
    // The entry for op names a build one minute later, 0811, and so doesn't count.
    EXPECT_EQ(joined(false, false, R"(<p hidden>[{"dev_ad": "1101-0810", "op_ad": "1101-0811"}]</p>)"),
              "dev ");
    // Underscores serve as well as a hyphen. The key must also fit the build: with person false
    // the entry ending in com counts and the one ending in per doesn't.
    EXPECT_EQ(
        joined(true, false, R"(<p hidden>[{"prod_ios_com": "1101_0810", "x_ios_per": "1101_0810"}]</p>)"),
        "prod ");
    EXPECT_EQ(joined(true, true, R"(a<p hidden>[{"op_ios_per":<p hidden>["1101_0810"}]</p>)"), "op ");
    // An empty page, a list without its end or its beginning, and an entry that is no object all
    // give no environments.
    for (const char* page : {"", "<p hidden>[", "]</p>", "<p hidden>[[1]]</p>"})
        EXPECT_EQ(joined(false, false, page), "") << page;
}

}  // namespace
}  // namespace game
