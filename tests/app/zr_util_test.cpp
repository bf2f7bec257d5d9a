/*
 * Calls the facade from Lua chunks, as the game's scripts do, and checks what comes back or what
 * it leaves behind. Simple functions are compared by their answers as text; the others are judged
 * by the settings file, the messages sent, the journal of the services, a web view's frame and
 * callbacks, or the log. The fixture describes the classes before it binds them to the script
 * state, and every chunk of a test runs in that one state, so globals set by one chunk are there
 * for the next.
 */
#include "app/zr_util.h"

#include <nlohmann/json.hpp>

#include "client_test.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/describe_core.h"
#include "core/logs/log_manager.h"
#include "folders.h"
#include "platform/engine/asset.h"
#include "platform/engine/describe.h"
#include "platform/script/script_state.h"
#include "platform/services/describe.h"
#include "platform/services/service_journal.h"
#include "platform/services/web_view.h"
#include "platform/toolkit/describe.h"
#include "resources/resource_manager.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Value;

// The facade as the scripts see it.
class ScriptFacade : public ClientTest {
  protected:
    // The classes must be described before BindClasses, which is what makes them known to the
    // scripts.
    ScriptFacade() : state(engine::ScriptLoader{}) {
        engine::DescribeServices();
        DescribeCore();
        DescribeScriptFacade();
        state.BindClasses();
        ConfigUtil::Init();
    }
    // Listeners may hold references to local variables of a test, so they mustn't stay registered
    // for the next one. The script state is a member and is destroyed after this body has run.
    ~ScriptFacade() override { MsgManager::UnInit(); }

    // Gives the first result of the chunk, or an empty value if it returns nothing.
    Value Run(const std::string& chunk) {
        engine::List results = state.RunText(chunk, "test");
        return results.empty() ? Value() : results.front();
    }
    // tostring looks at its first argument only, so an expression with pcall comes out as just
    // "true" or "false", without the error message.
    std::string Text(const std::string& expression) {
        return Run("return tostring(" + expression + ")").As<std::string>();
    }

    engine::ScriptState state;
};

TEST_F(ScriptFacade, AnswersAsDocumented) {
    // Both action ids fit 4000000000 + first * 2^32 + second + third: 5 and 7 give 4000000012, and
    // a 1 in front gives 8294967296, which needs more than 32 bits. "abc_1" has five characters
    // where the pattern asks for six, while the lone bracket is no valid pattern and raises an
    // error. The stream digest gets "message digest" in seven pieces of two characters and must
    // equal the digest of the whole text; an error in the middle of a stream has to reach the
    // caller with its message.
    const std::pair<const char*, const char*> cases[] = {
        {"ZRUtil.GetClientActionId(1, 0, 0)", "8294967296"},
        {"ZRUtil.GetClientActionId(0, 5, 7)", "4000000012"},
        {"ZRUtil.GetDragonModelName(3, 2)", "dragon_3_2"},
        {"ZRUtil.GetMd5('')", "d41d8cd98f00b204e9800998ecf8427e"},
        {"ZRUtil.FilterEmoji('é日😀!')", "é日!"},
        {"ZRUtil.RegexIsMatch('abc_1', '^[0-9a-zA-Z_]{6,15}$')", "false"},
        {"pcall(ZRUtil.RegexIsMatch, 'a', '(')", "false"},
        {"ZRUtil.DecryptString(ZRUtil.EncryptString('secret'))", "secret"},
        {"ZRUtil.StringToUri('http://a/b c')", "http://a/b%20c"},
        {"ZRUtil.AddJsonInt(ZRUtil.AddJsonString('{', 'a', 'b'), 'c', 5)", "{\"a\":\"b\",\"c\":5,"},
        {"ZRUtil.GetVersion()", "1.0"},
        {"ZRUtil.GetCurLanguageString(3)", "portugal"},
        {"ZRUtil.GetCurLanguageString(-1)", "english"},  // whatever the settings say
        {"ZRUtil.GetEnvName()", "dev"},
        {"ZRUtil.IsSceneObjectNull(nil)", "true"},
        {"pcall(ZRUtil.GetFileMd5, '/nowhere')", "false"},
        {"pcall(ZRUtil.GetFileMd5, '/proc/self/status')", "false"},
        {"ZRUtil.GetStreamMd5(('message digest'):gmatch('..?'))", "f96b697d7cb7938d525a2f31aaf161d0"},
        {"select(2, pcall(ZRUtil.GetStreamMd5, function() error('torn') end)):match('fail,error:.*torn') ~= "
         "nil",
         "true"},
    };
    // Has to come before the loop, so that a language is stored when the case with -1 is asked.
    Run("ZRUtil.ModifyField('LanguageId', 2)");
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(Text(expression), expected) << expression;
}

