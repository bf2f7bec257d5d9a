/*
 * Opens and closes the error box, the login popup and the loading window without a running game
 * and checks what their labels, buttons and panels show. Tests reach the windows with messages
 * such as Error:action_open, and with OnClick sent straight to a button. Box and Press then let
 * three frames pass and sum up the box as one line of text, so that checks can compare strings.
 * The window object outlives its box: within one test, what an earlier box has set can still be
 * seen in a later one.
 */
#include "client_test.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/plugin.h"
#include "core/describe_core.h"
#include "core/scene/scene_graph.h"
#include "folders.h"
#include "platform/engine/screen.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_panel.h"
#include "resources/asset_update_manager.h"
#include "resources/resource_manager.h"
#include "screens/account_login_pop_ctl.h"
#include "screens/describe_screens.h"
#include "screens/error_ctl.h"
#include "screens/loading_ctl.h"
#include "screens/loading_view.h"
#include "ui/describe_ui.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

// The game's own windows, without a game around them.
class ScreensTest : public ClientTest {
  protected:
    ScreensTest() {
        engine::DescribeToolkit();
        DescribeCore();
        DescribeUi();
        DescribeScreens();
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/content/builtin";
            facts.screen_width = 750;
            facts.screen_height = 1000;
        });
        ConfigUtil::Init();
        Manager::CreateManagerObj();
        ResourceManager::Init();
        PluginManager::Init();
        WindowManager::Init();
        PluginManager::RegistPlugin("Error", Plugin::UI);
        PluginManager::RegistPlugin("AccountLoginPop", Plugin::UI);
    }
    // HandedIn gives access to state that is not the fixture's own, so it is emptied by hand;
    // otherwise the next test in the process would start with it.
    ~ScreensTest() override {
        WindowManager::UnInit();
        MsgManager::UnInit();
        PluginManager::UnInit();
        PluginManager::HandedIn() = {};
        ResourceManager::UnInit();
    }

    // What the box says: its message, and the buttons that can be seen.
    std::string Box(const Table& table) {
        MsgManager::Broadcast("Error:action_open", table);
        Frames(3);
        return Box();
    }
    // Reads the box without letting time pass. The result is "closed", or title, message and
    // visible buttons, as in "Shop: Sold. [Good]"; without buttons it ends after the message.
    static std::string Box() {
        Transform* window = WindowManager::GetPluginTrans("Error", false);
        if (!window->Owner().IsActive()) return "closed";
        std::string text = LabelOf(window, "title_lb") + ": " + LabelOf(window, "error_desc");
        // The order of the names is the order in the text. The close button comes first, so checks
        // of a box that has one look at the start and the end and leave its label open.
        for (const char* name : {"close_btn", "left_btn", "center_btn", "right_btn"})
            if (Util::GetTrans(window, name)->Owner().IsActive()) text += " [" + LabelOf(window, name) + "]";
        return text;
    }
    static std::string LabelOf(Transform* window, const char* name) {
        return Util::GetTrans(window, name)->Owner().GetBelow<engine::UILabel>(true)->Text();
    }
    std::string Press(const char* button) {
        Util::GetTrans(WindowManager::GetPluginTrans("Error", false), button)->Owner().SendMessage("OnClick");
        Frames(3);
        return Box();
    }
};

