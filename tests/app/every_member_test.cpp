/*
 * Calls the members that the client offers its scripts with odd, random and fitting values, and
 * expects the client neither to crash, nor to end, nor to hang. ClassInfo tells which classes,
 * properties and methods there are; the Lua functions of kMain do the calls under pcall, so that
 * an ordinary script error is just text. What calls return is kept by class name in the Lua table
 * known, and later calls get it as receiver or argument. A call may take the managers or the
 * scripts away, so Restart brings them back before the next one.
 */
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <set>

#include "core/bus/manager.h"
#include "core/scripts/lua_manager.h"
#include "platform/script/script_state.h"
#include "platform/system/random.h"
#include "script_test.h"
#include "ui/api/zrui.h"

namespace game {
namespace {

using engine::ClassInfo;
using engine::List;
using engine::Method;
using engine::Value;

// Odd values of every kind, and things of the client that calls gave back.
constexpr const char* kMain = R"(
local gone = SceneObject.Create('gone')
Object.DestroyNow(gone)
local circle = {1, name = 'x'}
circle.circle, circle[2] = circle, circle
local latest  -- the member that was called last, with its arguments
local function call_again()
    local member = latest
    latest = nil
    if member then pcall(member.work, unpack(member, 1, member.count)) end
end
local function destroy(...)
    for i = 1, select('#', ...) do pcall(Object.DestroyNow, (select(i, ...))) end
end
odd = {
    true, false, 0, 1, -1, 2.5, 2^31, -2^63, 2^64, 0/0, 1/0, 9007199254740993LL,
    '', 'a', 'a/b', '../b', 'a\0b', '12', '%s%n', '{"a":[1,{"b":null}]}', '[[1,2],', '(((', '\255\254', ('x'):rep(70000),
    {}, {1, 2, 3}, {a = 1, b = {}}, circle, {'a', 'b'}, print, function() end, function(...) return ... end,
    function() error('odd') end, call_again, destroy, gone, SceneObject.Create('odd'), SceneObject.Create('other').transform,
    Vector3(1, 0/0, 1/0), coroutine.create(function() end), SceneObject, lpeg.P(1),
}
known = {}  -- by class name, the latest ones

local function keep(value)
    if type(value) ~= 'userdata' then return end
    local name = tostring(value):match('^([%w_]+): ')
    if not name then return end
    known[name] = known[name] or {}
    table.insert(known[name], 1, value)
    known[name][5] = nil
end

local function kept(ok, ...)
    for i = 1, select('#', ...) do keep((select(i, ...))) end
    if not ok then return tostring((...)) end
end

local function named(class) return _G[class:match('[^.]+$')] end

function make(class)
    local never_on = SceneObject.Create('never on')
    never_on:SetActive(false)
    for _, object in ipairs({never_on, SceneObject.Create('made')}) do
        kept(pcall(SceneObject.AddComponent, object, class))
    end
    if named(class).new then kept(pcall(named(class))) end
end
function call(class, method, ...)
    latest = {work = named(class)[method], count = select('#', ...), ...}
    return kept(pcall(latest.work, ...))
end
function read(class, name) return kept(pcall(function() return named(class)[name] end)) end
function read_of(thing, name) return kept(pcall(function() return thing[name] end)) end
function write_of(thing, name, value) return kept(pcall(function() thing[name] = value end)) end
)";

// Whatever a script passes to whichever member, the client goes on.
class EveryMember : public ClientTest {
  protected:
    EveryMember() {
        // A member that ends the process ends the test too, and not with success.
        static bool s_watched = std::atexit([] {
                                    // Registered once for the process, whichever test comes first.
                                    // While a test runs s_is_over is false, so an exit() from
                                    // within a call turns into status 1.
                                    if (!s_is_over) _exit(1);
                                }) == 0;
        (void)s_watched;
        // The test before this one left it true.
        s_is_over = false;
        std::filesystem::create_directories(folder / "here/below");
        // Two levels down in the test's own folder, so that an odd path such as '../b' still ends
        // inside it.
        chdir((folder / "here/below").c_str());
        engine::Log::SetPrinted(engine::LogLevel::Exception);
        ComposeWithScript([] { return kMain; });
        Manager::Init();
        Restart();
    }
    ~EveryMember() override {
        ZRUI::SetErrorLevel(ZRUI::Error);
        // From here on, ending the process is ordinary again.
        s_is_over = true;
        engine::Log::SetPrinted(engine::LogLevel::Info);
        chdir("/");
        Manager::UnInit();
        engine::Scene::Clear();
    }

