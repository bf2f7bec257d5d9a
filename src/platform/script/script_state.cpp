/*
 * Runs scripts in a Lua state that is cut down first: the constructor opens a fixed set of
 * libraries, runs the sandbox text over them and then registers its own load, dofile and print.
 * The allocator, the watch and the native functions share one ScriptCore, whose guards, running
 * and interrupted fields tell whether limits apply, which call is under way and which one has run
 * too long. A second thread times the calls and sets a hook, through which the script's own thread
 * raises the error. Open states stand in one list, so that an object can be looked for in each.
 */
#include "platform/script/script_state.h"

#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <map>
#include <mutex>
#include <thread>

#include "platform/drawing/material.h"
#include "platform/script/marshal.h"
#include "platform/script/sandbox.h"
#include "platform/script/stack_room.h"
#include "platform/system/clock.h"
#include "platform/system/log.h"
#include "platform/system/terminal_write.h"

namespace engine {

namespace {

// Ends calls that run too long, with a script error. That takes a hook, which only the interpreter calls: so
// the compiler stays off, and a library call that doesn't come back ends the client instead.
class Watch {
  public:
    Watch(ScriptCore& core, double limit)
        : m_core(core), m_state(core.state), m_limit(limit), m_thread([this] { Run(); }) {}
    // The flag changes under the lock so that the waiting thread can't miss it. The lock is
    // released before the join, since Run needs it to wake up and finish.
    ~Watch() {
        {
            std::lock_guard hold(m_lock);
            m_ending = true;
        }
        m_wake.notify_all();
        m_thread.join();
    }

    // The mark holds the number of the call it was meant for, so it lapses by itself when another
    // call runs. The test for 0 keeps an idle state, where both are 0, from looking interrupted.
    static bool IsInterrupted(const ScriptCore& core) {
        return core.interrupted != 0 && core.interrupted == core.running;
    }

  private:
    static constexpr std::chrono::milliseconds kTick{50};
    static constexpr std::chrono::seconds kGrace{5};  // for an interrupted call to come back

    static std::string TooLong(const std::string& place) {
        return place + (place.empty() ? "" : ": ") + "the script ran too long";
    }

    // Raised again at every instruction until the client's call has returned, so that pcall can't swallow it.
    [[noreturn]] static void Raise(lua_State* L) {
        // Made at the first raise and reused, so the error keeps naming the place where the script
        // was stopped, not that of a handler which ran on. It lies in the core because lua_error
        // doesn't return to clean up a local string.
        std::string& text = ScriptCore::Of(L).interrupted_text;
        if (text.empty()) text = TooLong(PlaceIn(L));
        lua_pushlstring(L, text.data(), text.size());
        lua_error(L);
        std::abort();
    }

    // The main thread is inside one native call, so the frames of the scripts below it hold still.
    [[noreturn]] void EndClient() const {
        lua_State* L = m_state;
        // A thread that waits in `resume` has the resumed coroutine as its first argument.
        for (int level = 0; level < 200 && lua_isthread(L, 1); ++level)
            L = lua_tothread(L, 1);
        if (ScriptState::BeforeExit) ScriptState::BeforeExit();
        Log::Write(LogLevel::Exception, TooLong(PlaceIn(L, *m_core.loader)));
        // Ends the process without destructors or exit handlers, as the main thread is still
        // inside the call that doesn't come back.
        std::_Exit(EXIT_FAILURE);
    }

    // Runs on the script's own thread, between two instructions, so unlike the watching thread it
    // may read the stack and raise an error.
    static void Interrupt(lua_State* L, lua_Debug*) {
        const ScriptCore& core = ScriptCore::Of(L);
        if (!IsInterrupted(core)) {
            lua_sethook(L, nullptr, 0, 0);  // the call it was meant for has just ended by itself
        } else if (core.guards > 0) {       // else the script has returned, and the client reads its results
            Raise(L);
        }
    }

    void Run() {
        std::unique_lock hold(m_lock);
        uint64_t seen = 0, write = 0;
        auto since = std::chrono::steady_clock::now(), last = since;
        int ticks_overdue = 0;  // counted, not timed: a process that was suspended still gets its grace
        while (!m_wake.wait_for(hold, kTick, [this] { return m_ending; })) {
            uint64_t running = m_core.running;
            auto now = std::chrono::steady_clock::now();
            const auto passed = now - std::exchange(last, now);
            const uint64_t writes = TerminalWrite::Count();
            // A count that is odd and the same as at the last tick means one write still going on.
            // Moving the start by the tick's length keeps the time used as it was: a tick of 50 ms
            // moves it by 50 ms.
            if (std::exchange(write, writes) == writes && writes % 2 == 1) {
                since += passed;  // the reader has paused, which is no time of the script's
            } else if (running != seen) {
                seen = running;
                since = now;
                ticks_overdue = 0;
            } else if (running && std::chrono::duration<double>(now - since).count() > m_limit) {
                // Setting a hook is the one thing allowed while the state runs elsewhere.
                m_core.interrupted = running;
                lua_sethook(m_state, Interrupt, LUA_MASKCOUNT, 1);
                // 5 s of grace at 50 ms a tick are 100 ticks, so the client ends at the 101st
                // overdue tick of the same call. The count starts anew when another call runs.
                if (++ticks_overdue > kGrace / kTick) EndClient();
            }
        }
    }

