/*
 * Starts the client without servers and has it reload, by broadcast, by a script's call or by a
 * long pause. A broadcast only asks for the reload; its effects are there after the next frame, so
 * the tests run Frames(1) before they look. Listeners append a word to a trace for the loading and
 * for the environment menu, and reading the trace empties it. Session state, scene objects,
 * scripts and screen size are then compared with what belongs to a fresh start. Flags and
 * listeners are static, so the fixture resets them at both ends.
 */
#include <map>
#include <set>

#include "app/game_main.h"
#include "app/sequences.h"
#include "client_test.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/scripts/lua_manager.h"
#include "folders.h"
#include "platform/engine/screen.h"

namespace game {
namespace {

using engine::Table;
using engine::Value;

// The client without servers: what matters here happens before it connects.
class ReloadTest : public ClientTest {
  protected:
    ReloadTest() {
        static const bool s_composed = (ComposeClient(), true);
        (void)s_composed;
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/content/builtin";
            facts.processor_frequency = 3000;
            facts.system_memory = 8000;
        });
        Const::GAME_INIT_FINISH = false;
        Const::IS_IN_GAME = false;
        // These listeners must still hear the broadcasts after a reload, which the traces below
        // depend on.
        for (const char* key : {"system:game_load", "AMeau:action_open", "said:it"})
            Messenger::MarkAsPermanent(key);
        Listen("system:game_load", m_load);
        MsgManager::AddListener("AMeau:action_open", m_menu);
    }
    // The callbacks capture this fixture, so they are taken off the bus before its members go.
    ~ReloadTest() override {
        Manager::UnInit();
        engine::Scene::Clear();
        MsgManager::RemoveListener("system:game_load", m_load);
        MsgManager::RemoveListener("AMeau:action_open", m_menu);
        Const::GAME_INIT_FINISH = false;
        Const::IS_IN_GAME = false;
    }

    static void Listen(const char* key, const Messenger::TableCallback& callback) {
        MsgManager::AddListener(key, callback);
    }
    // The enciphered file has to be there before GameMain starts, because its content decides what
    // the first frame does: release goes on to the loading, development opens the menu.
    void Start(const char* environment) {
        Write("streaming/config/game_config.txt", crypt_compress::Encipher(environment));
        engine::SceneObject::Create("Game")->Add<GameMain>();
        Frames(1);
    }
    std::string Trace() { return std::exchange(m_trace, {}); }

    std::string m_trace;
    Messenger::TableCallback m_load{[this](const Table&) { m_trace += "load "; }};
    Messenger::Callback m_menu{[this] { m_trace += "menu "; }};
};

// A pause has to be longer than 7200 seconds and fall outside the game. Time that passes while the
// client runs doesn't count: the double interval before the first case leads to no load there. The
// last case makes sure that the long pause before it isn't counted again.
TEST_F(ReloadTest, OnlyALongPauseOutsideTheGameReloads) {
    Start("release");
    EXPECT_EQ(Trace(), "load ");
    clock.Advance(2 * Const::RELOAD_INTERVAL);
    const struct {
        int seconds;
        bool in_game;
        const char* trace;
    } cases[] = {
        {7200, false, ""}, {7201, true, ""}, {100000, true, ""}, {7201, false, "load "}, {10, false, ""}};
    for (const auto& test : cases) {
        Const::IS_IN_GAME = test.in_game;
        engine::Loop::Pause(true);
        clock.Advance(test.seconds);
        engine::Loop::Pause(false);
        Frames(2);
        EXPECT_EQ(Trace(), test.trace) << test.seconds << test.in_game;
    }
}

TEST_F(ReloadTest, DevelopmentBuildsAskForTheEnvironmentOnce) {
    Start("development");
    EXPECT_EQ(Trace(), "menu ");
    UrlReplaceModel::BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::beta_dev;
    // Two requests before the same frame make one reload, hence a single load in the trace. The
    // menu stays out of it too: the choice made above is kept instead of being asked for again.
    MsgManager::Broadcast("system:reload");
    MsgManager::Broadcast("system:reload");
    Frames(1);
    EXPECT_EQ(Trace(), "load ");
    EXPECT_EQ(UrlReplaceModel::BACKSTAGE_SELECT, BACKSTAGE_SELECT_TYPE::beta_dev);

    // The configuration is read anew by the reload, so a release file now replaces the chosen
    // beta_dev by online.
    Write("streaming/config/game_config.txt", crypt_compress::Encipher("release"));
    MsgManager::Broadcast("system:reload");
    Frames(1);
    EXPECT_EQ(Trace(), "load ");
    EXPECT_EQ(UrlReplaceModel::BACKSTAGE_SELECT, BACKSTAGE_SELECT_TYPE::online);
}

