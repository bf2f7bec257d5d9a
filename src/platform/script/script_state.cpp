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
#include <unordered_set>

#include "platform/drawing/material.h"
#include "platform/script/marshal.h"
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
    ~Watch() {
        {
            std::lock_guard hold(m_lock);
            m_ending = true;
        }
        m_wake.notify_all();
        m_thread.join();
    }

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
        std::_Exit(EXIT_FAILURE);
    }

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
    std::thread m_thread;
};

void* Allocate(void* data, void* place, size_t old_size, size_t size) {
    auto& core = *static_cast<ScriptCore*>(data);
    // Outside a guarded call a memory error would end the program, so the limit doesn't hold there.
    if (core.guards > 0 && size > old_size && core.memory + (size - old_size) > core.most_memory)
        return nullptr;
    void* result = core.allocate(core.allocate_data, place, old_size, size);
    if (result || size == 0) core.memory += size - old_size;
    return result;
}

// Functions of the string library that call back into scripts take 8 KB of the thread's stack each time, and
// the virtual machine lets scripts nest some 13,000 of them.
void MakeRoomOnStack() {
    constexpr rlim_t kWanted = 120 << 20;
    rlimit room;
    if (getrlimit(RLIMIT_STACK, &room) != 0 || room.rlim_cur >= kWanted) return;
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
    luaL_traceback(L, L, text, 1);
    return 1;
}

// Text chunks only: compiled ones are not checked by the virtual machine.
int LoadText(lua_State* L) {
    if (lua_isfunction(L, 1)) return luaL_error(L, "load takes a text");
    size_t length;
    const char* source = luaL_checklstring(L, 1, &length);
    const char* name = luaL_optstring(L, 2, source);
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
    return lua_gettop(L) - 1;
}

// The sandbox. Scripts come over lines that can be taken, so all that they hold must be harmless in hostile
// hands:
//
// - base: works on values alone. Metatables of the client's userdata are locked, load takes no byte
//   code (nobody checks it), and setfenv changes nothing that the client's functions need: they keep it
//   in locals. collectgarbage harms only scripts, whose memory has a limit. newproxy is gone: its
//   finalizers would run in the middle of anything.
// - package: require asks the client's loader. What opens files or libraries by itself is gone
//   (loadlib, searchpath, the other loaders), and so is what lies ready for require: "string.buffer"
//   writes anywhere in memory and makes pointers of bytes. table.new and table.clear only make and
//   empty tables.
// - string: a match can't be interrupted; one that doesn't come back ends the client (see Watch), which a
//   script may do anyway. What dump gives, nothing takes.
// - table, math, bit: values alone; what calls back into scripts can be interrupted there.
// - coroutine: those that resume each other end before the machine's stack does.
// - debug: looks at functions of scripts only. The locals of native ones are bare pointers, their
//   upvalues the client's own records, and some must not be called by hand; so a look at the stack
//   doesn't give them.
// - os: clocks and dates.
// - ffi: only the few lines below have it. The 64-bit integers that come of it are plain values.
// - struct: stays within the texts that it is given.
// - pb: measures schemas and messages before they cost too much; see there.
// - lpeg: sizes, stack and memory are checked before each call; see lpeg_library.cpp. What happens inside a
//   call can't be guarded from outside, and ends the client: a match or a grammar check that doesn't come
//   back, and captures nested by the million (stack overflow).
//
// The client's own classes take only the very userdata that it has made (ToBox).
constexpr char kSetUp[] = R"(
local ffi, loader, is_ended, now, clock, has_room = ...
local real = os
os = {
    clock = clock, difftime = real.difftime,
    time = function(moment) if moment then return real.time(moment) end return now() end,
    date = function(format, moment) return real.date(format, moment or now()) end,
}
package.loaded.os = os
package.loadlib, package.searchpath, package.cpath, package.path = nil, nil, '', ''
package.loaders = {package.loaders[1], loader}
for name in pairs(package.preload) do
    if name ~= 'table.new' and name ~= 'table.clear' then package.preload[name] = nil end
end
loadfile = nil
newproxy = nil

-- The constants of a class stand behind it, where nobody can change them; a walk over the class meets them too.
local entries, metatable, get, kind = pairs, getmetatable, rawget, type
function pairs(t)
    local meta = metatable(t)
    local constants = kind(meta) == 'table' and get(meta, '=constants')
    if not constants then return entries(t) end
    local members = {}
    for name, value in entries(constants) do members[name] = value end
    for name, value in entries(t) do members[name] = value end
    return entries(members)
end

