/*
 * Drives the client through starts, reloads, failures and retries, and checks what the player
 * would see and what the servers were asked. The fixture points the device at local servers and a
 * temporary folder; a test then arranges faults, answers or scripts and calls Start. From there
 * Until moves the client's clock frame by frame while the server threads work in real time, and
 * Touch, Type and Label stand for the player's fingers and eyes. What the first start depends on
 * has to be arranged before Start.
 */
#include <unistd.h>

#include <random>

#include "app/game_main.h"
#include "core/account/account_login_model.h"
#include "core/account/account_util.h"
#include "core/account/login_model.h"
#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/scene/scene_graph.h"
#include "core/scripts/lua_manager.h"
#include "core/settings/const.h"
#include "engine_test.h"
#include "folders.h"
#include "net/net_socket_protocol.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_label.h"
#include "resources/asset_update_manager.h"
#include "screens/loading_ctl.h"
#include "script_test.h"
#include "small_disk.h"
#include "standin/content_server.h"
#include "standin/game_server.h"
#include "temporary_folder.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

// The whole client from an empty device, against real servers on this machine.
class BootTest : public EngineTest {
  protected:
    BootTest() {
        m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/content/builtin";
            facts.streaming_assets_folder = SOURCE_FOLDER "/content/streaming";
            facts.persistent_folder = m_folder.Path();
            facts.frame_step = 0;
            facts.services["servers"] = "{\"game_port\": " + std::to_string(m_game.Port()) + "}";
        });
        // Handed over as a function, so that a test can still replace m_main in its body before it
        // calls Start.
        ComposeWithScript([this] { return m_main; });
        // This flag is static and would otherwise carry over from the test before.
        BinDatabase::SetLoginOver(false);
    }
    // The managers and the scene are global. They are taken down here, before the members go, so
    // the client is gone while its servers and its folder still exist.
    ~BootTest() override {
        Manager::UnInit();
        engine::Scene::Clear();
    }

    void Start() { engine::SceneObject::Create("Game")->Add<GameMain>(); }

    // The servers answer in their own time, the client's clock moves with it.
    template <class Condition>
    bool Until(Condition condition, double seconds = 30) {
        // The limit is in the client's seconds: 30 of them are about 1500 turns, which sleep some
        // 1.5 real seconds in all, besides the work of the frames.
        for (double passed = 0; passed < seconds; passed += 0.02) {
            if (condition()) return true;
            usleep(1000);
            Frames(1, 0.02);
        }
        // One more look, as the last frame may have brought it about.
        return condition();
    }
    // Can't be compressed.
    static std::string Noise(size_t size) {
        std::string noise(size, '\0');
        // Starts from the default seed, so every run gets the same bytes.
        std::minstd_rand random;
        for (char& byte : noise)
            byte = static_cast<char>(random() >> 8);
        return noise;
    }
    static Transform* Window(const char* plugin) {
        Transform* window = WindowManager::GetPluginTrans(plugin, false);
        return window && window->Owner().IsActive() ? window : nullptr;
    }
    static std::string Label(const char* plugin, const char* name) {
        Transform* window = Window(plugin);
        Transform* place = window ? Util::GetTrans(window, name) : nullptr;
        auto* label = place ? place->Owner().GetBelow<engine::UILabel>() : nullptr;
        // Nothing is also the answer when the window or the label is missing, so a test can wait
        // for a text without asking for the window first.
        return label ? label->Text() : "";
    }
    // A finger on something that the player can see. False when it meets something else.
    bool Touch(const char* plugin, const char* name, const char* below = "") {
        Transform* window = Window(plugin);
        // Narrows the search to one part of the window when a part is named.
        Transform* place = window && *below ? Util::GetTrans(window, below) : window;
        Transform* target = place ? Util::GetTrans(place, name) : nullptr;
        if (!target || !target->Owner().IsActive()) return false;
        const engine::Vector3 point =
            UICameraManeger::GetInstance().GetUICameraByTrans(target)->WorldToScreen(target->Position());
        const engine::Ref<engine::SceneObject> wanted = &target->Owner();
        // Asked before the press, which may close the window or move something else under the
        // finger.
        const bool meets = engine::UICamera::Find({point.x, point.y}).object == wanted;
        // Pressed even where something else is in the way, as a real finger would; only the result
        // tells.
        engine::Input::Release(engine::Input::Press({point.x, point.y}));
        Frames(3, 0.02);
        return meets;
    }
    void Type(const char* form, const char* input, const std::string& text) {
        // The touch comes first because the text goes to no particular field: Input::Type is not
        // told of one.
        EXPECT_TRUE(Touch("AccountLoginPop", input, form));
        engine::Input::Type(text);
        Frames(1, 0.02);
    }

    TemporaryFolder m_folder;
    standin::ContentServer m_content;
    standin::GameServer m_game;
    // One of the scripts' listeners fails, which is nobody else's concern.
    std::string m_main =
        "MsgManager.AddListener('Loading:action_close', function() error('odd') end)\n"
        "assert(OnUIEventHandle.VoidDelegate(print) == print)\n"
        "function MainInit() StartCoroutine(function() WaitFrames(3) ready = true end) end";
};