    ScriptCore& m_core;
    lua_State* m_state;
    double m_limit;
    std::mutex m_lock;
    std::condition_variable m_wake;
    bool m_ending = false;
    // Declared last, so that the lock, the condition and the flag exist before the thread starts
    // to use them.
    std::thread m_thread;
};

// Lua's one way to allocate, resize and free; a new size of 0 frees. Only growth is held against
// the limit, and the null returned there makes Lua raise its memory error.
void* Allocate(void* data, void* place, size_t old_size, size_t size) {
    auto& core = *static_cast<ScriptCore*>(data);
    // Outside a guarded call a memory error would end the program, so the limit doesn't hold there.
    if (core.guards > 0 && size > old_size && core.memory + (size - old_size) > core.most_memory)
        return nullptr;
    void* result = core.allocate(core.allocate_data, place, old_size, size);
    // The difference may wrap, which comes out right: going from 100 to 40 bytes adds 2^64 - 60,
    // that is, takes off 60. After a failed resize the old block is still there, so the count
    // stays.
    if (result || size == 0) core.memory += size - old_size;
    return result;
}

// Functions of the string library that call back into scripts take 8 KB of the thread's stack each time, and
// the virtual machine lets scripts nest some 13,000 of them.
void MakeRoomOnStack() {
    constexpr rlim_t kWanted = 120 << 20;
    rlimit room;
    if (getrlimit(RLIMIT_STACK, &room) != 0 || room.rlim_cur >= kWanted) return;
    // Raises the soft limit only, and no further than the hard one permits. The 13,000 nested
    // calls of 8 KB come to some 102 MB, which fits into the 120 wanted.
    room.rlim_cur = std::min(kWanted, room.rlim_max);
    setrlimit(RLIMIT_STACK, &room);
}

int Print(lua_State* L) {
    int count = lua_gettop(L);
    std::string line;
    lua_getglobal(L, "tostring");
    for (int i = 1; i <= count; ++i) {
        lua_pushvalue(L, count + 1);
        lua_pushvalue(L, i);
        lua_call(L, 1, 1);
        size_t length = 0;
        const char* text = lua_tolstring(L, -1, &length);
        if (i > 1) line += '\t';
        if (text) line.append(text, length);
        lua_pop(L, 1);
    }
    line += '\n';
    // Lives through the write, so that the watch doesn't charge the script for a paused terminal.
    // The calls of tostring are done by then, so their time still counts.
    const TerminalWrite write;
    if (ScriptState::BeforePrint) ScriptState::BeforePrint();
    std::fwrite(line.data(), 1, line.size(), stdout);
    std::fflush(stdout);
    return 0;
}

// Puts an unused thing in the collector's way, which tells when it went through.
int WatchCollector(lua_State* L) {
    ScriptCore& core = ScriptCore::Of(L);
    core.has_collected = true;
    if (!core.state) return 0;  // it closes
    lua_newuserdata(L, sizeof(Box::seal));
    lua_createtable(L, 0, 1);
    lua_pushcfunction(L, WatchCollector);
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    lua_pop(L, 1);
    return 0;
}

// An error with the way that led to it; errors that crossed the client already carry theirs.
int AddTraceback(lua_State* L) {
    const char* text = lua_tostring(L, 1);
    if (!text && luaL_callmeta(L, 1, "__tostring")) text = lua_tostring(L, -1);
    if (!text) text = lua_pushfstring(L, "error of type %s", luaL_typename(L, 1));
    if (std::string_view(text).find("\nstack traceback:") != std::string_view::npos) {
        lua_pushstring(L, text);
        return 1;
    }
    // Level 1 leaves this function itself out of the traceback.
    luaL_traceback(L, L, text, 1);
    return 1;
}

// Text chunks only: compiled ones are not checked by the virtual machine.
int LoadText(lua_State* L) {
    if (lua_isfunction(L, 1)) return luaL_error(L, "load takes a text");
    size_t length;
    const char* source = luaL_checklstring(L, 1, &length);
    const char* name = luaL_optstring(L, 2, source);
    // The mode is fixed to text, so a script's third argument has no effect. On failure nil is
    // moved below the message, the pair that load returns by custom.
    if (luaL_loadbufferx(L, source, length, name, "t")) {
        lua_pushnil(L);
        lua_insert(L, -2);
        return 2;
    }
    if (lua_istable(L, 4)) {
        lua_pushvalue(L, 4);
        lua_setfenv(L, -2);
    }
    return 1;
}

// Pushes the chunk, or an error text. True when there is a chunk.
bool LoadFile(lua_State* L, const ScriptLoader& loader, const char* name) {
    try {
        CalledFrom from(L);
        std::optional<std::string> text = loader.read(name);
        if (!text) {
            std::string reason =
                loader.not_found ? loader.not_found(name) : "\n\tno file '" + std::string(name) + "'";
            lua_pushlstring(L, reason.data(), reason.size());
            return false;
        }
        const std::string chunk = "@" + std::string(name);
        return luaL_loadbufferx(L, text->data(), text->size(), chunk.c_str(), "t") == 0;
    } catch (const std::exception& error) {
        lua_pushstring(L, error.what());
        return false;
    }
}

// Has three outcomes: a chunk is returned for require to run, a list of places is returned so that
// require goes on searching, and other texts, such as a syntax error, are raised at once. A
// not_found function therefore has to begin its text with a line break and a tab.
int SearchModule(lua_State* L) {
    const char* name = luaL_checkstring(L, 1);
    bool loaded = LoadFile(L, *ScriptCore::Of(L).loader, name);
    // A list of places begins so; `require` adds it to its own.
    if (!loaded && std::string_view(lua_tostring(L, -1)).substr(0, 2) != "\n\t") return lua_error(L);
    return 1;
}

int DoFile(lua_State* L) {
    const char* name = luaL_checkstring(L, 1);
    if (!LoadFile(L, *ScriptCore::Of(L).loader, name)) return lua_error(L);
    lua_call(L, 0, LUA_MULTRET);
    // The name still lies at the bottom and the results have replaced the chunk: with one argument
    // and three results the top is 4, and 3 are returned.
    return lua_gettop(L) - 1;
}

std::vector<const ScriptState*>& OpenStates() {
    // Never freed, so that states which end during the program's exit still find the list.
    static auto* s_states = new std::vector<const ScriptState*>;
    return *s_states;
}

}  // namespace

ScriptState::ScriptState(ScriptLoader loader) : m_core(std::make_shared<ScriptCore>()) {
    Material::IsHeldByScripts = IsHeldByAny;
    lua_State* L = luaL_newstate();
    if (!L) throw ScriptError("no memory for a script state");
    m_core->Attach(L);
    // Lua's own allocator is kept because Allocate passes the work on to it. The memory in use is
    // read before the exchange, so that blocks from before are already counted when they are
    // freed.
    m_core->allocate = lua_getallocf(L, &m_core->allocate_data);
    m_core->memory = MemoryBytes();
    lua_setallocf(L, Allocate, m_core.get());
    MakeRoomOnStack();
    StackRoom::Measure();
    luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);