-- Ids have more digits than Lua shows by itself.
local text_of, format, pick, unpacked = tostring, string.format, select, unpack
local function is_whole(value)
    return kind(value) == 'number' and value % 1 == 0 and value >= -2^63 and value < 2^63
end
function tostring(value) return is_whole(value) and format('%d', value) or text_of(value) end
local function is_id(value) return is_whole(value) and (value >= 1e14 or value <= -1e14) end
function string.format(text, ...)
    local count = pick('#', ...)
    for i = 1, count do
        if is_id((pick(i, ...))) then
            local values = {...}
            for j = i, count do
                if is_id(values[j]) then values[j] = format('%d', values[j]) end  -- serves as a number too
            end
            return format(text, unpacked(values, 1, count))
        end
    end
    return format(text, ...)
end
local concat, find, try = table.concat, string.find, pcall
function table.concat(list, between, from, to)
    local is_joined, text = try(concat, list, between, from, to)
    if not is_joined then return concat(list, between, from, to) end  -- the error tells the caller's place
    if not find(text, 'e+1', 1, true) then return text end  -- no number was shortened
    local texts = {}
    for i = from or 1, to or #list do texts[i] = is_id(list[i]) and format('%d', list[i]) or list[i] end
    return concat(texts, between, from or 1, to or #list)
end

local full, type, error, number, byte = debug, type, error, tonumber, string.byte
local function of_script(f)
    if type(f) ~= 'function' then return false end
    local info = full.getinfo(f, 'S')
    return info.what ~= 'C' and info.source ~= '=setup' and info.source ~= '=index'  -- those hold the real ones
end
-- Coroutine, function or level, and the argument after it. Levels count the function that calls this one too.
local running = coroutine.running
local function target(thread, of, argument)
    if type(thread) ~= 'thread' then thread, of, argument = nil, thread, of end
    if type(of) ~= 'function' then
        of = number(of) or error('function or level expected', 3)
        if not thread or thread == running() then thread, of = nil, of + 2 end
    end
    return thread, of, argument
end
local function info_of(thread, of, what)
    if thread then return full.getinfo(thread, of, what) end
    local info = full.getinfo(of, what)
    return info
end
debug = {
    traceback = full.traceback,
    getinfo = function(...)
        local thread, of, what = target(...)
        what = what or 'flnSu'
        if type(what) ~= 'string' or find(what, '[^flnSuL]') then error('invalid option', 2) end
        local info = info_of(thread, of, what)
        if info and type(of) ~= 'function' and not of_script(info.func) then info.func = nil end
        return info
    end,
    getlocal = function(...)
        local thread, of, index = target(...)
        if type(of) == 'function' then return full.getlocal(of, index) end
        local info = info_of(thread, of, 'f')
        if not info then error('level out of range', 2) end
        if not of_script(info.func) then return nil end
        local name, value
        if thread then name, value = full.getlocal(thread, of, index)
        else name, value = full.getlocal(of - 1, index) end
        if name and byte(name) ~= 40 then return name, value end
    end,
    getmetatable = getmetatable, setmetatable = setmetatable, getfenv = getfenv, setfenv = setfenv,
    getupvalue = function(f, i) if of_script(f) then return full.getupvalue(f, i) end end,
    setupvalue = function(f, i, value) if of_script(f) then return full.setupvalue(f, i, value) end end,
    upvalueid = function(f, i) if of_script(f) then return full.upvalueid(f, i) end end,
    upvaluejoin = function(f, i, g, j) if of_script(f) and of_script(g) then full.upvaluejoin(f, i, g, j) end end,
}
package.loaded.debug = debug

-- Each coroutine that another one resumes takes room on the machine's own stack.
local create, resume = coroutine.create, coroutine.resume
local function enter(...)
    if not has_room() then return false, 'stack overflow: coroutines resume each other without end' end
    return resume(...)
end
local function results(ok, ...)
    if ok then return ... end
    error((...), 0)
end
coroutine.resume = enter
function coroutine.wrap(f)
    local thread = create(f)
    return function(...) return results(enter(thread, ...)) end
end

-- The error that ends a script which runs too long can't be interrupted itself.
local guarded = xpcall
function xpcall(f, handler, ...)
    return guarded(f, function(e) if is_ended() then return e end return handler(e) end, ...)
end

local long, unsigned = ffi.typeof('int64_t'), ffi.typeof('uint64_t')
return function() return long() end, function(x) return ffi.istype(long, x) or ffi.istype(unsigned, x) end,
    function() return unsigned() end
)";

