/*
 * Checks the message bus: who hears a broadcast key, in which order, and how removing, chaining
 * and routing to plugin controllers behave. C++ listeners and the two probe controllers write into
 * s_trace and script listeners into variables of their own, so a test compares texts to see who
 * was called. The fixture describes the probes first, because controllers and their methods are
 * found by name. Script() needs a running host, so StartScripts() has to come before it.
 */
#include "core/bus/msg_manager.h"

#include "core/bus/manager.h"
#include "core/bus/plugin.h"
#include "core/describe_core.h"
#include "core/scripts/lua_manager.h"
#include "engine_test.h"
#include "platform/engine/class_builder.h"

namespace game {
namespace {

using engine::Table;
using engine::Value;

// Shared with the probes, which the bus creates by itself, so a test has no other way to look into
// them. The fixture resets both for each test.
std::string s_trace;
int s_inits;

// Found for the plugin "BusProbe", whose name is completed with "Ctl".
struct BusProbeCtl {
    static void Init() { ++s_inits; }
    void Hear(const Value& payload) { s_trace += "[system:" + payload.TypeName() + "]"; }
    // Handled, but not cut.
    LuaReturn Answer(const Value&) { return {true, false}; }
    // Takes two arguments where a message has one payload, so a broadcast must pass it by.
    void Two(int, int) { s_trace += "[two]"; }
};
void Describe(engine::Class<BusProbeCtl>& c) {
    c.Constructor<>()
        .Static("Init", &BusProbeCtl::Init)
        .Method("Hear", &BusProbeCtl::Hear)
        .Method("Answer", &BusProbeCtl::Answer)
        .Method("Two", &BusProbeCtl::Two);
}

struct WindowProbeCtl : engine::Component {
    // Receives every action of the window, with the action's name inside the table. It is a
    // coroutine, so it takes the table by value and doesn't depend on the sender's copy.
    engine::Step action_execute(Table table) {
        s_trace += "[" + table.Get<std::string>("action") + (table.Has("param") ? "+param]" : "]");
        co_return;
    }
};
void Describe(engine::Class<WindowProbeCtl>& c) {
    c.Base<engine::Component>().Method("action_execute", &WindowProbeCtl::action_execute);
}

class BusTest : public EngineTest {
  protected:
    BusTest() {
        DescribeCore();
        engine::DescribeScriptRuntime();
        engine::DescribeAll<BusProbeCtl, WindowProbeCtl>();
        s_trace.clear();
        s_inits = 0;
        PluginManager::Init();
        PluginManager::HandedIn().find_window = [this](const std::string&, bool force) -> engine::Component* {
            // A window is made only when it is forced; otherwise a message for a closed window
            // finds nobody.
            if (!window && force)
                window = engine::SceneObject::Create("WindowProbe_uiwindow")->Add<WindowProbeCtl>();
            return window.Get();
        };
    }
    ~BusTest() override {
        MsgManager::UnInit();
        PluginManager::UnInit();
        // The function handed in holds this fixture, so it has to go before the fixture does.
        PluginManager::HandedIn() = {};
    }
    void StartScripts(const std::string& main) {
        // Only the main script exists for the loader, and every other name is reported as not
        // found. The text is copied into the functions because they are kept beyond this call.
        LuaManager::SetLoaderSource([main] {
            return engine::ScriptLoader{[main](const std::string& name) -> std::optional<std::string> {
                                            if (name == "Main.lua") return main;
                                            return std::nullopt;
                                        },
                                        nullptr};
        });
        engine::SceneObject::Create("Game")->Add<LuaManager>();
    }
    std::string Script(const std::string& text) {
        // Only the first result is looked at, and a script that returns nothing gives an empty
        // text.
        engine::List results = Manager::GameLua()->RunText(text, "test");
        return results.empty() ? "" : results[0].Describe();
    }