TEST_F(ScreensTest, TheBoxHasTheButtonsItIsGiven) {
    std::string heard;
    MsgManager::AddListener("shop:right", Messenger::TableCallback([&](const Table&) { heard += "right"; }));
    // Without data there are two spaces: one after the title's colon and one before the bracket,
    // with an empty message between them.
    EXPECT_EQ(Box({}), "Notice:  [OK]");
    EXPECT_EQ(Press("center_btn"), "closed");
    const Table two{{"content", "Sell?"},   {"err_title", "Shop"},   {"button_num", 2},
                    {"left_btn_lb", "No"},  {"right_btn_lb", "Yes"}, {"right_callback", "shop:right"},
                    {"has_close_btn", true}};
    EXPECT_EQ(Box(two).substr(0, 12), "Shop: Sell? ");
    EXPECT_TRUE(Box().ends_with("[No] [Yes]"));
    // Hidden with all windows for a while.
    engine::SceneObject& windows = WindowManager::GetPluginTrans("Error", false)->Parent()->Owner();
    windows.SetActive(false);
    windows.SetActive(true);
    EXPECT_EQ(Box().substr(0, 12), "Shop: Sell? ");
    EXPECT_TRUE(Box().ends_with("[No] [Yes]"));
    EXPECT_EQ(Press("left_btn"), "closed");
    EXPECT_EQ(heard, "");
    Box(two);
    EXPECT_EQ(Press("right_btn"), "closed");
    EXPECT_EQ(heard, "right");
    Box(two);
    EXPECT_EQ(Press("close_btn"), "closed");

    // A title or label that a box doesn't set stays.
    EXPECT_EQ(Box({{"content", "Sure?"}, {"button_num", 2}}), "Shop: Sure? [No] [Yes]");
    // Unlike the title, the close button is not carried over from earlier boxes. Without
    // button_num the box has one button, the center one.
    EXPECT_EQ(Box({{"content", "Sold."}, {"center_btn_lb", "Good"}}), "Shop: Sold. [Good]");
    EXPECT_EQ(Box({{"content", "Wait."}, {"button_num", 0}}), "Shop: Wait.");
    MsgManager::Broadcast("Error:action_close");
    Frames(3);
    EXPECT_EQ(Box(), "closed");
    EXPECT_EQ(heard, "right");

    const engine::LogCapture log;
    // The count is still 0 in the second round, so pressing the button of the 40000 box logged no
    // CloseWindow. The one entry found after the loop is therefore that of 35000.
    for (const int code : {40000, 35000}) {
        Box({{"err_code", code}});
        EXPECT_EQ(log.Count("CloseWindow"), 0);
        Press("center_btn");
    }
    EXPECT_EQ(log.Count("CloseWindow"), 1);
}

TEST_F(ScreensTest, ABoxThatAppearsDoesNotShowTheLastMessage) {
    Box({{"content", "first"}});
    Press("center_btn");
    Frames(10);
    ASSERT_EQ(Box(), "closed");
    Transform* text = Util::GetTrans(WindowManager::GetPluginTrans("Error", false), "error_desc");
    MsgManager::Broadcast("Error:action_open", Table{{"content", "second"}});
    EXPECT_FALSE(text->Owner().IsActive());
    Frames(1);
    EXPECT_TRUE(text->Owner().IsActive());
    EXPECT_EQ(Box(), "Notice: second [OK]");
}

// Its cover takes all other taps.
TEST_F(ScreensTest, ABoxThatNothingFillsCanBeClosed) {
    // Here ok_callback is a table, where other boxes give the name of a message. The box must come
    // up with a usable button even so.
    EXPECT_TRUE(Box({{"content", "Sell?"}, {"ok_callback", Table()}}).ends_with("]")) << "it has buttons";
    EXPECT_EQ(Press("center_btn"), "closed");
}

// One box's button may open the next while the first is still fading out.
TEST_F(ScreensTest, ABoxOpenedByABoxStays) {
    MsgManager::AddListener("next:box", Messenger::TableCallback([](const Table&) {
                                MsgManager::Broadcast("Error:action_open", Table{{"content", "second"}});
                            }));
    Box({{"content", "first"}, {"ok_callback", "next:box"}});
    EXPECT_EQ(Press("center_btn"), "Notice: second [OK]");
    // One more second, so that a fade left over from the first box would have had time to close
    // the window.
    Frames(10);
    EXPECT_EQ(Box(), "Notice: second [OK]");
}