std::vector<const ScriptState*>& OpenStates() {
    static auto* s_states = new std::vector<const ScriptState*>;
    return *s_states;
}

}  // namespace

bool IsNews(std::string_view text) {
    constexpr size_t kMost = 10'000;  // more warnings than anybody reads
    static auto* s_known =
        new std::unordered_set<size_t>;  // hashes, since a script makes texts of any length
    return s_known->size() < kMost && s_known->insert(std::hash<std::string_view>()(text)).second;
}

ScriptState::ScriptState(ScriptLoader loader) : m_core(std::make_shared<ScriptCore>()) {
    Material::IsHeldByScripts = IsHeldByAny;
    lua_State* L = luaL_newstate();
    if (!L) throw ScriptError("no memory for a script state");
    m_core->Attach(L);
    m_core->allocate = lua_getallocf(L, &m_core->allocate_data);
    m_core->memory = MemoryBytes();
    lua_setallocf(L, Allocate, m_core.get());
    MakeRoomOnStack();
    StackRoom::Measure();
    luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);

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

    luaL_loadbuffer(L, kSetUp, sizeof kSetUp - 1, "=setup");
    lua_pushcfunction(L, luaopen_ffi);
    lua_pushliteral(L, "ffi");
    lua_call(L, 1, 1);
    lua_pushcfunction(L, SearchModule);
    lua_pushcfunction(L, [](lua_State* state) {
        lua_pushboolean(state, Watch::IsInterrupted(ScriptCore::Of(state)));
        return 1;
    });
    // The game's own clocks, which step in a replay.
    lua_pushcfunction(L, [](lua_State* state) {
        lua_pushnumber(state, static_cast<lua_Number>(Time::UnixSeconds()));
        return 1;
    });
    lua_pushcfunction(L, [](lua_State* state) {
        const double processor = static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
        lua_pushnumber(state, Time::FrameStep() > 0 ? Time::RealSinceStart() : processor);
        return 1;
    });
    lua_pushcfunction(L, [](lua_State* state) {
        lua_pushboolean(state, StackRoom::HoldsCoroutine());
        return 1;
    });
    lua_call(L, 6, 3);
    m_core->make_unsigned = luaL_ref(L, LUA_REGISTRYINDEX);
    m_core->long_kind = luaL_ref(L, LUA_REGISTRYINDEX);
    m_core->make_long = luaL_ref(L, LUA_REGISTRYINDEX);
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
    m_core->objects = make_table(m_core->weak_values);
    m_core->holders = make_table(make_weak("k"));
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
        const CalledFrom from(state);
        Log::Warning(text);
        ScriptState::Warn(text);
        return 0;
    });
    lua_register(L, "load", LoadText);
    lua_register(L, "loadstring", LoadText);
    lua_register(L, "dofile", DoFile);
    OpenStates().push_back(this);
}

ScriptState::~ScriptState() {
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
    lua_pushvalue(L, -3);
    lua_setfield(L, -2, name);
    lua_pop(L, 2);
    lua_setglobal(L, name);
}

bool ScriptState::Holds(const Object& object) const {
    lua_State* L = m_core->state;
    if (!L) return false;
    lua_rawgeti(L, LUA_REGISTRYINDEX, m_core->objects);
    PushObjectKey(L, object.GetHandle());
    lua_rawget(L, -2);
    const Box* box = ToBox(L, -1);
    const bool holds = box && box->value.RawObject() == &object;
    lua_pop(L, 2);
    return holds;
}

bool ScriptState::IsHeldByAny(const Object& object) {
    return std::ranges::any_of(OpenStates(), [&](const ScriptState* state) { return state->Holds(object); });
}

size_t ScriptState::MemoryBytes() const {
    return static_cast<size_t>(lua_gc(m_core->state, LUA_GCCOUNT, 0)) * 1024 +
           static_cast<size_t>(lua_gc(m_core->state, LUA_GCCOUNTB, 0));
}

void ScriptState::CollectGarbage() {
    lua_gc(m_core->state, LUA_GCCOLLECT, 0);
}

void ScriptState::SetCallLimit(double seconds) {
    m_core->watch.reset();
    if (seconds > 0) m_core->watch = std::make_shared<Watch>(*m_core, seconds);
}

void ScriptState::SetMemoryLimit(size_t bytes) {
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
    if (said > kMostFromOnePlace || !IsNews(line)) return;
    Warned(said++ == kMostFromOnePlace ? (place + ": and so on").c_str() : line.c_str());
}

lua_State* ScriptState::Raw() const {
    return m_core->state;
}

}  // namespace engine