TEST_F(ReloadTest, EndsAllObjectsWhereverTheyHang) {
    Start("release");
    // Names are compared rather than addresses, since a reload may make new objects, and a
    // multiset notices when a root of the same name stands there twice.
    const auto roots = [] {
        std::multiset<std::string> names;
        for (const engine::Transform* root : engine::Scene::Roots())
            names.insert(root->Name());
        return names;
    };
    const auto first = roots();
    engine::SceneObject& game = *engine::Scene::Find("Game");
    engine::SceneObject::Create("mine");
    engine::SceneObject::Create("mine", &game.GetTransform());
    // One stray object is a root, one hangs below Game and one above it. The last is the hard one:
    // it has to go, while Game and UI_root, moved beneath it, must come out as roots again.
    engine::SceneObject* above = engine::SceneObject::Create("mine");
    game.GetTransform().SetParent(&above->GetTransform());
    engine::Scene::Find("UI_root")->GetTransform().SetParent(&above->GetTransform());
    MsgManager::Broadcast("system:reload");
    Frames(1);
    EXPECT_EQ(roots(), first);
    EXPECT_EQ(engine::Scene::Find("mine"), nullptr);
}

TEST_F(ReloadTest, RenewsWhatBelongsToTheSessionAndNothingElse) {
    Start("release");
    engine::ScriptState scripts{{}};
    scripts.BindClasses();
    const auto read = [&](const std::string& value) {
        return scripts.RunText("return tostring(" + value + ")", "read")[0].As<std::string>();
    };
    const auto set = [&](const std::string& variable, const std::string& value) {
        scripts.RunText(variable + " = " + value, "set");
    };
    const struct {
        const char* variable;
        const char* changed;
        bool stays = false;
    } cases[] = {
        {"AssetUpdateManager.NeedReloadBase", "true"},
        {"BattleSceneMgr.IsSimulator", "true"},
        {"BinDatabase.LoginOver", "true"},
        {"BinDatabase.ServerId", "9"},
        {"TimerManager.Interval", "9", true},
        {"UtilUserData.ExtraInfo", "'9'"},
        {"UtilUserData.LoginTime", "9"},
        {"UtilUserData.RaidId", "9", true},
        {"ResMgr.m_max_load_num", "9", true},
    };
    std::map<std::string, std::string> first;
    for (const auto& test : cases) {
        first[test.variable] = read(test.variable);
        set(test.variable, test.changed);
    }
    MsgManager::Broadcast("system:reload");
    Frames(1);
    for (const auto& test : cases) {
        // The changed text goes through read as well, so that both sides are formatted by
        // tostring: '9' in quotes and 9 both give 9.
        EXPECT_EQ(read(test.variable), test.stays ? read(test.changed) : first[test.variable])
            << test.variable;
        // These values outlive the test too, so the old one is put back. It is pasted in as script
        // text, which suits numbers; a string would lack its quotes.
        if (test.stays) set(test.variable, first[test.variable]);
    }
}

TEST_F(ReloadTest, HelpsWhateverScriptsDid) {
    Start("release");
    Trace();
    static engine::SceneObject& s_game = *engine::Scene::Find("Game");
    // The changes run one after another on the same client, so each finds what the reload before
    // it left. Only lambdas without captures become function pointers, which is why s_game is
    // static.
    for (void (*change)() :
         {Manager::ManagerInit, Manager::Init, Manager::UnInit, Manager::Init, Manager::ManagerUnInit,
          +[] { s_game.name = "mine"; }, +[] { s_game.SetActive(false); },
          +[] {
              MsgManager::Broadcast("system:reload");
              s_game.SetActive(false);
          }}) {
        change();
        MsgManager::Broadcast("system:reload");
        Frames(1);
        EXPECT_EQ(Trace(), "load ");
        EXPECT_EQ(engine::Scene::Find("Game"), &s_game);
        int helpers = 0, windows = 0;
        for (const engine::Transform* root : engine::Scene::Roots()) {
            helpers += root->Name() == "ManagerHelper";
            windows += root->Name() == "UI_root";
        }
        EXPECT_EQ(helpers, 1);
        EXPECT_EQ(windows, 1);
    }
}