// A box with kBoot as its "about" waits behind whatever replaces it and returns once that is gone,
// be it through TakeBack or through its button. Being replaced is no answer, and a plain question
// that is replaced is lost.
TEST_F(ScreensTest, OnlyAQuestionOfTheBootComesBackAfterTheBoxThatReplacedIt) {
    int answers = 0;
    MsgManager::AddListener("count:answer", Messenger::TableCallback([&](const Table&) { ++answers; }));
    const Table question{{"content", "Again?"}, {"ok_callback", "count:answer"}, {"about", ErrorCtl::kBoot}};
    Box(question);
    Box(question);  // asked twice, it is one question
    EXPECT_EQ(Box({{"content", "No network"}, {"about", "network"}}), "Notice: No network [OK]");
    ErrorCtl::TakeBack("network");
    Frames(20);
    EXPECT_EQ(Box(), "Notice: Again? [OK]");
    Box({{"content", "Disk full"}});
    Press("center_btn");
    Frames(20);
    EXPECT_EQ(Box(), "Notice: Again? [OK]");
    EXPECT_EQ(answers, 0);
    Press("center_btn");
    Frames(20);
    EXPECT_EQ(Box(), "closed");
    EXPECT_EQ(answers, 1);

    ErrorCtl::action_handle_disk_full();
    AssetUpdateManager::MarkDiskFull(false);
    Frames(3);
    const std::string full = Box();
    EXPECT_NE(Box({{"content", "Maintenance"}}), full);
    Press("center_btn");
    Frames(20);
    EXPECT_EQ(Box(), full) << "nothing goes on without it either";
    MsgManager::Broadcast("Error:action_close");
    Frames(20);

    Box({{"content", "Buy for 100 gems?"}, {"ok_callback", "count:answer"}});
    Box({{"content", "The offer has ended"}});
    Press("center_btn");
    Frames(20);
    EXPECT_EQ(Box(), "closed");
    EXPECT_EQ(answers, 1);
}

// Nor does it matter how far the earlier one has faded.
TEST_F(ScreensTest, WindowsOpenAgainWhileTheyFadeOut) {
    int heard = 0;
    MsgManager::AddListener("count:press", Messenger::TableCallback([&](const Table&) { ++heard; }));
    Transform* window = WindowManager::GetPluginTrans("Error", true);
    auto click = [&] { Util::GetTrans(window, "center_btn")->Owner().SendMessage("OnClick"); };
    // Twelve rounds reopen the window 0 to 11 frames of 0.02 seconds after it began to close, that
    // is up to 0.22 seconds into its fade.
    for (int frames = 0; frames < 12; ++frames) {
        Box({{"content", "first"}, {"ok_callback", "count:press"}});
        Frames(10, 0.02);
        heard = 0;
        click();
        Frames(frames, 0.02);
        if (window->Owner().IsActive()) click();  // a hasty finger
        EXPECT_EQ(heard, 1);
        MsgManager::Broadcast("Error:action_open", Table{{"content", "second"}});
        Frames(20, 0.02);
        EXPECT_EQ(Box(), "Notice: second [OK]") << frames;

        const Table login{{"page_state", LOGIN_PAGE_TYPE}};
        MsgManager::Broadcast("AccountLoginPop:action_open", login);
        Frames(20, 0.02);
        MsgManager::Broadcast("AccountLoginPop:action_close");
        Frames(frames, 0.02);
        MsgManager::Broadcast("AccountLoginPop:action_open", login);
        Frames(20, 0.02);
        Transform* popup = WindowManager::GetPluginTrans("AccountLoginPop", false);
        EXPECT_TRUE(popup->Owner().IsActive()) << frames;
        EXPECT_EQ(popup->Owner().Get<engine::UIPanel>()->alpha, 1) << frames;
    }
}