    engine::Ref<WindowProbeCtl> window;
};

TEST_F(BusTest, ABroadcastReachesEverybodyInOrder) {
    StartScripts(R"(
        log = ''
        function hear(name, handled, cut)
            return function(payload) log = log .. name .. (payload and payload.x or '-') .. ' ' return handled, cut end
        end
        MsgManager.AddListener('k:v', hear('a'))
        MsgManager.AddListener('k:v', hear('b', true))
        MsgManager.AddListener('k:v', hear('never'))
        MsgManager.AddListener('cut:me', hear('c', false, true))
        MsgManager.AddListener('cut:me:DEFAULT', hear('d', false, true))
    )");
    auto typed = [](const Table& table) { s_trace += "[typed " + table.Get<std::string>("x") + "]"; };
    MsgManager::AddListener("k:v", Messenger::TableCallback(typed));
    MsgManager::AddListener("k:v", "other:key", true);
    MsgManager::AddListener("other:key",
                            Messenger::TableCallback([](const Table&) { s_trace += "[chained]"; }));
    // The answer tells whether the message was cut, not whether it was handled: "b" handles it and
    // the result is still false.
    EXPECT_FALSE(MsgManager::Broadcast("k:v", Table{{"x", "1"}}));
    // Once "b" has handled the message, later script listeners are skipped, but chained keys and
    // typed listeners still hear it.
    EXPECT_EQ(Script("return log"), "a1 b1 ");
    EXPECT_EQ(s_trace, "[chained][typed 1]");

    // Cut messages still reach chained keys, but nobody typed; the ":DEFAULT" answer replaces the first.
    s_trace.clear();
    MsgManager::AddListener("cut:me", "other:key", true);
    MsgManager::AddListener("cut:me", Messenger::TableCallback(typed));
    EXPECT_TRUE(MsgManager::Broadcast("cut:me", Table{{"x", "2"}}));
    EXPECT_EQ(s_trace, "[chained]");
    s_trace.clear();
    // Asking for an answer leaves the chained key out, unlike the plain broadcast before.
    EXPECT_TRUE(MsgManager::BroadcastWithReturn("cut:me", Table{{"x", "2"}}).m_is_cut);
    EXPECT_EQ(s_trace, "");
}

TEST_F(BusTest, AListenerThatAnotherOneRemovesIsNotCalledAnyMore) {
    StartScripts(R"(
        log = ''
        local function second() log = log .. '2' end
        MsgManager.AddListener('k:v', function() log = log .. '1' MsgManager.LuaRemoveListener('k:v', second) end)
        MsgManager.AddListener('k:v', second)
        MsgManager.AddListener('k:v', function() log = log .. '3' end)
    )");
    // Kept in a variable, because a callback made from such a lambda is only found again through a
    // copy of itself.
    Messenger::Callback removed([] { s_trace += "removed"; });
    MsgManager::AddListener("k:v", Messenger::Callback([&] {
                                MsgManager::RemoveListener("k:v", removed);
                                MsgManager::UnInit();  // takes the list itself along
                            }));
    MsgManager::AddListener("k:v", removed);
    MsgManager::Broadcast("k:v");
    // The first script listener takes out the second while the message is under way, and the third
    // still gets its turn.
    EXPECT_EQ(Script("return log"), "13");
    EXPECT_EQ(s_trace, "");
}

TEST_F(BusTest, TypedListenersKeepToTheirKind) {
    int calls = 0;
    Messenger::Callback callback([&] { ++calls; });
    MsgManager::AddListener("a:b", callback);
    // Adding the same callback twice makes two entries, so one broadcast calls it twice.
    MsgManager::AddListener("a:b", callback);
    MsgManager::Broadcast("a:b");
    // A message with a table is not for a callback without arguments, so the count stays at two.
    MsgManager::Broadcast("a:b", Table());
    EXPECT_EQ(calls, 2);
    // The first listener settles the kind of a key, and another kind is refused loudly.
    EXPECT_THROW(MsgManager::AddListener("a:b", Messenger::TableCallback([](const Table&) {})),
                 engine::ArgumentError);
    // Takes one of the two entries away, so the next broadcast adds a single call.
    MsgManager::RemoveListener("a:b", callback);
    MsgManager::Broadcast("a:b");
    EXPECT_EQ(calls, 3);
    MsgManager::RemoveListener("a:b", callback);
    engine::LogCapture log;
    MsgManager::RemoveListener("a:b", callback);
    EXPECT_TRUE(log.Contains("doesn't know about this event type"));

    // A plain function needs no copy of its callback to be found.
    auto trace = +[] { s_trace += "!"; };
    s_trace.clear();
    // Both callbacks are made from the same function pointer and therefore count as equal, though
    // they are separate objects.
    MsgManager::AddListener("a:b", Messenger::Callback(trace));
    MsgManager::RemoveListener("a:b", Messenger::Callback(trace));
    MsgManager::Broadcast("a:b");
    EXPECT_EQ(s_trace, "");
    EXPECT_EQ(MsgHelper::Action("Loading", ""), "Loading:");
}

TEST_F(BusTest, KeysRouteToTheControllerOfTheHighestType) {
    PluginManager::RegistPlugin("BusProbe", Plugin::SYSTEM);
    PluginManager::RegistPlugin("BusProbe", Plugin::SYSTEM);
    // The second registration is passed over, so the controller is set up once.
    EXPECT_EQ(s_inits, 1);
    MsgManager::Broadcast("BusProbe:Hear");
    MsgManager::Broadcast("BusProbe:Hear", Table());
    MsgManager::Broadcast("BusProbe:Two", Table());
    // A third part in the key keeps it from being routed to the controller.
    MsgManager::Broadcast("BusProbe:Hear:more");
    EXPECT_EQ(s_trace, "[system:none][system:table]");
    EXPECT_TRUE(MsgManager::BroadcastWithReturn("BusProbe:Answer").m_is_handled);

    s_trace.clear();
    PluginManager::RegistPlugin("WindowProbe", Plugin::UI);
    // With false the chained key doesn't force the window, so the broadcast leaves it closed.
    MsgManager::AddListener("start:it", "WindowProbe:action_open", false);
    MsgManager::Broadcast("start:it");
    EXPECT_FALSE(window);
    // Sent directly, the message does create the window. Each bracketed part of the action arrives
    // as "_d_", so tabs with different numbers share one action name.
    MsgManager::Broadcast("WindowProbe:action_tab[12][x]", Table());
    window->Owner().SetActive(false);
    // The window exists but is switched off, and the chained key doesn't wake it.
    MsgManager::Broadcast("start:it");
    EXPECT_EQ(s_trace, "[action_tab_d__d_+param]");
    // An empty action still forces the window, which switches it on again.
    MsgManager::Broadcast("WindowProbe:");
    EXPECT_TRUE(window->Owner().IsActive());
    EXPECT_EQ(s_trace, "[action_tab_d__d_+param][]");

    StartScripts("log = ''");
    PluginManager::RegistPlugin("WindowProbe", Plugin::LUA);
    // Scripts outrank the window now, but they have no table of that name yet, so nothing is
    // called.
    MsgManager::Broadcast("WindowProbe:action_tab[12]");
    // The script's function is found under the full action with its brackets, unlike the window's.
    Script("WindowProbe = {['action_tab[12]'] = function(p) log = log .. 'lua' .. tostring(p) end}");
    MsgManager::Broadcast("WindowProbe:action_tab[12]");
    EXPECT_EQ(Script("return log"), "luanil");
    EXPECT_EQ(PluginManager::GetPlugin("WindowProbe")->GetPluginType(), Plugin::LUA);
}

TEST_F(BusTest, WrongRegistrationsAreNamedAndChangeNothing) {
    StartScripts("f = function() end");
    // All cases run in the same script state and in this order, and what one leaves behind stays
    // for the next. "key not exist" has to come before the cases that do add "k:v". An empty
    // complaint means that nothing may be logged.
    const struct {
        const char* script;
        const char* complaint;
    } cases[] = {
        {"MsgManager.AddListener('', f)", ""},
        {"MsgManager.AddListener('k:v', nil)", "## Register LuaFunction null. ## key = k:v"},
        {"MsgManager.AddListener('k:v', 5)", "[Register LuaFunction type error.] key = k:v  type = number"},
        {"MsgManager.AddListener('k:v', '', true)", "[Register Plugin:Action null.] key = k:v"},
        {"MsgManager.LuaRemoveListener('k:v', nil)", "RemoveListener param error. "},
        {"MsgManager.LuaRemoveListener('k:v', f)", "RemoveListener key not exist: k:v"},
        {"MsgManager.AddListener('k:v', f) MsgManager.LuaRemoveListener('k:v', print)",
         "RemoveListener LuaFunction not exist: k:v"},
        {"MsgManager.RemoveListener('k:v', '')", "RemoveListener param error. "},
        {"MsgManager.RemoveListener('k:v', 'a:b')", "[RemoveListener key not exist]: k:v"},
        {"MsgManager.AddListener('k:v', 'x:y', true) MsgManager.RemoveListener('k:v', 'a:b')",
         "[RemoveListener Plugin:Action not exist]: k:v"},
        {"Manager.RegistPlugin('BusProbe', 1) Manager.RegistPlugin('BusProbe', 1)",
         "[plugin: BusProbe is exist!!"},
        {"Manager.PluginRegister() Manager.PluginRegister()",
         "[RegistPlugin]: plugin of this type has exist. BusProbe , SYSTEM"},
        {"Manager.RegistPlugin('Nobody', 0) Manager.PluginRegister()", "[Plugin System not exist.]: Nobody"},
    };
    for (const auto& test : cases) {
        engine::LogCapture log;
        Script(test.script);
        if (*test.complaint)
            EXPECT_TRUE(log.Contains(test.complaint)) << test.script << "\n" << log.Text();
        else
            EXPECT_EQ(log.Text(), "");
    }
    Manager::ClearPluginHash();

    MsgManager::AddListener("round:trip", "trip:round", true);
    MsgManager::AddListener("trip:round", "round:trip", true);
    // Each key leads to the other, and the circle ends in an error instead of going round for
    // ever.
    EXPECT_THROW(MsgManager::Broadcast("round:trip"), engine::ArgumentError);
}

TEST_F(BusTest, ScriptWaitsAreReportedByTheirSlot) {
    Manager::CreateManagerObj();
    StartScripts(
        "heard = '' function CheckCoroutine(slot) heard = heard .. slot .. ' ' end LuaWaitSeconds.Init()");
    // Slots are given out from 0. The waits are 0.5, 0 and 0.2 seconds, and the third is taken
    // back at once, so slot 2 must never be reported.
    EXPECT_EQ(Script("a, b, c = LuaWaitSeconds.AddWaitSeconds(0.5), LuaWaitSeconds.AddWaitSeconds(0),\n"
                     "LuaWaitSeconds.AddWaitSeconds(0.2) LuaWaitSeconds.RemoveWait(c) return a .. b .. c"),
              "012");
    Frames(1);
    // The wait of 0 seconds is over after one frame, and its slot 1 is given to the new wait.
    EXPECT_EQ(Script("return heard .. LuaWaitSeconds.AddWaitSeconds(9)"), "1 1");
    Frames(10);
    EXPECT_EQ(Script("return heard"), "1 0 ");
    Manager::DestroyManagerObj();
}

TEST_F(BusTest, TheHostTellsScriptsOfItsLife) {
    StartScripts(R"(
        function say(word) MsgManager.LuaBroadcast('said:' .. word) end
        function Main() say('main') end
        function UnInitGame() say('uninit') end
        function OnApplicationPause(paused) say(tostring(paused)) end
        function OnApplicationQuit() say('quit') end
    )");
    std::string words;
    // "Main" ran inside the call that added the host.
    for (const char* word : {"uninit", "true", "false", "quit"})
        MsgManager::AddListenerWithReturn(std::string("said:") + word,
                                          Messenger::ReturnCallback([&words, word] {
                                              words += std::string(word) + " ";
                                              return Value();
                                          }));
    engine::Loop::Pause(true);
    engine::Loop::Pause(false);
    auto* host = engine::Scene::Find("Game")->Get<LuaManager>();
    // UnInit() tells the scripts while they still run. The host itself only goes with the next
    // frame, hence "quit" comes last.
    host->UnInit();
    engine::Scene::Destroy(host);
    Frames(1);
    EXPECT_EQ(words, "true false uninit quit ");
    EXPECT_EQ(Manager::GameLua(), nullptr);
    // Nobody is left to pass the pause on to, and the call has to get by without scripts.
    engine::Loop::Pause(true);
}

}  // namespace
}  // namespace game