TEST_F(BootTest, FromNothingToTheLoggedInPlayer) {
    Start();
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_TRUE(Window("Loading"));
    EXPECT_FALSE(BinDatabase::LoginOver());
    // The fixture's script does not end the login itself, so the loading screen stays until this
    // is set by hand.
    LoginModel::IsFinishedLogin = true;
    ASSERT_TRUE(Until([] { return WindowManager::GetPluginTrans("Loading", false) == nullptr; }));
    EXPECT_TRUE(BinDatabase::LoginOver());
    EXPECT_TRUE(NetSocketProtocol::IsConnected());
    EXPECT_TRUE(m_game.Wait("init"));

    // Ten reloads, each from inside a script, and everything is there once.
    auto count = [](const char* folder) {
        // Used on folders of /proc/self, where the entries are the process's threads or its open
        // files. The open folder counts itself, equally in each measurement.
        return std::distance(std::filesystem::directory_iterator(folder),
                             std::filesystem::directory_iterator());
    };
    constexpr std::ptrdiff_t kKept = 4;  // of two connections more that are kept for use again
    std::ptrdiff_t threads = 0, files = 0;
    size_t steps = 0;
    for (int i = 0; i < 10; ++i) {
        engine::Time::SetScale(i == 5 ? 0 : 1);  // one out of a paused battle
        // The first request comes from a script that is still running and has a statement left;
        // two more follow before a frame has passed.
        Manager::GameLua()->RunText("MsgManager.LuaBroadcast('system:reload') after = true", "test");
        MsgManager::Broadcast("system:reload");
        MsgManager::Broadcast("system:reload");
        // The old scripts have to be seen to go first, or the next wait would be met by them.
        ASSERT_TRUE(Until([] { return Manager::GameLua() == nullptr; }));
        ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; })) << i;
        LoginModel::IsFinishedLogin = true;
        ASSERT_TRUE(Until([] { return WindowManager::GetPluginTrans("Loading", false) == nullptr; }));
        // Measured after the fifth round, when what is created once and kept should be there. The
        // five rounds after it may add nothing lasting.
        if (i != 4) continue;
        threads = count("/proc/self/task");
        files = count("/proc/self/fd");
        steps = engine::Steps::Count();
    }
    // Waited for, since threads and connections may take a moment to end after the last reload.
    EXPECT_TRUE(Until([&] {
        return count("/proc/self/task") <= threads && count("/proc/self/fd") <= files + kKept;
    })) << count("/proc/self/task")
        << " threads, " << count("/proc/self/fd") << " files; first " << threads << ", " << files;
    EXPECT_LE(engine::Steps::Count(), steps);
    int helpers = 0;
    for (Transform* root : engine::Scene::Roots())
        helpers += root->Name() == "ManagerHelper";
    EXPECT_EQ(helpers, 1);
    EXPECT_TRUE(m_game.Complaints().All().empty());
}

