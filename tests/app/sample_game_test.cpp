/*
 * Plays the sample game from its scripts and windows, with a folder of its own for saved games. A
 * coroutine runs one night and leaves its closing words in the global result, which stays empty
 * until then. Press sends the message of a button and lets 0.2 seconds pass, and Shown reads the
 * lines that a window then has. End followed by Start is the player leaving and coming back:
 * scripts, scene and session go, the files in the folder stay, and the next Start picks them up.
 */
#include <sys/stat.h>

#include <algorithm>

#include "app/sequences.h"
#include "app/window_text.h"
#include "client_test.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/scripts/lua_manager.h"
#include "folders.h"
#include "platform/engine/screen.h"
#include "platform/script/script_state.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

// The game that comes with the client, without its servers.
class SampleGameTest : public ClientTest {
  protected:
    SampleGameTest() {
        static const bool s_composed = (ComposeClient(), true);
        (void)s_composed;
        // The second folder may bring files that the first has too, hence the overwriting.
        for (const char* assets : {"/content/builtin", "/content/packages/ui"})
            std::filesystem::copy(
                std::string(SOURCE_FOLDER) + assets, folder / "builtin",
                std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        engine::Screen::SetResolution(750, 1334, true);
        LuaManager::SetLoaderSource([] {
            return engine::ScriptLoader{
                [](std::string name) -> std::optional<std::string> {
                    // The night waits for buttons over many frames, so it has to run in a
                    // coroutine.
                    if (name == "Main.lua")
                        return "StartCoroutine(function() result = require('harbour').PlayOneNight() end)";
                    if (!name.ends_with(".lua")) name += ".lua";
                    return engine::ReadWholeFile(SOURCE_FOLDER "/content/packages/lua/" + name);
                },
                nullptr};
        });
        Start();
    }
    ~SampleGameTest() override { End(); }
    // The player is set before the script starts, since the oil paid for is counted for each
    // player apart.
    void Start(int32_t player = 0) {
        Manager::Init();
        BinDatabase::SetUserId(player);
        engine::SceneObject::Create("Game")->Add<LuaManager>();
        Frames(10, 0.02);
    }
    static void End() {
        Manager::UnInit();
        engine::Scene::Clear();
        Session::End();
    }
    void Press(const std::string& button) {
        MsgManager::Broadcast(button);
        Frames(10, 0.02);
    }
    // Empty when the window isn't there, so a test that takes a line by its index needs the window
    // open.
    static std::vector<std::string> Shown(const char* window) {
        const engine::Transform* place = WindowManager::GetPluginTrans(window, false);
        return place ? WindowText(place->Owner(), {}).lines : std::vector<std::string>();
    }
    static std::string Result() { return Manager::GameLua()->Global("result").Or<std::string>(""); }
};

TEST_F(SampleGameTest, ANightWithoutLampsEndsAndIsInTheLogbook) {
    EXPECT_NE(Shown("harbour")[1].find("Light the north lamp"), std::string::npos) << Shown("harbour")[1];
    // Twelve waits make the night. Before the last one only eleven hours are over, so the newest
    // entry in the logbook is that of hour 11 and the result is still empty.
    for (int hour = 1; hour <= 12; ++hour) {
        EXPECT_EQ(Result(), "") << "hour " << hour;
        if (hour == 12) {
            // The list stands below its buttons, with the last entries in view.
            Press("harbour:action_log_btn");
            const std::vector<std::string> lines = Shown("logbook");
            ASSERT_GT(lines.size(), 3u);
            EXPECT_NE(lines[0].find("The logbook"), std::string::npos);
            EXPECT_NE(lines[1].find("Earlier"), std::string::npos);
            EXPECT_NE(lines.back().find("Hour 11."), std::string::npos) << lines.back();
            Press("logbook:action_close_btn");
        }
        Press("harbour:action_wait_btn");
    }
    Frames(100, 0.02);
    EXPECT_EQ(Result(),
              "Dawn. Ships at the quay: 0, gone elsewhere: 7, raiders beaten: 0. Coins in the tin: 0.");
}

TEST_F(SampleGameTest, ANightGoesOnWhereThePlayerLeft) {
    const auto shows = [](const char* text) {
        return std::ranges::any_of(Shown("harbour"),
                                   [&](const std::string& line) { return line.find(text) != line.npos; });
    };
    Press("harbour:action_wait_btn");
    Press("harbour:action_north_btn");
    // The first round looks at the night as it was played, the other two at what a restart read
    // back, the last of them after a second restart.
    for (int start = 1; start <= 3; ++start) {
        EXPECT_TRUE(shows("hour 1 of 12    oil 5    coins 0")) << start;
        EXPECT_TRUE(shows("Put out north")) << start;
        EXPECT_FALSE(shows("Light the north lamp")) << "the keeper says it once";
        EXPECT_TRUE(shows("The old keeper")) << start;
        End();
        Start();
    }
}

TEST_F(SampleGameTest, ASavedGameThatCannotBeReadIsNotBegunAnew) {
    Press("harbour:action_wait_btn");
    End();
    const std::string file = folder / "data/saved.json", kept = folder / "kept";
    std::filesystem::rename(file, kept);
    ASSERT_EQ(mknod(file.c_str(), S_IFSOCK | 0600, 0), 0);  // fails every read, for root too
    const engine::LogCapture log;
    Start();
    EXPECT_TRUE(log.Contains("saved.json is there, but can't be read")) << log.Text();
    EXPECT_TRUE(Shown("harbour").empty());
    End();
    // The rename puts the old file in the place of the socket. Hour 1 then shows that the failed
    // start cost the player nothing.
    std::filesystem::rename(kept, file);
    Start();
    EXPECT_TRUE(std::ranges::any_of(
        Shown("harbour"), [](const std::string& line) { return line.find("hour 1 of 12") != line.npos; }));
}

TEST_F(SampleGameTest, LongNumbersAreReadWithAllTheirDigits) {
    Manager::GameLua()->RunText(R"(
        local Json = require('json')
        local same = {}
        for digits in ('9007199254740993 9223372036854775807 9223372036854775808 18446744073709551615 ' ..
                       '18446744073709551616 -9007199254740993 -9223372036854775808'):gmatch('%S+') do
            local number = Json.Value(digits)
            table.insert(same, type(number) == 'number' and 'rounded' or tostring(Json.Text(number) == digits))
        end
        -- The largest signed number, which servers send for "never", counts on below 0.
        table.insert(same, tostring(1 - Json.Value('9223372036854775807') < 0))
        result = table.concat(same, ' '))",
                                "test");
    // 9007199254740993 is 2 to the 53rd plus 1, the first whole number that a double can't hold.
    // Up to 18446744073709551615, the largest of 64 bits, the digits must survive; one more comes
    // back as a plain number, rounded, and so does -9223372036854775808.
    EXPECT_EQ(Result(), "true true true true rounded true rounded true");
}