    // The loader lives inside Lua's memory and the registry keeps it there, so the bare pointer in
    // the core holds until the state closes. The finalizer is attached after construction, so it
    // can't run on raw memory.
    auto* kept = static_cast<ScriptLoader*>(lua_newuserdata(L, sizeof(ScriptLoader)));
    new (kept) ScriptLoader(std::move(loader));
    m_core->loader = kept;
    lua_newtable(L);
    lua_pushcfunction(L, [](lua_State* state) {
        static_cast<ScriptLoader*>(lua_touserdata(state, 1))->~ScriptLoader();
        return 0;
    });
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    luaL_ref(L, LUA_REGISTRYINDEX);

    // What isn't listed isn't opened: there is no io library, and ffi is opened separately below,
    // for the sandbox text.
    static constexpr struct {
        const char* name;
        lua_CFunction open;
    } kLibraries[] = {{"", luaopen_base},
                      {LUA_LOADLIBNAME, luaopen_package},
                      {LUA_TABLIBNAME, luaopen_table},
                      {LUA_STRLIBNAME, luaopen_string},
                      {LUA_MATHLIBNAME, luaopen_math},
                      {LUA_DBLIBNAME, luaopen_debug},
                      {LUA_BITLIBNAME, luaopen_bit},
                      {LUA_OSLIBNAME, luaopen_os}};
    for (const auto& library : kLibraries) {
        lua_pushcfunction(L, library.open);
        lua_pushstring(L, library.name);
        lua_call(L, 1, 0);
    }