// Clocks and chance of two runs are the same, whatever the machine, the network and the run before did.
TEST_F(BootTest, AReplayIsTheSameFrameForFrame) {
    for (const char* package : {"3dui", "ui"})
        m_content.PublishFolder(package, std::string(SOURCE_FOLDER "/content/packages/") + package);
    // The constructor took its table before these packages were published, so it is taken again.
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    engine::Device::Change([](engine::DeviceFacts& facts) {
        // A fixed step and a fixed seed, so that neither real time nor chance can tell the two
        // runs apart.
        facts.frame_step = 1.0 / 30;
        facts.random_seed = 7;
    });
    // The script writes a diary: frame, clocks and what happened, for answers from the server, the
    // end of a curve, and every 0.13 s the place of each figure with a fresh random number. One
    // extra draw or a late frame thus changes the lines that follow. Frames are counted from
    // MainInit, as the second run need not begin at the same count. The result is set when the
    // fight is over, which also ends the watching.
    const std::string main = R"(
        local events = {}
        local start = Time.frameCount
        local function note(...)
            table.insert(events, table.concat({Time.frameCount - start, Time.time % 4096,
                                               Time.realtimeSinceStartup % 4096, os.time(), ...}, ' '))
        end
        local function watch()
            while not result do
                local root = BattleSceneMgr.Instance and ZRUI.FindTrans(BattleSceneMgr.Instance.transform, 'ai_root')
                for i = 0, root and root.childCount - 1 or -1 do
                    local figure = root:GetChild(i)
                    note(figure.name, figure.position.x, figure.position.z, Random.RangeInt(1, 1000))
                end
                WaitSeconds(0.13)
            end
        end
        function MainInit()
            start = Time.frameCount
            StartCoroutine(watch)
            StartCoroutine(function()
                for i = 1, 3 do
                    local request = NetReq('get_player', 2003, 2)
                    NetSocketProtocol.AddRequest(request)
                    WaitUntil(function() return request.isDone end)
                    note('answer', request.m_err_code)
                    WaitSeconds(0.5)
                end
            end)
            SceneObject.Create('ball'):AddComponent('ZRCurveMove'):Begin(
                {Vector3(0, 0, 0), Vector3(9, 0, 0)}, 1.7, function() note('curve') end)
            StartCoroutine(function()
                WaitSeconds(1)
                MsgManager.LuaBroadcast('mole:action_begin_btn', {})
                WaitSeconds(5)
                MsgManager.LuaBroadcast('mole:action_fire_btn', {})
            end)
            StartCoroutine(function()
                note(select(2, require('mole').Fight({name = 'Widowmaker', raiders = 3}, 3)))
                result = table.concat(events, '\n')
            end)
        end)";
    // Answers Main.lua with the text above and reads other scripts from the package folder, so the
    // real fight runs under a main script of the test's own.
    LuaManager::SetLoaderSource([&main] {
        return engine::ScriptLoader{
            [&main](const std::string& name) -> std::optional<std::string> {
                if (name == "Main.lua") return main;
                return engine::ReadWholeFile(SOURCE_FOLDER "/content/packages/lua/" + name + ".lua");
            },
            nullptr};
    });
    std::string fights[2];
    for (std::string& fight : fights) {
        // The first run starts the client, the second is a reload in the same process, so that
        // anything left over from the first would show.
        if (&fight == fights)
            Start();
        else
            MsgManager::Broadcast("system:reload");
        ASSERT_TRUE(Until(
            [&] {
                fight = Manager::GameLua() ? Manager::GameLua()->Global("result").Or<std::string>("") : "";
                return !fight.empty();
            },
            200));
    }
    // Two diaries that stopped early could also be equal; this many lines show that something was
    // compared.
    EXPECT_GT(std::count(fights[0].begin(), fights[0].end(), '\n'), 300);
    EXPECT_EQ(fights[0], fights[1]);
}