TEST_F(ScreensTest, TheBarCreepsAndNeverGoesBack) {
    Transform* window = WindowManager::GetPluginTrans("Loading", true);
    auto* view = window->Owner().Get<LoadingView>();
    view->view_init({});
    EXPECT_NEAR(Util::GetTrans(window, "window_bg_root")->LocalScale().x, 1.7786666 / 0.75, 1e-4);
    EXPECT_FALSE(LabelOf(window, "info_lb").empty());
    // The value dies when the lambda returns, so the view has to take what it needs while the
    // message is delivered.
    auto render = [&](const Table& table) {
        const engine::Value value(table);
        window->Owner().SendMessage("view_check_progress", &value);
    };
    // The rate is per second. After 11 frames, 1.1 seconds, the bar is near 0.04 * 1.1 = 0.044;
    // after 50 more it would be past 0.24 and is held at max_progress, 0.2.
    render({{"progress", 0.f}, {"max_progress", 0.2f}, {"rate", 0.04f}});
    EXPECT_EQ(view->DownloadText(), "");
    Frames(11);
    EXPECT_NEAR(view->Progress(), 0.04, 0.005);
    Frames(50);
    EXPECT_FLOAT_EQ(view->Progress(), 0.2f);
    // This report is behind the bar, with at most 0.15 against the 0.2 already shown, so the bar
    // stays. In the text, 0 of 1 << 20 gives 0.00%.
    render({{"progress", 0.1f},
            {"max_progress", 0.15f},
            {"rate", 0.04f},
            {"loaded_size", 0},
            {"total_size", 1 << 20},
            {"tip_label", "Loading "},
            {"extra_info", " of much"}});
    EXPECT_EQ(view->DownloadText(), "Loading 0.00%");  // a release build
    Frames(5);
    EXPECT_FLOAT_EQ(view->Progress(), 0.2f);
    // A total of 0 counts as complete instead of being divided by. The tip was not given this time
    // and is gone from the text.
    render({{"progress", 0.3f}, {"max_progress", 0.3f}, {"loaded_size", 0}, {"total_size", 0}});
    EXPECT_EQ(view->DownloadText(), "100.00%");
    Frames(2);
    EXPECT_FLOAT_EQ(view->Progress(), 0.3f);

    const size_t before = window->Owner().GetAllBelow<Transform>(true).size();
    auto play = [&] { window->Owner().SendMessage("PlayLoadingEffect"); };
    play();
    Frames(5);
    const size_t with_effect = window->Owner().GetAllBelow<Transform>(true).size();
    EXPECT_GT(with_effect, before);
    play();
    Frames(5);
    EXPECT_EQ(window->Owner().GetAllBelow<Transform>(true).size(), with_effect);
}

TEST_F(ScreensTest, AddressesAndPasswordsAreChecked) {
    for (const char* good : {"a@b.c", "Mira.L-1_@har_bour.quay--side.example", "9@a.b.cd"})
        EXPECT_TRUE(AccountLoginPopCtl::IsEmail(good)) << good;
    // Apart from the empty string, each breaks one rule: the name starts with a letter or digit,
    // the domain needs a dot, its parts are not empty and have no hyphen at either end, the last
    // one has no digit, and there are no spaces.
    for (const char* bad : {"", "a@b", "_a@b.c", ".a@b.c", "a@b..c", "a@-b.c", "a@b-.c", "a@b.c1", "a b@c.d"})
        EXPECT_FALSE(AccountLoginPopCtl::IsEmail(bad)) << bad;
    // A domain of 200,000 letters without a dot has to be refused without exhausting the stack, as
    // a matcher that recurses for each character might.
    EXPECT_FALSE(AccountLoginPopCtl::IsEmail("a@" + std::string(200'000, 'a')));
    // Passwords have 6 to 15 letters, digits or underscores; the refused ones have 5 characters,
    // 16 characters and a hyphen.
    for (const char* good : {"______", "abcDEF_12345678"})
        EXPECT_TRUE(AccountLoginPopCtl::IsPassword(good)) << good;
    for (const char* bad : {"12345", "1234567890123456", "abc-def"})
        EXPECT_FALSE(AccountLoginPopCtl::IsPassword(bad)) << bad;
}

TEST_F(ScreensTest, WithoutItsLoadingWindowTheGameSaysWhyAndEnds) {
    engine::Device::Change([this](engine::DeviceFacts& facts) { facts.builtin_folder = folder / "builtin"; });
    PluginManager::RegistPlugin("Loading", Plugin::UI);
    LoadingCtl::Init();
    const engine::LogCapture log;
    for (const auto& [damage, why] :
         {std::pair{R"({"name": )", "line 1"}, {R"({"name": "x"})", "LoadingCtl"}}) {
        Write("builtin/prefab/ui/ui_window/Loading_uiwindow.template.json", damage);
        MsgManager::Broadcast("system:game_load", Table());
        // The log still holds the report of the first round, so the reason is searched for behind
        // the last report. Without any report, rfind gives npos and the search fails as well.
        const std::string text = log.Text();
        EXPECT_NE(text.find(why, text.rfind("its loading window is damaged")), std::string::npos) << text;
    }
    EXPECT_TRUE(engine::Loop::IsQuitting());
}

}  // namespace
}  // namespace game