    // Some calls take the host or the managers away.
    void Restart() {
        // Nothing to do while there are scripts. Otherwise m_odd is fetched again too, because its
        // functions and objects belong to the Lua state that made them.
        if (Manager::GameLua()) return;
        if (!Manager::GetManagerObj()) Manager::Init();
        engine::SceneObject::Create("Game")->Add<LuaManager>();
        m_odd = Manager::GameLua()->Global("odd").As<List>();
    }
    // Asks the scripts at the time of the call. They keep the latest four things of a class,
    // newest first; a class of which nothing was kept gives an empty list.
    List Known(const std::string& type) {
        Value all = Manager::GameLua()->Global("known." + type);
        return all.IsNone() ? List() : all.As<List>();
    }
    // Mostly what the parameter takes, so that the call gets somewhere.
    Value Pick(const Method::Parameter& parameter) {
        // A match above 1 counts as fitting. If nothing fits, and otherwise in about one draw of
        // six, the parameter gets just any odd value, so that wrong kinds are passed as well.
        std::vector<const Value*> fitting;
        for (const List* list : {&m_odd, &m_things})
            for (const Value& value : *list)
                if (parameter.match(value) > 1) fitting.push_back(&value);
        if (fitting.empty() || engine::Random::Range(0, 6) == 0) return Any(m_odd);
        return *fitting[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(fitting.size())))];
    }
    // The list must not be empty. Range leaves out its upper bound, so the index runs from 0 to
    // size - 1.
    static const Value& Any(const List& list) {
        return list[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(list.size())))];
    }
    // Runs a global function of kMain by name. Except for make, which drops errors, these return
    // the text of an error the member raised and nothing otherwise. Errors are expected here; just
    // the two texts below fail the test.
    void Call(const char* function, List arguments) {
        Restart();
        // Each description is cut to 60 characters, as one of the odd values is a string of 70000.
        std::string what = function;
        for (const Value& argument : arguments)
            what += " " + argument.Describe().substr(0, 60);
        // Names the culprit of a crash.
        if (std::getenv("SHOW_CALLS")) std::fprintf(stderr, "%s\n", what.c_str());
        List results =
            Manager::GameLua()->Global(function).RawScript()->Call(arguments.data(), arguments.size());
        std::string error = results.empty() ? "" : results[0].Describe();
        EXPECT_EQ(error.find("ran too long"), std::string::npos) << what;
        EXPECT_EQ(error.find("unknown error"), std::string::npos) << what;
    }

    static inline bool s_is_over = false;
    // The table odd of the current scripts. Some of its functions act when a member calls them:
    // call_again repeats the latest call from inside itself, once, since it clears latest first,
    // and destroy destroys what it is given.
    List m_odd;
    List m_things;
};

// A description that forgets whom it is for takes a whole class from the scripts. Controllers and classes
// with a base are also reached by their names.
TEST_F(EveryMember, IsInReach) {
    // Fails for a static method whose class is not for scripts, has no base and no name ending in
    // Ctl.
    for (const ClassInfo* type : ClassInfo::All())
        for (const auto& methods : type->Methods())
            for (const Method* method : methods->overloads)
                EXPECT_TRUE(type->ForScripts() || type->Base() || type->Name().ends_with("Ctl") ||
                            !method->is_static)
                    << type->Name() << "." << method->name;
}

TEST_F(EveryMember, TakesWhateverAScriptPasses) {
    std::vector<const ClassInfo*> classes = ClassInfo::All();
    std::erase_if(classes, [](const ClassInfo* type) { return !type->ForScripts(); });
    // FUZZ_FROM and FUZZ_ROUNDS search further.
    const auto number = [](const char* name, uint64_t usual) {
        const char* text = std::getenv(name);
        return text ? std::strtoull(text, nullptr, 10) : usual;
    };
    // By default rounds 0 to 3. FUZZ_FROM=7 with FUZZ_ROUNDS=1 runs just the round whose seed is
    // 7.
    const uint64_t first = number("FUZZ_FROM", 0), rounds = number("FUZZ_ROUNDS", 4);
    for (uint64_t round = first; round < first + rounds; ++round) {
        engine::Random::Seed(round);
        for (const ClassInfo* type : classes) {
            // Gathered anew for each class, since the calls in between made new things and pushed
            // older ones out.
            m_things.clear();
            for (const ClassInfo* other : classes)
                for (const Value& thing : Known(other->Name()))
                    m_things.push_back(thing);
            // Adds the class to an inactive and to an active object and calls its constructor if
            // it has one, so that the steps below may find receivers.
            if (type->Name() != "Object" && type->Name() != "Component") Call("make", {type->Name()});
            for (const auto& property : type->Properties()) {
                // Static properties are read, by class and by instance, but not written.
                if (property->is_static) Call("read", {type->Name(), property->name});
                for (const Value& thing : Known(type->Name())) {
                    Call("read_of", {thing, property->name});
                    if (!property->is_static) Call("write_of", {thing, property->name, Any(m_odd)});
                }
            }
            for (const auto& methods : type->Methods()) {
                for (const Method* method : methods->overloads) {
                    // Turn 0 passes no parameters, turn 1 one too many, the others the right
                    // number. A method with two parameters gets 0, 3, 2, 2 and 2.
                    for (int turn = 0; turn < 5; ++turn) {
                        List arguments{type->Name(), method->name};
                        // Takes the place before the parameters, which would otherwise all move up
                        // by one.
                        if (method->is_constructor) arguments.emplace_back(nullptr);
                        if (!method->is_static) {
                            List known = Known(type->Name());
                            // Without an instance of the class, an odd value serves as the
                            // receiver.
                            arguments.push_back(known.empty() ? Any(m_odd) : Any(known));
                        }
                        size_t count = turn == 0 ? 0 : method->parameters.size() + (turn == 1);
                        for (size_t i = 0; i < count; ++i)
                            arguments.push_back(i < method->parameters.size() ? Pick(method->parameters[i])
                                                                              : Any(m_odd));
                        Call("call", std::move(arguments));
                    }
                }
            }
            // What the calls left for a later frame happens here, before the next class.
            Frames(2);
        }
    }
}

}  // namespace
}  // namespace game
