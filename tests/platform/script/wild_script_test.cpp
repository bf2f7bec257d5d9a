/*
 * Feeds harsh scripts to a script state and checks that they end in the expected error or value
 * while the process stays usable. Native functions that scripts may call share one static pointer
 * to the current state with the fixture, so a script can even close the state it runs in. The
 * fixture describes classes first, then builds a state, binds the classes, opens the libraries and
 * adds a looper object. Test bodies pass script text to a helper that folds results and script
 * errors into one string, which they compare with what they expect. Where the process itself is
 * expected to end, the script runs in a child process.
 */
#include <sys/resource.h>
#include <unistd.h>

#include <thread>

#include "engine_test.h"
#include "platform/engine/class_builder.h"
#include "platform/script/libraries.h"
#include "platform/script/looper.h"
#include "platform/script/script_state.h"
#include "platform/system/log.h"

namespace engine {
namespace {

// What scripts can call back through.
struct Relay {
    // Static, because Close is called by scripts and has no fixture at hand. It is null from Close
    // until the next Start, and Run must not be called in between.
    static inline std::unique_ptr<ScriptState> s_state;

    static Value Call(Function<Value(Value)> f, const Value& value) { return f(value); }
    // This and the next functions hand their argument straight back, so what a script receives
    // shows the conversion in both directions. A table that contains itself must come back still
    // containing itself.
    static Table Copy(Table table) { return table; }
    static std::vector<Value> CopyList(std::vector<Value> list) { return list; }
    static std::string Text(std::string text) { return text; }
    // The tests expect -1 to arrive as 4294967295 and 2.7 as 2, while 2^32 is refused.
    static uint32_t Small(uint32_t value) { return value; }
    // The tests expect -2^63 to come through whole, while infinity and 0/0 are refused.
    static int64_t Big(int64_t value) { return value; }
    // Runs while a script of this very state is on the stack; the pointer is null at once, yet the
    // script must be able to finish.
    static void Close() { s_state.reset(); }
    // An int carries no message as a std::exception would, so the script can be told no more than
    // "unknown error".
    static void Throw() { throw 5; }
    // The text is built on the client's side and has to enter the state for f, which is what a
    // state without free memory must refuse.
    static int Fill(const Function<int(std::string)>& f, int size) { return f(std::string(size, 'z')); }
};
void Describe(Class<Relay>& c) {
    // The default lets scripts pass a function alone, as in Relay.Call(f).
    c.Static("Call", &Relay::Call, Defaults(nullptr))
        .Static("Copy", &Relay::Copy)
        .Static("CopyList", &Relay::CopyList)
        .Static("Text", &Relay::Text)
        .Static("Small", &Relay::Small)
        .Static("Big", &Relay::Big)
        .Static("Close", &Relay::Close)
        .Static("Throw", &Relay::Throw)
        .Static("Fill", &Relay::Fill)
        .ForScripts();
}

// The worst that scripts can do ends with an error of theirs, and the client goes on.
class WildScriptTest : public EngineTest {
  protected:
    // The descriptions have to exist before Start binds them. Tests that replace the state call
    // only Start again.
    WildScriptTest() {
        DescribeAll<Relay>();
        DescribeScriptRuntime();
        Start();
    }
    // The static would outlive the fixture. This body runs before the base destructor, so the
    // state goes while the base fixture is still whole.
    ~WildScriptTest() override { Relay::s_state.reset(); }