    // The chunk name matters: the sandbox text recognises its own functions by "=setup" and keeps
    // scripts from reading their upvalues, which hold the real debug library and ffi.
    luaL_loadbuffer(L, kSandbox.data(), kSandbox.size(), "=setup");
    lua_newtable(L);
    const auto give = [L](const char* name, lua_CFunction function) {
        lua_pushcfunction(L, function);
        lua_setfield(L, -2, name);
    };
    lua_pushcfunction(L, luaopen_ffi);
    lua_pushliteral(L, "ffi");
    lua_call(L, 1, 1);
    lua_setfield(L, -2, "ffi");
    give("find_module", SearchModule);
    give("is_ended", [](lua_State* state) {
        lua_pushboolean(state, Watch::IsInterrupted(ScriptCore::Of(state)));
        return 1;
    });
    // The game's own clocks, which step in a replay.
    give("now", [](lua_State* state) {
        lua_pushnumber(state, static_cast<lua_Number>(Time::UnixSeconds()));
        return 1;
    });
    give("clock", [](lua_State* state) {
        const double processor = static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
        lua_pushnumber(state, Time::FrameStep() > 0 ? Time::RealSinceStart() : processor);
        return 1;
    });
    give("has_room", [](lua_State* state) {
        lua_pushboolean(state, StackRoom::HoldsCoroutine());
        return 1;
    });
    lua_call(L, 1, 1);
    const auto take = [L](const char* name) {
        lua_getfield(L, -1, name);
        return luaL_ref(L, LUA_REGISTRYINDEX);
    };
    m_core->make_long = take("make_long");
    m_core->make_unsigned = take("make_unsigned");
    m_core->long_kind = take("is_long");
    lua_pop(L, 1);
    // Opening ffi has entered it in package.loaded, where require would hand it to scripts.
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaded");
    lua_pushnil(L);
    lua_setfield(L, -2, "ffi");
    lua_pop(L, 2);

    lua_pushcfunction(L, AddTraceback);
    m_core->traceback = luaL_ref(L, LUA_REGISTRYINDEX);
    const auto make_weak = [L](const char* mode) {
        lua_createtable(L, 0, 1);
        lua_pushstring(L, mode);
        lua_setfield(L, -2, "__mode");
        return luaL_ref(L, LUA_REGISTRYINDEX);
    };
    const auto make_table = [L](int metatable) {
        lua_newtable(L);
        lua_rawgeti(L, LUA_REGISTRYINDEX, metatable);
        lua_setmetatable(L, -2);
        return luaL_ref(L, LUA_REGISTRYINDEX);
    };
    m_core->weak_values = make_weak("v");
    // Weak values: being listed here doesn't keep a box alive, so an entry goes once scripts have
    // dropped it and the collector has run. CanReach relies on that.
    m_core->objects = make_table(m_core->weak_values);
    m_core->holders = make_table(make_weak("k"));
    // Plants the first one by hand; from then on its finalizer plants the next.
    WatchCollector(L);

    lua_register(L, "print", Print);
    lua_register(L, "LogScriptError", [](lua_State* state) {
        const char* text = lua_tostring(state, 1);
        Log::Error(text ? text : "");
        if (ScriptState::CoroutineFailed) ScriptState::CoroutineFailed(text ? text : "");
        return 0;
    });
    lua_register(L, "LogScriptWarning", [](lua_State* state) {
        const char* text = luaL_checkstring(state, 1);
        // Marks the thread whose place Warn looks up; without it a warning from here could have no
        // place and be dropped.
        const CalledFrom from(state);
        Log::Warning(text);
        ScriptState::Warn(text);
        return 0;
    });
    // These replace the base library's own, which accept byte code and open files by themselves.
    lua_register(L, "load", LoadText);
    lua_register(L, "loadstring", LoadText);
    lua_register(L, "dofile", DoFile);
    // Comes last, so that a constructor which throws earlier leaves no dangling pointer in the
    // list.
    OpenStates().push_back(this);
}

ScriptState::~ScriptState() {
    // Taken off the list first, so that IsHeldByAny doesn't ask a state that is closing.
    std::erase(OpenStates(), this);
    m_core->Close();
}

void ScriptState::BindClasses() {
    for (const ClassInfo* type : ClassInfo::All())
        if (type->ForScripts()) BindClass(m_core->state, *type);
}

List ScriptState::RunFile(const std::string& name) {
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    // Loading happens inside the called function, so a missing file or a syntax error takes the
    // same way as an error of the script.
    lua_pushcfunction(L, DoFile);
    lua_pushlstring(L, name.data(), name.size());
    return CallFunction(L, 1);
}