TEST_F(ScriptFacade, SettingsKeepTheirKinds) {
    // A number and a string of the same digits have to stay apart in the file.
    Run("ZRUtil.ModifyField('a', 12) ZRUtil.ModifyField('b', '12') ZRUtil.SetNewAccountInfo(true, 3, 4)");
    // The changes are looked up in the file, so they have to be written before each reading.
    ConfigUtil::Write();
    const JSONObject file(Read("data/config.json"), false);
    EXPECT_TRUE(file["a"].IsNumber());
    EXPECT_TRUE(file["b"].IsString());
    // Here b turns from a string into a number. 2^31 is one more than a signed 32-bit integer can
    // hold, and 0.5 would be lost in any integer.
    Run("ZRUtil.ModifyField('a', 0.5) ZRUtil.ModifyField('b', 2 ^ 31)");
    ConfigUtil::Write();
    const JSONObject numbers(Read("data/config.json"), false);
    EXPECT_EQ(numbers["a"].AsDouble(), 0.5);
    EXPECT_EQ(numbers["b"].AsDouble(), 2147483648.0);
}

TEST_F(ScriptFacade, MessagesCarryWhatTheyAreGiven) {
    std::string heard;
    // Writes down each message as its key, the number of its fields and the fields themselves. The
    // key is captured by value because the pointer is a parameter that is gone when the message
    // comes; the literals it points to remain.
    const auto listen = [&](const char* key) {
        MsgManager::AddListener(key, Messenger::TableCallback([&heard, key](const engine::Table& payload) {
                                    heard += std::string(key) + " " + std::to_string(payload.Size()) + " ";
                                    for (const auto& [name, value] : payload)
                                        heard += name + "=" + value.Describe() + ";";
                                }));
    };
    for (const char* key : {"x:y", "SLGBattle:action_quit_battle", "Loading:action_check_progress"})
        listen(key);
    // A plain text arrives as a table with the one field "str".
    Run("ZRUtil.BroadcastMsgToClient('x:y', 'hi')");
    Run("ZRUtil.BroadcastMsgToClientWithParam('x:y', {a = 1})");
    // The argument doesn't reach this listener: the payload has no fields.
    Run("ZRUtil.EndSLGBattle('dropped')");
    Run("ZRUtil.UpdateLoadingProgress(0.25, 0.5)");
    EXPECT_EQ(heard,
              "x:y 1 str=hi;x:y 1 a=1;SLGBattle:action_quit_battle 0 Loading:action_check_progress 3 "
              "cur_max_progress=0.5;cur_min_progress=0.25;lb_id=62079;");
    // Starts afresh, so that the empty string below means that no message came at all.
    heard.clear();
    BinDatabase::SetLoginOver(true);  // the loading screen is gone and stays away
    Run("ZRUtil.UpdateLoadingProgress(0.25, 0.5)");
    EXPECT_EQ(heard, "");
    // Whatever isn't a table, nil included, is an error for the calling script.
    EXPECT_EQ(Text("pcall(ZRUtil.BroadcastMsgToClientWithParam, 'x:y', 5)"), "false");
    EXPECT_EQ(Text("pcall(ZRUtil.BroadcastMsgToClientWithParam, 'x:y', nil)"), "false");
}

TEST_F(ScriptFacade, ServicesStartInTheirOrder) {
    // Gives the services' events since the last call as "service.event" words. The journal holds
    // one JSON object a line and is removed after reading, so the next call sees only what is new.
    const auto events = [this] {
        std::string all;
        std::istringstream lines(Read("data/service_events.jsonl"));
        for (std::string line; std::getline(lines, line);) {
            const auto event = nlohmann::json::parse(line);
            all += event["service"].get<std::string>() + "." + event["event"].get<std::string>() + " ";
        }
        std::filesystem::remove(folder / "data/service_events.jsonl");
        return all;
    };
    Write("builtin/Config/game_config.json",
          R"({"common": {"settings": {"support_key": "s", "ad_mediation_key": "m"}}, "t": {}})");
    Write("streaming/config/game_config.txt", crypt_compress::Encipher("t"));
    Const::SetContent();
    // The order of the list doesn't matter: crash reports are named last and start first. Naming
    // them twice starts them once, and google_ad shows up as a flag and not as an event.
    Run("ZRUtil.InitSdk({'ai_help', 'google_ad', 'max_sdk', 'bugly', 'bugly'})");
    EXPECT_EQ(events(), "crash_report.start crash_report.handler ad_mediation.start support.start ");
    EXPECT_FALSE(UtilUserData::can_init_audience_network);
    EXPECT_TRUE(UtilUserData::can_init_google_ad);
    // The flag follows the latest list, so an empty one takes it back.
    Run("ZRUtil.BuglyInitParam() ZRUtil.InitSdk({})");
    EXPECT_EQ(events(),
              "crash_report.scene_data crash_report.scene_data crash_report.scene_data "
              "crash_report.scene_data crash_report.scene_data ");
    EXPECT_FALSE(UtilUserData::can_init_google_ad);
}