// The logo may take a second from the start on. Three waits of 0.05 s follow: for the base files, and before
// and after the player is in.
TEST_F(BootTest, WithEverythingThereOnlyItsOwnWaitsTakeTime) {
    // 1.15 s in all. The upper bound below is a tenth more, 1.265 s.
    constexpr double kPrescribed = 1 + 3 * 0.05;
    // Ends the login at once, so no time is spent waiting for a player.
    m_main = "function MainInit() ZRUtil.UpdateIsFinishedLogin() end";
    m_content.Publish("ui", {{"a.txt---.force", "a"}, {"b.txt---.force", std::string(100'000, 'b'), false}});
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    const auto is_in = [] {
        return BinDatabase::LoginOver() && !WindowManager::GetPluginTrans("Loading", false);
    };
    Start();
    ASSERT_TRUE(Until(is_in));
    // What the first start asked for. The second must add nothing to it, which shows that it found
    // its files on the device.
    const size_t downloads = m_content.Http().Requests().All().size();
    EXPECT_GT(downloads, 0u);

    // The same steps as in the fixture's destructor, but the data folder stays, so the next start
    // finds what was downloaded.
    Manager::UnInit();
    engine::Scene::Clear();
    BinDatabase::SetLoginOver(false);
    const double start = engine::Time::RealSinceStart();
    Start();
    // Until would move the clock by 0.02 s at a time, also while the server is waited for. Steps
    // of 0.005 s are fine enough for the bound: the tenth allowed is 23 of them.
    for (int i = 0; i < 100'000 && !is_in(); ++i) {
        // What the server takes is its own affair.
        const bool waits_for_server = LoadingCtl::Stage() == LoadingStage::Connecting;
        // While connecting, real time passes and the client's clock stands still, so a slow
        // machine can't spoil the measurement.
        if (waits_for_server) usleep(1000);
        Frames(1, waits_for_server ? 0 : 0.005);
    }
    ASSERT_TRUE(is_in());
    const double passed = engine::Time::RealSinceStart() - start;
    // Fails if a prescribed wait is cut short, as the next line does if one is added.
    EXPECT_GE(passed, kPrescribed);
    EXPECT_LE(passed, kPrescribed * 1.1);
    EXPECT_EQ(m_content.Http().Requests().All().size(), downloads);
}

TEST_F(BootTest, AWrongAddressShowsABoxWhoseButtonTriesAgain) {
    // Started only to obtain a free port; once it is destroyed nothing answers there.
    auto elsewhere = std::make_unique<standin::GameServer>();
    const int port = elsewhere->Port();
    elsewhere.reset();
    engine::Device::Change([&](engine::DeviceFacts& facts) {
        facts.services["servers"] = "{\"game_port\": " + std::to_string(port) + "}";
    });
    Start();
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }, 40));
    EXPECT_TRUE(Label("Error", "error_desc").starts_with("The server cannot be reached."));

    Frames(3);

    // Nothing has changed: the same again.
    bool is_back = false;
    // The second box has the same text as the first, so its return is recognised by the message
    // sent when the window has opened, not by its label.
    MsgManager::AddListener("Error_uiwindow:action_open:end",
                            Messenger::TableCallback([&](const Table&) { is_back = true; }));
    EXPECT_TRUE(Touch("Error", "center_btn"));
    ASSERT_TRUE(Until([&] { return is_back; }, 40));

    // On the very port that failed, so that trying again is enough and the client needs no new
    // address.
    elsewhere = std::make_unique<standin::GameServer>(standin::GameOptions{.port = port});
    elsewhere->SetStartTable({"op_new_meta", m_content.MetaTable()});
    EXPECT_TRUE(Touch("Error", "center_btn"));
    EXPECT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_FALSE(Window("Error"));
}

TEST_F(BootTest, ARefusedStartShowsABoxWhoseButtonTriesAgain) {
    // One refusal only: the attempt that the button starts gets the usual answer.
    m_game.SetAnswer("init", standin::Answer{.return_code = 777}, 1);
    Start();
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }));
    // The box offers a single button, so there is nothing to touch here.
    EXPECT_FALSE(Touch("Error", "left_btn"));
    EXPECT_TRUE(Touch("Error", "center_btn"));
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_TRUE(Until([] { return !Window("Error"); }));
}

TEST_F(BootTest, AContentServerThatIsGoneIsToldOfAndWaitedFor) {
    m_content.Publish("ui", {{"a.txt---.force", "a"}});
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    // Both addresses go, or the client could fetch the files from the other one.
    for (int address : {0, 1})
        m_content.Http().SetGone(true, address);
    Start();
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }, 60));
    EXPECT_TRUE(Label("Error", "error_desc").starts_with("The server cannot be reached."));
    EXPECT_FALSE(Manager::GameLua());
    for (int address : {0, 1})
        m_content.Http().SetGone(false, address);
    // Nobody touches the button here. The client has gone on trying by itself and takes the box
    // back once it succeeds.
    EXPECT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_TRUE(Until([] { return !Window("Error"); }));  // it is no longer true
}