TEST_F(SampleGameTest, AWindowServesWhoeverOpenedItLast) {
    const auto depth = [](const char* window) {
        return UICameraManeger::GetInstance().GetUICameraByWindow(window)->depth;
    };
    // Both offers are for the one window mole. The later Open wins its button, so only sword is
    // heard, and it raises the window above the harbour.
    Manager::GameLua()->RunText(R"(
        local Window = require('window')
        result = ''
        local function offer(what)
            return Window.New('mole', {begin = function() result = result .. what end})
        end
        local shield, sword = offer('shield '), offer('sword ')
        shield:Open()
        sword:Open())",
                                "test");
    Press("mole:action_begin_btn");
    EXPECT_EQ(Result(), "sword ");
    EXPECT_GT(depth("mole_uiwindow"), depth("harbour_uiwindow"));
    Manager::GameLua()->RunText("require('window').New('harbour'):Open()", "test");
    EXPECT_GT(depth("harbour_uiwindow"), depth("mole_uiwindow"));

    // A button for which the last opener brings no function keeps its own.
    Manager::GameLua()->RunText(R"(
        result = ''
        require('window').New('mole', {fire = function() result = result .. 'fire ' end}):Open())",
                                "test");
    Press("mole:action_begin_btn");
    Press("mole:action_fire_btn");
    EXPECT_EQ(Result(), "sword fire ");
}