TEST_F(ReloadTest, SlowDevicesDrawLessAndNotEverLess) {
    engine::Device::Change([](engine::DeviceFacts& facts) { facts.system_memory = 1000; });
    Start("release");
    // If a reload reduced the size that is already reduced, the second round would find less than
    // 972 by 2106.
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(engine::Screen::Width(), 972);
        EXPECT_EQ(engine::Screen::Height(), 2106);
        MsgManager::Broadcast("system:reload");
        Frames(1);
    }
}

TEST_F(ReloadTest, TheScriptThatAskedFinishesBeforeItsHostEnds) {
    LuaManager::SetLoaderSource([] {
        return engine::ScriptLoader{
            [](const std::string& name) -> std::optional<std::string> {
                if (name != "Main.lua") return std::nullopt;
                return "function say(word) MsgManager.LuaBroadcast('said:it', {word = word}) end\n"
                       "function UnInitGame() say('uninit ' .. UtilUserData.LoginTime) end "
                       "function OnApplicationQuit() say('quit') end";
            },
            nullptr};
    });
    Start("release");
    engine::Scene::Find("Game")->Add<LuaManager>();
    Messenger::ReturnTableCallback hear([this](const Table& table) {
        m_trace += table.Get<std::string>("word") + " ";
        return Value();
    });
    MsgManager::AddListenerWithReturn("said:it", hear);
    Trace();
    // Reload calls UnInitGame at once, with the session already renewed, so it says 0 and not 9.
    // The calling script still gets to say asked; its host ends in the next frame with quit, and
    // then comes the load.
    Manager::GameLua()->RunText("UtilUserData.LoginTime = 9 ZRUI.Reload() say('asked')", "test");
    EXPECT_NE(Manager::GameLua(), nullptr);
    Frames(1);
    EXPECT_EQ(Trace(), "uninit 0 asked quit load ");
    EXPECT_EQ(Manager::GameLua(), nullptr);
    MsgManager::RemoveListener2("said:it", hear);
}

TEST_F(ReloadTest, ScriptsThatStartMeanwhileDontOutliveIt) {
    LuaManager::SetLoaderSource([] {
        return engine::ScriptLoader{[](const std::string&) -> std::optional<std::string> { return ""; },
                                    nullptr};
    });
    Start("release");
    MsgManager::Broadcast("system:reload");
    engine::Scene::Find("Game")->Add<LuaManager>();  // as the loading screen does, in the same frame
    Manager::GameLua()->RunText(
        "SceneObject.Create('left'):AddComponent('BehaviourEventCallback').OnUpdate = print "
        "Tween.To(function() return 0 end, function() end, 1, 1):SetLoops(-1)",
        "test");
    const engine::LogCapture log;
    Frames(1);
    EXPECT_EQ(Manager::GameLua(), nullptr);
    EXPECT_FALSE(log.Contains("remove listener"));
    // Nor does what they left behind complain in every frame.
    Frames(50);
    EXPECT_LT(log.Count("func has been disposed"), 50);
}

TEST_F(ReloadTest, AFailingControllerDoesntStopTheEndOfTheOthers) {
    LuaManager::SetLoaderSource([] {
        return engine::ScriptLoader{[](const std::string&) -> std::optional<std::string> {
                                        // Whichever file is asked for, this text comes back, so
                                        // the controller raises an error when it is ended. UnInit
                                        // has to get past that and drop the manager object.
                                        return "Loading = {action_uninit = function() error('odd') end}";
                                    },
                                    nullptr};
    });
    Start("release");
    engine::Scene::Find("Game")->Add<LuaManager>();
    Manager::GameLua()->RunText(
        "Manager.RegistPlugin('Loading', 2) Manager.PluginRegister() Manager.UnInit()", "test");
    EXPECT_EQ(Manager::GetManagerObj(), nullptr);
}

}  // namespace
}  // namespace game
