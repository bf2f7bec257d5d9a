#include <unistd.h>

#include "app/game_main.h"
#include "app/sequences.h"
#include "core/account_util.h"
#include "core/bin_database.h"
#include "core/const.h"
#include "core/login_model.h"
#include "core/lua_manager.h"
#include "core/manager.h"
#include "core/msg_manager.h"
#include "core/scene_graph.h"
#include "engine_test.h"
#include "net/net_socket_protocol.h"
#include "platform/engine/device.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "standin/content_server.h"
#include "standin/game_server.h"
#include "temporary_folder.h"
#include "ui/on_click_handle.h"
#include "ui/window_manager.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

// The whole client from an empty device, against real servers on this machine.
class BootTest : public EngineTest {
  protected:
    BootTest() {
        static const bool composed = (ComposeClient(), true);
        (void)composed;
        m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/content/builtin";
            facts.streaming_assets_folder = SOURCE_FOLDER "/content/streaming";
            facts.persistent_folder = m_folder.Path();
            facts.services["servers"] = "{\"game_port\": " + std::to_string(m_game.Port()) + "}";
        });
        LuaManager::SetLoaderSource([this] {
            return engine::ScriptLoader{[this](const std::string& name) -> std::optional<std::string> {
                if (name == "Main.lua") return m_main;
                return std::nullopt;
            }, nullptr};
        });
        BinDatabase::SetLoginOver(false);
    }
    ~BootTest() override {
        Manager::UnInit();
        engine::Scene::Clear();
    }

    void Start() { engine::SceneObject::Create("Game")->Add<GameMain>(); }

    // The servers answer in their own time, the client's clock moves with it.
    template <class Condition>
    bool Until(Condition condition, double seconds = 30) {
        for (double passed = 0; passed < seconds; passed += 0.02) {
            if (condition()) return true;
            usleep(1000);
            Frames(1, 0.02);
        }
        return condition();
    }
    static Transform* Window(const char* plugin) {
        Transform* window = WindowManager::GetPluginTrans(plugin, false);
        return window && window->Owner().IsActive() ? window : nullptr;
    }
    static std::string Label(const char* plugin, const char* name) {
        Transform* window = Window(plugin);
        Transform* place = window ? Util::GetTrans(window, name) : nullptr;
        auto* label = place ? place->Owner().GetBelow<engine::UILabel>() : nullptr;
        return label ? label->Text() : "";
    }
    // A button that the player can see.
    static bool Press(const char* plugin, const char* name) {
        Transform* window = Window(plugin);
        Transform* button = window ? Util::GetTrans(window, name) : nullptr;
        if (!button || !button->Owner().IsActive()) return false;
        button->Owner().SendMessage("OnClick");
        return true;
    }
    static void Type(const char* form, const char* input, const char* text) {
        Util::GetTrans(Util::GetTrans(Window("AccountLoginPop"), form), input)->Owner().Get<engine::UIInput>()->SetValue(text);
    }

    TemporaryFolder m_folder;
    standin::ContentServer m_content;
    standin::GameServer m_game;
    std::string m_main = "function MainInit() StartCoroutine(function() WaitFrames(3) ready = true end) end";
};

TEST_F(BootTest, FromNothingToTheLoggedInPlayer) {
    Start();
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_TRUE(Window("Loading"));
    EXPECT_FALSE(BinDatabase::LoginOver());
    LoginModel::IsFinishedLogin = true;
    ASSERT_TRUE(Until([] { return WindowManager::GetPluginTrans("Loading", false) == nullptr; }));
    EXPECT_TRUE(BinDatabase::LoginOver());
    EXPECT_TRUE(NetSocketProtocol::IsConnected());
    EXPECT_TRUE(m_game.Wait("init"));

    // Ten reloads, each from inside a script, and everything is there once.
    for (int i = 0; i < 10; ++i) {
        Manager::GameLua()->RunText("MsgManager.LuaBroadcast('system:reload') after = true", "test");
        MsgManager::Broadcast("system:reload");
        MsgManager::Broadcast("system:reload");
        ASSERT_TRUE(Until([] { return Manager::GameLua() == nullptr; }));
        ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; })) << i;
        LoginModel::IsFinishedLogin = true;
        ASSERT_TRUE(Until([] { return WindowManager::GetPluginTrans("Loading", false) == nullptr; }));
    }
    int helpers = 0;
    for (Transform* root : engine::Scene::Roots()) helpers += root->Name() == "ManagerHelper";
    EXPECT_EQ(helpers, 1);
    EXPECT_TRUE(m_game.Complaints().All().empty());
}

TEST_F(BootTest, AFailedStartShowsABoxWhoseButtonTriesAgain) {
    m_game.SetAnswer("init", standin::Answer{.return_code = 777}, 1);
    Start();
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }));
    EXPECT_FALSE(Press("Error", "left_btn"));
    EXPECT_TRUE(Press("Error", "center_btn"));
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_TRUE(Until([] { return !Window("Error"); }));
}

TEST_F(BootTest, ARefusedAccountIsAskedForAgain) {
    m_game.SetAnswer("init", standin::Answer{.return_code = 42006}, 1);
    m_game.SetAnswer("login", standin::Answer{});
    Start();
    ASSERT_TRUE(Until([] { return !Label("AccountLoginPop", "title_lb").empty(); }));
    EXPECT_FALSE(Press("AccountLoginPop", "can_login_btn"));
    Type("login_info_root", "email_input", "mira@harbour");
    Type("login_info_root", "password_input", "secret_7");
    EXPECT_TRUE(Press("AccountLoginPop", "can_login_btn"));
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }));
    EXPECT_TRUE(Press("Error", "center_btn"));
    ASSERT_TRUE(Until([] { return !Window("Error"); }));
    Type("login_info_root", "email_input", "mira@harbour.example");
    EXPECT_TRUE(Press("AccountLoginPop", "can_login_btn"));
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_EQ(AccountUtil::AccountEmail(), "mira@harbour.example");
}

TEST_F(BootTest, AFullDiskLeavesOnlyTheWayOut) {
    Start();
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    MsgManager::Broadcast("system:action_disk_full");
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }));
    EXPECT_TRUE(Press("Error", "center_btn"));
    EXPECT_TRUE(engine::Loop::IsQuitting());
}

}  // namespace
}  // namespace game