TEST_F(SampleGameTest, ClosedWindowsMayBeGone) {
    Press("harbour:action_log_btn");
    Press("logbook:action_close_btn");
    // The window's object goes while the script may still know it. Another press on its close
    // button must do no harm, and the next opening has to show what was written in between.
    WindowManager::RemoveWindow("logbook_uiwindow");
    Press("logbook:action_close_btn");
    Manager::GameLua()->RunText("require('logbook').Write('Somebody talks.')", "test");
    Press("harbour:action_log_btn");
    EXPECT_NE(Shown("logbook").back().find("Somebody talks."), std::string::npos);
}

TEST_F(SampleGameTest, WhatWasPaidForArrivesOnceAndStays) {
    // Takes the count of purchases so far, not a new purchase. The table is set before the message
    // that tells the script of it; then the oil is cut out of its line, up to the next double
    // space, so that "oil 5    coins 0" gives "oil 5".
    const auto oil = [&](const char* granted) {
        BinDatabase::AddTable("bought_goods", 1, granted, 0, 0);
        MsgManager::BroadcastToLua("user:action_delay_purchase_successs", "uid:0,gem_num:200");
        Frames(10, 0.02);
        for (const std::string& line : Shown("harbour"))
            if (const size_t at = line.find("oil "); at != std::string::npos && line.find("coins") > at)
                return line.substr(at, line.find("  ", at) - at);
        return std::string();
    };
    EXPECT_EQ(oil("{}"), "oil 6");
    // One purchase is worth 4 oil, from 6 to 10, and telling of it twice adds nothing.
    EXPECT_EQ(oil(R"({"10gems66": 1})"), "oil 10");
    EXPECT_EQ(oil(R"({"10gems66": 1})"), "oil 10");
    Press("harbour:action_north_btn");
    End();
    Start();
    // Lighting the lamp took 1, from 10 to 9, and after a restart the first purchase isn't paid
    // out again; the second one makes 13.
    EXPECT_EQ(oil(R"({"10gems66": 1})"), "oil 9");
    EXPECT_EQ(oil(R"({"10gems66": 2})"), "oil 13");
    End();
    // A file cut off in the middle. What was bought must still arrive: 13 as before.
    Write("data/saved.json", R"({"paid_oi)");
    Start();
    EXPECT_EQ(oil(R"({"10gems66": 2})"), "oil 13");

    // Somebody else plays on the same device.
    End();
    Start(7);
    // Player 7 has a count of his own, 5 and then 9 with one purchase, while player 0 finds his 13
    // again afterwards.
    EXPECT_EQ(oil("{}"), "oil 5");
    EXPECT_EQ(oil(R"({"10gems66": 1})"), "oil 9");
    End();
    Start();
    EXPECT_EQ(oil(R"({"10gems66": 2})"), "oil 13");

    // As earlier versions saved it.
    End();
    Write("data/saved.json", R"({"barrels": 2, "paid_oil": 3})");
    Start(7);
    EXPECT_EQ(oil(R"({"10gems66": 2})"), "oil 9");
    End();
    Start(8);
    EXPECT_EQ(oil(R"({"10gems66": 1})"), "oil 6") << "the count of all, his own barrel among them";
    EXPECT_EQ(oil(R"({"10gems66": 2})"), "oil 10");
}

}  // namespace
}  // namespace game