    // Adds a new "Game" object on each call, so a test that starts again clears the scene first.
    static void Start() {
        Relay::s_state = std::make_unique<ScriptState>(ScriptLoader{});
        Relay::s_state->BindClasses();
        OpenScriptLibraries(*Relay::s_state);
        SceneObject::Create("Game")->Add<ScriptLooper>()->Prepare(*Relay::s_state);
    }
    // Joins the results with spaces, so "return 1, 2" gives "1 2" and a script without results
    // gives an empty string; nil shows as "nothing". A ScriptError becomes "! " and its message.
    // Other exceptions are not caught here and fail the test. The name "test" is what messages
    // such as "test:1:" begin with.
    static std::string Run(const std::string& text) {
        try {
            std::string joined;
            for (const Value& value : Relay::s_state->RunText(text, "test"))
                joined += (joined.empty() ? "" : " ") + value.Describe();
            return joined;
        } catch (const ScriptError& error) {
            // Without a traceback, find gives npos and substr keeps the whole message. Cutting it
            // lets tests compare how a message ends.
            std::string message = error.what();
            return "! " + message.substr(0, message.find("\nstack traceback"));
        }
    }
};

TEST_F(WildScriptTest, EndlessNestingIsAnError) {
    // The scripts nest native calls, coroutines, __tostring handlers, tables, scene objects,
    // schemas and patterns. The one that copies 100000 nested tables raises 'done' itself, so it
    // passes whether or not the copy is refused; what counts is that the process survives.
    static constexpr const char* kCases[] = {
        // Each gsub takes 8 KB of the stack, so that few coroutines fill it.
        "local function f() return string.gsub('x', 'x', coroutine.wrap(f)) end f()",
        "local function f() string.gsub('x', 'x', function()\n"
        "    local ok, e = coroutine.resume(coroutine.create(f)) error(e, 0) end) end f()",
        "local function f() return string.gsub('x', 'x', f) end f()",
        "local again local function deep(n) if n == 0 then return coroutine.wrap(again)() end\n"
        "    return (string.gsub('x', 'x', function() deep(n - 1) end)) end\n"
        "function again() deep(3000) end again()",
        "local function f() return Relay.Call(f) end f()",
        "local function f() return Relay.Call(coroutine.wrap(f)) end f()",
        "local t = setmetatable({}, {__tostring = function(t) return (tostring(t)) end}) tostring(t)",
        "error(setmetatable({}, {__tostring = function(t) return (tostring(t)) end}))",
        "local t = {} for i = 1, 100000 do t = {t} end Relay.Copy(t) error('done')",
        "local p for i = 1, 1e6 do p = SceneObject.Create('x', p).transform end",
        "pb.load(('message A {'):rep(1e5) .. ('}'):rep(1e5))",
        "pb.load(('message A { /*}*/ '):rep(5000) .. ('}'):rep(5000))",
        "lpeg.match(lpeg.P('a')^-1e7, 'a')",
        "lpeg.match(lpeg.P('ab')^(2^30), 'ab')",
        "lpeg.P(-2^31)",
        "lpeg.setmaxstack(2e7) lpeg.match(lpeg.P{lpeg.Cs('(' * lpeg.V(1) * ')') + 'x'}, ('('):rep(1e6) .. "
        "'x' .. "
        "(')'):rep(1e6))",
        "local p = lpeg.P('x') for i = 1, 150 do p = lpeg.Cs(p) end\n"
        "local function f() return lpeg.match(p / f, 'x') end f()",
        "lpeg.match(2^31 - 1, 'a')",
        "local _ = lpeg.P('a') * -2^31",
        "local p = lpeg.P('a') for i = 1, 40 do p = p * p end",
        "local p, g = lpeg.P(2e5), {} for i = 1, 250 do g[i] = p end lpeg.P(g)",
    };
    for (const char* script : kCases) {
        // Only the error mark is compared, since the messages differ from case to case.
        EXPECT_EQ(Run(script).substr(0, 2), "! ") << script;
        // The cases share one state, so this shows that the last error left it fit for the next
        // script.
        EXPECT_EQ(Run("return 1 + 1"), "2") << script;
    }
}

TEST_F(WildScriptTest, PatternsHaveABoundWhereTheStackHasNone) {
    rlimit before{};
    getrlimit(RLIMIT_STACK, &before);
    // Only the soft limit is raised. The system refuses that when the hard limit is lower, and
    // then the test is skipped.
    const rlimit none{RLIM_INFINITY, before.rlim_max};
    if (setrlimit(RLIMIT_STACK, &none) != 0) GTEST_SKIP() << "the system insists on a limit";
    // The threadsafe style runs the test binary anew for the death test, and the new process
    // inherits the limits, so the limit must be lifted before EXPECT_EXIT.
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // in a process that starts without a limit
    // EXPECT_EXIT matches its text against the child's stderr, so the result is written there.
    // _Exit then ends the child without running destructors or exit handlers.
    const auto end_with = [](const std::string& result) {
        std::fputs(result.c_str(), stderr);
        std::_Exit(0);
    };
    for (const char* script : {"lpeg.match(lpeg.P('ab')^(2^30), 'ab')", "lpeg.P(-2^31)"})
        EXPECT_EXIT(end_with(Run(script)), testing::ExitedWithCode(0), "pattern too big") << script;
    // The limit belongs to the whole process and would otherwise carry over to later tests.
    setrlimit(RLIMIT_STACK, &before);
}

TEST_F(WildScriptTest, OddValuesAreErrorsOrComeThroughWhole) {
    // That is 104857600 bytes. The 300 strings of about 1 MB go far beyond it. The single string
    // of 1e8 bytes would just fit by itself, but the state needs room besides the finished text.
    Relay::s_state->SetMemoryLimit(100 << 20);
    // The order matters: the case that loads Wide and Many leaves them in the state for the
    // pb.encode cases after it. Its 1e5 entries take two bytes each, 200000 in all, but stand for
    // 1e5 messages of 5000 fields.
    static constexpr struct {
        const char* script;
        // Pattern results are the position after the match: 390 + 1 + 390 characters give 782, and
        // the 12 characters of 'keyword2999;' give 13.
        const char* result;
    } kCases[] = {
        {"error(setmetatable({}, {__tostring = function() return {} end}))", "! error of type table"},
        {"error()", "! error of type nil"},
        {"Relay.Throw()", "! unknown error"},
        {"return Relay.Small(-1), Relay.Small(4294967295), Relay.Small(2.7)", "4294967295 4294967295 2"},
        {"return pcall(Relay.Small, 2^32)",
         "false invalid arguments to method: Relay.Small: 4294967296 is too large: a whole number of 32 bits "
         "is "
         "expected; it takes (whole number)"},
        {"return Relay.Small(-2), pcall(Relay.Small, 1099511627781LL)",
         "4294967294 false invalid arguments to method: Relay.Small: 1099511627781 is too large"},
        {"return pcall(Relay.Big, 0/0)",
         "false invalid arguments to method: Relay.Big: expected a whole number, got a number; it takes "
         "(whole number)"},
        {"return Relay.Big(-2^63) == -2^63, pcall(Relay.Big, 1/0)",
         "true false invalid arguments to method: Relay.Big: expected a whole number, got a number; it takes "
         "(whole number)"},
        {"return #Relay.Text('a\\0b'), Relay.Copy({['x\\0y'] = 1})['x\\0y']", "3 1"},
        {"local t = {1, 2} t.t = t t[3] = t return Relay.Copy(t).t == t, Relay.CopyList(t)[3] == t",
         "true true"},
        {"local t = {} for i = 1, 1e5 do t['k' .. i] = i end return Relay.Copy(t).k99999", "99999"},
        {"return pcall(Relay.Call, function() coroutine.yield(1) end)", "false"},
        {"return coroutine.wrap(function() return (pcall(Relay.Call, function() coroutine.yield(1) end)) "
         "end)()",
         "false"},
        {"return coroutine.wrap(function() return Relay.Call(function() return coroutine.running() ~= nil "
         "end) end)()",
         "true"},
        {"local t = {} for i = 1, 300 do t[i] = ('x'):rep(1e6 + i) end", "! not enough memory"},
        {"return ('x'):rep(1e8)", "! not enough memory"},
        // A few bytes that stand for gigabytes.
        {"local fields = {} for i = 1, 5000 do fields[i] = 'optional int64 f' .. i .. ' = ' .. i .. ';' end\n"
         "pb.load('message Wide {' .. table.concat(fields) .. '} message Many { repeated Wide w = 1; }')\n"
         "return pcall(pb.decode, 'Many', ('\\10\\0'):rep(1e5))",
         "false the message is too large"},
        {"local t = {} for i = 1, 1e5 do t[i] = {} end return pcall(pb.encode, 'Many', {w = t})",
         "false the message is too large"},
        {"return #pb.encode('Many', {w = {{}}})", "2"},
        {"return pcall(struct.unpack, ('b'):rep(1e6), ('x'):rep(1e6))",
         "false stack overflow (too many results)"},
        {"local name = ('a'):rep(1e4)\n"
         "pb.load(('message ' .. name .. '{'):rep(40) .. ('optional int32 a = 1;'):rep(1e3) .. "
         "('}'):rep(40))",
         "! schema"},
        {"Time.timeScale = 1/0 return Time.timeScale", "100"},
        // Large, but legal.
        {"local function f(n) return n == 0 and 'there' or coroutine.wrap(f)(n - 1) end return f(1000)",
         "there"},
        {"return ('x'):rep(8000):find('(.-)=')", "nothing"},
        {"local value = lpeg.Cmt(lpeg.C(1), function(_, at, letter) return at, letter end)\n"
         "return lpeg.match(#value * lpeg.C(1) * -#lpeg.P('c'), 'ab'), lpeg.match(#value, '')",
         "a nothing"},
        {"return lpeg.match(lpeg.P{#lpeg.S'(' * 1 * lpeg.V(1) * ')' + 'x'}, ('('):rep(390) .. 'x' .. "
         "(')'):rep(390))",
         "782"},
        {"local p = lpeg.P(false) for i = 1, 3000 do p = p + ('keyword' .. i .. ';') end\n"
         "return p:match('keyword2999;'), (lpeg.P('a')^-5e4):match('aaa')",
         "13 4"},
    };
    // The expected text is compared as a prefix, so a long message may be given by its beginning
    // alone.
    for (const auto& test : kCases)
        EXPECT_EQ(Run(test.script).substr(0, std::string_view(test.result).size()), test.result)
            << test.script;
}

// A script that has taken all its memory gets the errors, never the client that calls it.
TEST_F(WildScriptTest, TheClientCanAlwaysCallAFullState) {
    Relay::s_state->SetMemoryLimit(20 << 20);
    // Strings of falling size fill ever smaller gaps until memory runs out. Appending #full makes
    // each string different, since Lua keeps equal strings only once. The loop's own size hides
    // the global function only inside the loop.
    Run("function size(text) return #text end\n"
        "function take() while true do full[#full + 1] = ('x'):rep(piece) .. #full end end\n"
        "function try() for i = 1, 160 do if pcall(Relay.Fill, size, 5e6) then return 'room' end end end\n"
        "full = {} for _, size in ipairs({100000, 1000, 30}) do piece = size pcall(take) end");
    // Fetched when the state is already full, so this step too must work without free memory.
    Function<int(std::string)> size = Relay::s_state->Global("size").As<Function<int(std::string)>>();
    // Empty means that none of the 160 calls found room for 5e6 bytes and that pcall caught each
    // failure.
    EXPECT_EQ(Run("return try()"), "");
    // There is no catch around this: the client must be able to store 1 MB although scripts have
    // used up their limit.
    Relay::s_state->SetGlobal("text", Value(std::string(1 << 20, 'y')));
    try {
        // Either outcome is accepted, the right length or a ScriptError; any other exception fails
        // the test.
        EXPECT_EQ(size(std::string(2 << 20, 'z')), 2 << 20);
    } catch (const ScriptError&) {
    }
    // Dropping full frees the memory, and the length shows that the text stored in the full state
    // arrived whole.
    EXPECT_EQ(Run("full = nil return #text"), std::to_string(1 << 20));
}

TEST_F(WildScriptTest, APatternIsCompiledWholeOrNotAtAll) {
    // Garbage is collected first so that the memory measured next is really in use and the
    // headroom is no larger than intended.
    Run("p, text = lpeg.P(('a'):rep(2e5)), ('a'):rep(2e5) collectgarbage()");
    // Leaves 204800 bytes, enough to run a small script but not to prepare a pattern of 200000
    // characters for matching.
    Relay::s_state->SetMemoryLimit(Relay::s_state->MemoryBytes() + (200 << 10));
    EXPECT_EQ(Run("return pcall(p.match, p, text)"), "false not enough memory");
    Relay::s_state->SetMemoryLimit(100 << 20);
    // Uses the same pattern object again: the failed attempt must not have left it half compiled.
    // 200001 is the position after 200000 matched characters.
    EXPECT_EQ(Run("return p:match(text)"), "200001");
}

TEST_F(WildScriptTest, ReplacedGlobalsHarmOnlyTheirScripts) {
    // From here on, reading or setting an unknown global raises an error in scripts. The client's
    // SetGlobal and Global must not run into these handlers.
    Run("setmetatable(_G, {__newindex = function() error('strict') end, __index = function() error('strict') "
        "end})");
    Relay::s_state->SetGlobal("fresh", Value(5));
    EXPECT_EQ(Run("return fresh"), "5");
    EXPECT_EQ(Relay::s_state->Global("unknown").IsNone(), true);
    // The metatable is removed first, or setting the new global passed would raise 'strict'. The
    // coroutine starts after the names are gone, so waiting and resuming must work without them.
    EXPECT_EQ(Run("setmetatable(_G, nil) for _, name in ipairs({'tostring', 'package', 'debug', 'coroutine', "
                  "'pcall', 'Time',\n"
                  "'dofile', 'error', 'type', 'setmetatable', 'string', 'Looper'}) do _G[name] = nil end\n"
                  "passed = false StartCoroutine(function() WaitSeconds(0.1) passed = true end) return "
                  "SceneObject.Find('Game').name"),
              "Game");
    // These frames have to cover the 0.1 seconds that the coroutine waits.
    Frames(3);
    EXPECT_EQ(Run("return passed"), "true");
    EXPECT_EQ(Run("print('x')").substr(0, 2), "! ");
}

TEST_F(WildScriptTest, TheClientsOwnValuesStayClosed) {
    EXPECT_EQ(Run("return debug.getregistry, debug.sethook, debug.setlocal, newproxy"),
              "nothing nothing nothing nothing");
    // Scripts get the word "locked" in place of the real metatable.
    EXPECT_EQ(Run("return debug.getupvalue(SceneObject.Create, 1), getmetatable(SceneObject.Create())"),
              "nothing locked");
    // Taking __add out of the table that scripts see must not change how patterns add: both + 'c'
    // still works, and matching 'ab' ends at position 3.
    EXPECT_EQ(Run("local operators = getmetatable(lpeg.P(1)) local both = operators.__mul('a', 'b')\n"
                  "operators.__add = nil\n"
                  "return operators.__gc, operators.__index, lpeg.match(both + 'c', 'ab')"),
              "nothing nothing 3");
    // Functions written in scripts stay open to debug: with a set to 5, f gives 5 + 2 = 7, and its
    // second upvalue is still b with 2.
    EXPECT_EQ(Run("local a, b = 1, 2 local function f() return a + b end debug.setupvalue(f, 1, 5) return "
                  "f(), debug.getupvalue(f, 2)"),
              "7 b 2");
    // Errors and callbacks show the native functions that they come from; these must not be had, nor what
    // they hold.
    EXPECT_EQ(Run("local function look()\n"
                  "  for level = 0, 20 do\n"
                  "    local at = debug.getinfo(level, 'Sf')\n"
                  "    if not at then break end\n"
                  "    if at.what == 'C' and at.func then error('a function', 0) end\n"
                  "    for i = 1, 99 do\n"
                  "      local name, value = debug.getlocal(level, i)\n"
                  "      if not name then break end\n"
                  "      if at.what == 'C' or name:sub(1, 1) == '(' then error(name, 0) end\n"
                  "    end\n"
                  "  end\n"
                  "  return true\n"
                  "end\n"
                  "local bytes = ('A'):rep(99) .. 'B'\n"
                  "lpeg.match(lpeg.Cmt(lpeg.C('A')^1, look), bytes) Relay.Call(look)\n"
                  "local function shown() local kept, at = 5, debug.getinfo(1, 'f').func\n"
                  "  return at == shown, select(2, debug.getlocal(1, 1)) end\n"
                  "return shown(), select(2, xpcall(function() debug.getupvalue(look, 'x') end, look))"),
              "true true");
    // A call that is not last in a return list gives only its first value, so the first pcall adds
    // just false. The cut at 21 characters keeps one letter of the last message.
    EXPECT_EQ(Run("return pcall(require, 'string.buffer'), package.searchpath, pcall(debug.getinfo, "
                  "coroutine.create(print), 0, '>f')")
                  .substr(0, 21),
              "false nothing false i");
    // Neither do the functions that stand in for removed ones lead back to these.
    EXPECT_EQ(
        Run("local seen, found = {}, ''\n"
            "local function look(value, path)\n"
            "  if type(value) == 'table' then\n"
            "    if seen[value] then return end seen[value] = true\n"
            "    if rawget(value, 'sethook') or rawget(value, 'cdef') then found = found .. path .. ' ' end\n"
            "    for key, item in pairs(value) do look(item, path .. '.' .. tostring(key)) end\n"
            "  elseif type(value) == 'function' and not seen[value] then\n"
            "    seen[value] = true\n"
            "    for i = 1, 60 do local name, item = debug.getupvalue(value, i)\n"
            "      if not name then break end look(item, path .. '^' .. name) end\n"
            "  end\n"
            "end\n"
            "look(_G, '') return found"),
        "");
}

// Scripts close their own state, from any depth, and go on to their end.
TEST_F(WildScriptTest, AStateClosedByItsScriptLastsUntilTheScriptIsOver) {
    // Closes the state at top level, inside a native callback, inside a coroutine with a
    // collection right after, and before an error.
    static constexpr const char* kCases[] = {
        "Relay.Close() return Relay.Text('still here')",
        "return Relay.Call(function() Relay.Close() return Relay.Text('still here') end)",
        "return coroutine.wrap(function() Relay.Close() collectgarbage() return Relay.Text('still here') "
        "end)()",
        "Relay.Close() error('still here', 0)",
    };
    for (const char* script : kCases) {
        std::string result = Run(script);
        EXPECT_NE(result.find("still here"), std::string::npos) << script << result;
        // Together with the text found above, this shows that the state was given up while its
        // script still ran to the end.
        EXPECT_EQ(Relay::s_state, nullptr);
        // The old Game object and its looper belong to the closed state, so they go before Start
        // adds new ones.
        Scene::Clear();
        Start();
    }
}

TEST_F(WildScriptTest, ACallThatRunsTooLongEndsWhateverItDoes) {
    Relay::s_state->SetCallLimit(0.1);
    // The endless loops sit where an error could be swallowed: under pcall, in an error handler,
    // in a coroutine, in nested calls. The script that closes the state must stay last, as Run
    // needs a state for the next one.
    static constexpr const char* kCases[] = {
        "while true do pcall(error) end",
        "xpcall(function() while true do end end, function() while true do end end)",
        "coroutine.wrap(function() while true do end end)()",
        "Relay.Call(function() while true do pcall(Relay.Call, function() while true do end end) end end)",
        "Relay.Close() while true do end",
    };
    for (const char* script : kCases)
        EXPECT_EQ(Run(script).substr(0, 2), "! ") << script;
    // The last script left no state behind, and the limit has to be set again on the new one.
    Scene::Clear();
    Start();
    // The other coroutines of that frame have their turn in the next.
    Relay::s_state->SetCallLimit(0.1);
    // Five coroutines wait for a frame and the second then loops forever, so count must reach 4.
    Run("count = 0 for i = 1, 5 do StartCoroutine(function() WaitFrames() if i == 2 then while true do end "
        "end count = count + 1 end) end");
    // Created before the frames run, because the error arises there and reaches the log, not a
    // caller of Run.
    const LogCapture log;
    Frames(3);
    EXPECT_EQ(Run("return count"), "4");
    EXPECT_TRUE(log.Contains("test:1: the script ran too long")) << log.Text();
}

TEST_F(WildScriptTest, WaitingForTheReaderOfTheOutputIsNoTimeOfTheScripts) {
    // Shorter than the 1.5 seconds the reader sleeps, so the first script would fail if waiting
    // counted.
    Relay::s_state->SetCallLimit(1);
    // Sends buffered text to the real output before the descriptor is turned to the pipe.
    std::fflush(stdout);
    const std::pair<int, std::string> outputs[] = {{STDOUT_FILENO, "print"},
                                                   {STDERR_FILENO, "LogScriptError"}};
    for (const auto& [output, write] : outputs) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const int before = dup(output);
        dup2(ends[1], output);
        // Leaves the redirected descriptor as the only write end, so that restoring it later ends
        // the reader's loop.
        close(ends[1]);
        std::thread reader([from = ends[0]] {
            usleep(1'500'000);  // a pager that shows its first page
            char bytes[4096];
            while (read(from, bytes, sizeof bytes) > 0) {
            }
        });
        // 200000 bytes are more than a pipe usually holds (64 KB on Linux), so the write blocks
        // until the reader wakes.
        const std::string waited = Run(write + "(('x'):rep(2e5)) return 'written'");
        // The time the script itself spends must still count, or this loop would never end.
        const std::string endless = Run("while true do " + write + "('x') end");
        // Closes the last write end, so read returns 0 and the thread finishes. It has to come
        // before join, which would otherwise wait forever.
        dup2(before, output);
        close(before);
        reader.join();
        close(ends[0]);
        // Checked only after the output is restored, so that a failure message does not go into
        // the pipe.
        EXPECT_EQ(waited, "written") << write;
        EXPECT_TRUE(endless.ends_with("the script ran too long")) << endless;
    }
}

TEST_F(WildScriptTest, ALibraryCallThatDoesNotComeBackEndsTheClientAndSaysWhere) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // Both matches backtrack inside a single library call, with the work about doubling for each
    // further 'a' of the 60. Both calls stand on the second line of their script, which is where
    // the expected "test:2:" comes from.
    static constexpr const char* kCases[] = {
        "\nlocal at = ('a'):rep(60):find(('a?'):rep(60) .. ('a'):rep(60))",
        "StartCoroutine(function()\n"
        "lpeg.match(lpeg.P{'a' * lpeg.V(1) * 'b' + 'a' * lpeg.V(1) * 'c' + 'a'}, ('a'):rep(60)) end)",
    };
    Relay::s_state->SetCallLimit(0.1);
    // Run gives no error text here: the child process must end with code 1 and name the script
    // line on stderr.
    for (const char* script : kCases)
        EXPECT_EXIT(Run(script), testing::ExitedWithCode(1), "test:2: the script ran too long") << script;
}

}  // namespace
}  // namespace engine