// Its bytes arrive again and again, which brings nobody any further.
TEST_F(BootTest, AFileThatNeverArrivesWholeIsToldOf) {
    // Noise keeps the archive at about 4000 bytes or more, so that both faults below fall inside
    // it. Text that packs well could end before them.
    m_content.Publish("ui", {{"a.txt---.force", Noise(4000)}});
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    // The first address delivers a damaged file and the second breaks off halfway, so each brings
    // bytes but neither a usable file.
    m_content.Http().AddFault(
        {.path = "ui.1.zip", .address = 0, .bytes_per_second = 40'000, .corrupt_at = 1000});
    m_content.Http().AddFault(
        {.path = "ui.1.zip", .address = 1, .bytes_per_second = 40'000, .close_after = 2000});
    Start();
    ASSERT_TRUE(Until([] { return Window("Error") != nullptr; }, 60));
    EXPECT_TRUE(Label("Error", "error_desc").starts_with("The server cannot be reached."));
    const size_t asked = m_content.Http().Requests().Size();
    bool is_taken_back = false;
    const auto has_asked_again = [&] {
        // Looked at on every turn and remembered, so even a box that vanishes for a moment between
        // two attempts is noticed.
        is_taken_back |= !Window("Error");
        // At least three further requests, so more than one attempt has failed with the box open.
        return m_content.Http().Requests().Size() > asked + 2;
    };
    ASSERT_TRUE(Until(has_asked_again, 60));  // the attempts are up to ten seconds apart
    EXPECT_FALSE(is_taken_back);
    m_content.Http().ClearFaults();
    EXPECT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_TRUE(Until([] { return !Window("Error"); }));
}

// The files of the old version can't be had any more.
TEST_F(BootTest, AVersionPublishedDuringTheStartIsTheOneThatStarts) {
    m_content.Publish("ui", {{"a.txt---.force", "old"}});
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    m_content.Http().AddFault({.path = "ui.1.zip", .status = 404});
    Start();
    // By now the client is busy with the old version, which is the moment to replace it.
    ASSERT_TRUE(Until([&] { return m_content.Http().Requests().Size() > 1; }));
    m_content.Publish("ui", {{"a.txt---.force", "new"}});
    m_content.Http().ClearFaults();
    // Sent unasked over the connection that is already open; the client has to drop the download
    // it is stuck on.
    m_game.Push({{"op_new_meta", m_content.MetaTable()}});
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    const std::string path = AssetUpdateManager::GetAssetFullName("ui", "a.txt");
    EXPECT_EQ(engine::ReadWholeFile(path), "new");
}

// Told by the server only when it is asked again.
TEST_F(BootTest, TheBoxOfADownloadThatStandsStillHasTheServerAskedAgain) {
    m_content.Publish("ui", {{"a.txt---.force", "old"}});
    // Taken before the new version is published below, so the client is told of the old one
    // although the content server already has both.
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    m_content.Http().AddFault({.path = "ui.1.zip.1700000001", .status = 404});
    m_content.Publish("ui", {{"a.txt---.force", "new"}});
    Start();
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }, 60));
    // Changes only what the server says when asked and pushes nothing, so the new version can
    // reach the client only through the button.
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    EXPECT_TRUE(Touch("Error", "center_btn"));
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_EQ(engine::ReadWholeFile(AssetUpdateManager::GetAssetFullName("ui", "a.txt")), "new");
    EXPECT_TRUE(Until([] { return !Window("Error"); }));
}

TEST_F(BootTest, OnceScriptsRunThatBoxOnlyClosesAndGoesWithTheLoadingScreen) {
    // Unlike in the other tests the start does not wait for this file. The script asks for it, so
    // the download fails when scripts are already running.
    m_content.Publish("ui", {{.key = "a.txt---", .bytes = "late", .packed = false}});
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    m_content.Http().AddFault({.path = "a.txt", .status = 404});
    // The script counts its own starts; a button that started the client anew could not leave the
    // count as it should be.
    m_main =
        "function Main() end function MainInit() starts = (starts or 0) + 1\n"
        "AssetUpdateManager.CheckBaseFile({ui = {'a.txt'}}) ZRUtil.UpdateLoadingProgress(0.5, 1) end";
    Start();
    ASSERT_TRUE(Until([] { return Window("Error") != nullptr; }, 60));
    Frames(20, 0.02);
    EXPECT_TRUE(Touch("Error", "center_btn"));
    ASSERT_TRUE(Until([] { return !Window("Error"); }));
    // The button removed the box but not its cause, so it comes back without anyone asking.
    ASSERT_TRUE(Until([] { return Window("Error") != nullptr; }, 60)) << "the download still stands";
    EXPECT_EQ(Manager::GameLua()->Global("starts").As<int>(), 1);
    EXPECT_FALSE(AssetUpdateManager::IsFinishedBaseUpdate());
    // Ends the login while the file is still missing: the box must go with the loading screen, not
    // wait for the download.
    Manager::GameLua()->RunText("ZRUtil.UpdateIsFinishedLogin()", "login");
    EXPECT_TRUE(Until([] { return !Window("Loading") && !Window("Error"); }));
}

// Its data folder holds a megabyte.
class FullDiskTest : public BootTest {
  protected:
    static void SetUpTestSuite() {
        // The folder comes first, as the disk is mounted on its path, and the teardown goes in the
        // opposite order. One disk serves the whole suite.
        s_folder = new TemporaryFolder, s_disk = new SmallDisk(s_folder->Path(), 1'000'000);
    }
    static void TearDownTestSuite() { delete s_disk, delete s_folder; }
    static inline TemporaryFolder* s_folder;
    static inline SmallDisk* s_disk;
};

TEST_F(BootTest, ARefusedAccountIsAskedForAgain) {
    m_game.SetAnswer("init", standin::Answer{.return_code = 42006}, 1);
    // The delay keeps the first login under way while the second touch arrives.
    m_game.SetAnswer("login", standin::Answer{.delay = 0.2});
    Start();
    ASSERT_TRUE(Until([] { return !Label("AccountLoginPop", "title_lb").empty(); }));
    // With both fields empty the button can't be reached yet.
    EXPECT_FALSE(Touch("AccountLoginPop", "can_login_btn"));
    // An address without a dot after the at sign is turned down with a box. The single login
    // counted at the end shows that it was not sent to the server.
    Type("login_info_root", "email_input", "mira@harbour");
    Type("login_info_root", "password_input", "secret_7");
    EXPECT_TRUE(Touch("AccountLoginPop", "can_login_btn"));
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }));
    EXPECT_TRUE(Touch("Error", "center_btn"));
    ASSERT_TRUE(Until([] { return !Window("Error"); }));
    // A leftover choice of a new game; logging in to an existing account must not pass it on,
    // which the last count checks.
    AccountLoginModel::AccountNewGame = true;  // that was chosen before
    Type("login_info_root", "email_input", "mira@harbour.example");
    EXPECT_TRUE(Touch("AccountLoginPop", "can_login_btn"));
    EXPECT_TRUE(Touch("AccountLoginPop", "can_login_btn"));  // a finger that trembles
    ASSERT_TRUE(Until([] { return Manager::GameLua() != nullptr; }));
    EXPECT_EQ(AccountUtil::AccountEmail(), "mira@harbour.example");
    const auto is_login = [](const standin::GameRequest& request) { return request.command == "login"; };
    // Two touches, one request: the second is ignored while the first is waiting for its answer.
    EXPECT_EQ(m_game.Requests().Count(is_login), 1);
    // Her game goes on.
    const auto is_new = [](const standin::GameRequest& request) {
        return request.Param("new_game_flag") == "1";
    };
    EXPECT_EQ(m_game.Requests().Count(is_new), 0);
}

TEST_F(FullDiskTest, LeavesOnlyTheWayOut) {
    if (!s_disk->IsThere()) GTEST_SKIP() << "the system lets nobody mount a small disk here";
    // Moves the data folder onto the small disk; this has to happen before Start.
    engine::Device::Change([](engine::DeviceFacts& facts) { facts.persistent_folder = s_folder->Path(); });
    // 1,500,000 bytes that are stored unpacked and could not shrink anyway, for a disk of
    // 1,000,000.
    m_content.Publish("ui", {{"noise.bytes---.force", Noise(1'500'000), false}});
    m_game.SetStartTable({"op_new_meta", m_content.MetaTable()});
    Start();
    ASSERT_TRUE(Until([] { return !Label("Error", "error_desc").empty(); }));
    EXPECT_TRUE(Label("Error", "error_desc").starts_with("Your device is full."));
    EXPECT_FALSE(Manager::GameLua());
    // Here the button does not try again, it quits.
    EXPECT_TRUE(Touch("Error", "center_btn"));
    EXPECT_TRUE(engine::Loop::IsQuitting());
}

}  // namespace
}  // namespace game