List ScriptState::RunText(std::string_view text, const std::string& name) {
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    const std::string chunk = "=" + name;
    if (luaL_loadbufferx(L, text.data(), text.size(), chunk.c_str(), "t"))
        throw ScriptError(lua_tostring(L, -1));
    return CallFunction(L, 0);
}

Value ScriptState::Global(std::string_view path) const {
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    // Each round replaces the table on the stack by its member, so "a.b.c" reads a from the
    // globals, then b, then c. Access is raw and runs no metamethods. A step into something that
    // is no table gives an empty value.
    while (true) {
        size_t dot = path.find('.');
        std::string_view name = path.substr(0, dot);
        if (!lua_istable(L, -1)) return {};
        lua_pushlstring(L, name.data(), name.size());
        lua_rawget(L, -2);
        lua_remove(L, -2);
        if (dot == std::string_view::npos) break;
        path = path.substr(dot + 1);
    }
    return ToValue(L, -1);
}

void ScriptState::SetGlobal(const std::string& name, const Value& value) {
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    lua_pushlstring(L, name.data(), name.size());
    PushValue(L, value);
    lua_rawset(L, LUA_GLOBALSINDEX);  // whatever scripts say of new globals
}

void ScriptState::Open(const char* name, int (*open)(lua_State*)) {
    lua_State* L = m_core->state;
    lua_pushcfunction(L, open);
    lua_pushstring(L, name);
    lua_call(L, 1, 1);
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaded");
    // With package and loaded on top, the library lies at -3. It is entered there for require and
    // then set as a global.
    lua_pushvalue(L, -3);
    lua_setfield(L, -2, name);
    lua_pop(L, 2);
    lua_setglobal(L, name);
}

bool ScriptState::CanReach(const Object& object) const {
    lua_State* L = m_core->state;
    if (!L) return false;
    lua_rawgeti(L, LUA_REGISTRYINDEX, m_core->objects);
    PushObjectKey(L, object.GetHandle());
    lua_rawget(L, -2);
    const Box* box = ToBox(L, -1);
    // The key comes from the handle, so the object itself is compared too. A box that scripts have
    // dropped still counts until it is collected.
    const bool holds = box && box->value.RawObject() == &object;
    lua_pop(L, 2);
    return holds;
}

bool ScriptState::IsHeldByAny(const Object& object) {
    return std::ranges::any_of(OpenStates(),
                               [&](const ScriptState* state) { return state->CanReach(object); });
}

size_t ScriptState::MemoryBytes() const {
    // Lua gives whole kilobytes and the rest separately: 1,536,010 bytes come as 1500 and 10.
    return static_cast<size_t>(lua_gc(m_core->state, LUA_GCCOUNT, 0)) * 1024 +
           static_cast<size_t>(lua_gc(m_core->state, LUA_GCCOUNTB, 0));
}

void ScriptState::CollectGarbage() {
    lua_gc(m_core->state, LUA_GCCOLLECT, 0);
}

void ScriptState::SetCallLimit(double seconds) {
    // Ends and joins the old thread before a new one starts, so that no two of them set hooks on
    // one state. A limit of 0 or less leaves the state without a watch.
    m_core->watch.reset();
    if (seconds > 0) m_core->watch = std::make_shared<Watch>(*m_core, seconds);
}

void ScriptState::SetMemoryLimit(size_t bytes) {
    // Affects later growth; what is in use already stays, even if it exceeds the new limit.
    m_core->most_memory = bytes;
}

std::string ScriptState::CallingPlace() {
    return CalledFrom::s_thread ? PlaceIn(CalledFrom::s_thread) : "";
}

void ScriptState::Warn(std::string_view text) {
    if (!Warned) return;
    const std::string place = CallingPlace();
    if (place.empty()) return;
    // Limits a line that warns in a loop with ever new texts.
    constexpr size_t kMostFromOnePlace = 10;
    static auto* s_said = new std::map<std::string, size_t>;
    size_t& said = (*s_said)[place];
    const std::string line = place + ": " + std::string(text);
    // A repeated line returns without being counted. The first 10 different texts from one place
    // are passed on with the count going from 0 to 9, the 11th becomes "and so on" and leaves the
    // count at 11, and later ones stop at the first test.
    if (said > kMostFromOnePlace || !IsFirstTime(line)) return;
    Warned(said++ == kMostFromOnePlace ? (place + ": and so on").c_str() : line.c_str());
}

lua_State* ScriptState::Raw() const {
    return m_core->state;
}

}  // namespace engine