TEST_F(ScriptFacade, EventListsBecomeCalls) {
    Run(R"(calls = ''
        function heard(event, parameters)
            calls = calls .. event .. ':'
            for name, value in pairs(parameters) do calls = calls .. name .. '=' .. tostring(value) end
            calls = calls .. ' '
        end)");
    // Of the first event just x=5 is left: the second x doesn't replace the first, "date" is no
    // accepted type, and "no" is no integer. The last entry has no event name and makes no call.
    // With one parameter left, the order of pairs, which Lua leaves open, can't change the text.
    Run(R"x(ZRUtil.GetMsgParamsByString('[{"event":"go","params":[["x","int","5"],["x","int","6"],["y","date","1"],'
        .. '["z","int","no"]]},{"event":"stop"},{"params":[]}]', heard))x");
    // Neither an object in place of the list nor an empty text leads to a call.
    Run("ZRUtil.GetMsgParamsByString('{}', heard) ZRUtil.GetMsgParamsByString('', heard)");
    EXPECT_EQ(Text("calls"), "go:x=5 stop: ");
}

TEST_F(ScriptFacade, PagesTalkToTheGame) {
    engine::Device::Change([](engine::DeviceFacts& facts) {
        facts.screen_width = 100;
        facts.screen_height = 200;
        facts.builtin_folder = SOURCE_FOLDER "/content/builtin";
    });
    engine::DescribeToolkit();
    Manager::CreateManagerObj();
    ResourceManager::Init();
    // Its camera sees two units from bottom to top.
    UICameraManeger::GetInstance().Init(&SceneObject::Create("UI_root")->GetTransform());
    SceneObject::Create("page");
    SceneObject::Create("top")->GetTransform().SetLocalPosition({0, 0.5f, 5});
    SceneObject::Create("bottom")->GetTransform().SetLocalPosition({0, -0.5f, 5});
    // Shows the same page twice with different callbacks. The answers below all begin with 1, so
    // the first callback stays in use.
    Run(R"(heard = ''
        local find = SceneObject.Find
        function show(prefix)
            return ZRUtil.GetWebView(find('page'), find('top').transform, find('bottom').transform, 'file:///none',
                function(path, value) heard = heard .. prefix .. path .. '=' .. value .. ' ' end)
        end
        show('1') show('2'))");
    auto* view = engine::Scene::Find("page")->Get<engine::WebView>();
    // The view is used below, so the test can't go on without it.
    ASSERT_TRUE(view);
    // 200 pixels for two units make 100 pixels a unit. The upper mark at 0.5 is 50 pixels below
    // the top edge, the lower one 100 pixels further down, and the width is that of the screen.
    EXPECT_EQ(view->frame, (engine::Rectangle{0, 50, 100, 100}));
    // Links work with and without slashes. In the value a plus becomes a blank and %21 an
    // exclamation mark, other parameters are passed over, and a path such as "other" comes with an
    // empty value though it has a key.
    for (const char* link : {"help:jump?key=a+b%21", "help://open_url?x=1&key=a+b%21", "help:other?key=1"})
        view->Follow(link);
    EXPECT_EQ(Text("heard"), "1jump=a b! 1open_url=a+b! 1other= ");
}

TEST_F(ScriptFacade, AnimationsOfWhatHasNoneAreReported) {
    engine::Transform* root = &SceneObject::Create("Root")->GetTransform();
    SceneObject::Create("Hero", root);
    const engine::LogCapture log;
    // A missing transform is reported in the log.
    Run("ZRUtil.PlayAnimatorClip(nil, 'run')");
    EXPECT_TRUE(log.Contains("GetTrans trans null"));
    Run("ZRUtil.PlayAnimatorClip(SceneObject.Find('Root/Hero').transform, 'run', 0.5)");
    // The count includes the root itself.
    EXPECT_EQ(Text("ZRUtil.GetTransAllNodeCount(SceneObject.Find('Root').transform)"), "2");
}

}  // namespace
}  // namespace game
