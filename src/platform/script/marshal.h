#pragma once

#include <lua.hpp>

#include <atomic>
#include <memory>
#include <optional>
#include <string>

#include "platform/engine/class.h"
#include "platform/engine/value.h"

namespace engine {

struct ScriptLoader;

// What outlives a Lua state: references of the client ask here whether it is still open.
struct ScriptCore : std::enable_shared_from_this<ScriptCore> {
    lua_State* state = nullptr;    // none once closed
    lua_State* leaving = nullptr;  // closed by its own script, which still runs
    const ScriptLoader* loader = nullptr;
    std::shared_ptr<void> watch;  // over calls that take too long
    int guards = 0;               // protected calls that run
    int depth = 0;                // calls of the client into this state, one inside the other
    int weak_values = LUA_NOREF;  // the metatable of tables that don't keep their values
    int objects = LUA_NOREF;      // userdata and client functions by identity, weak
    int holders = LUA_NOREF;      // userdata of instances that may hold functions of scripts, weak
    bool has_collected = false;   // the collector went through since instances were looked at
    int make_long = LUA_NOREF;
    int make_unsigned = LUA_NOREF;
    int long_kind = LUA_NOREF;
    int traceback = LUA_NOREF;
    // Which outermost call runs, for the watch; 0 between calls.
    std::atomic<uint64_t> running{0};
    std::atomic<uint64_t> interrupted{0};  // which call it has ended
    uint64_t calls = 0;
    std::string interrupted_text;  // where it was, for all errors that end it

    size_t memory = 0;
    size_t most_memory = size_t{1} << 30;
    lua_Alloc allocate = nullptr;
    void* allocate_data = nullptr;

    static ScriptCore& Of(lua_State* L);
    void Attach(lua_State* L);   // makes Of find it
    void Forget(int reference);  // from any thread
    // Takes effect when the last script has left the state.
    void Close();
    // On which thread of the virtual machine the client calls: on the one that called it.
    lua_State* Thread();
};

// Around everything of the client that a script calls.
class CalledFrom {
  public:
    explicit CalledFrom(lua_State* L) : m_outer(s_thread) { s_thread = L; }
    ~CalledFrom() { s_thread = m_outer; }

  private:
    friend struct ScriptCore;
    friend class ScriptState;
    static inline lua_State* s_thread = nullptr;
    lua_State* m_outer;
};

// File and line of the innermost script function that runs; empty when none does.
std::string PlaceIn(lua_State* L);
std::string PlaceIn(lua_State* L, const ScriptLoader& loader);  // leaves the Lua stack untouched

// True the first time it is called with this text; for warnings that are given once.
bool IsFirstTime(std::string_view text);

// The client's stay in a state: it leaves the stack as it was, and the state open until the last one has
// left.
class Visit {
  public:
    explicit Visit(ScriptCore& core);
    ~Visit();
    Visit(const Visit&) = delete;
    lua_State* Thread() const { return m_thread; }
    static bool IsTooDeep();

  private:
    static inline int s_depth = 0;  // of all states: a script can start another one
    std::shared_ptr<ScriptCore> m_core;
    lua_State* m_thread;
    int m_top;
};

// Where a record was read from: the scripts' copy writes through to it. Records inside records have two.
struct Origin {
    Value owner;  // none for a member of the class itself
    const Property* member;
    std::shared_ptr<const Origin> outer;  // where the owner was read from
    size_t outer_place;
};

// Every value of the client that a script holds.
struct Box {
    static const uint64_t kSecret;  // random for each process
    uint64_t seal = kSecret ^ reinterpret_cast<uintptr_t>(this);
    Value value;
    std::shared_ptr<const Origin> origin;  // of a record
    uint32_t place = 0;                    // in a list there
    bool holds_for_client = false;         // see HeldValue
};

// Accepts only full userdata that the client has made. This is on the path of every script call, so instead
// of looking up the metatable it checks the seal, which is valid at the box's own address only.
inline Box* ToBox(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA) return nullptr;
    auto* box = static_cast<Box*>(lua_touserdata(L, index));
    return box->seal == (Box::kSecret ^ reinterpret_cast<uintptr_t>(box)) ? box : nullptr;
}

// The number that a key of a table with number keys stands for; none for a real text key.
std::optional<double> NumberOfKey(const std::string& key);

void PushValue(lua_State* L, const Value& value);
// The key of an object's userdata in ScriptCore::objects.
inline void PushObjectKey(lua_State* L, Handle handle) {
    lua_pushnumber(L, static_cast<double>(handle.generation) * 4294967296.0 + handle.slot);
}
Value ToValue(lua_State* L, int index);
// An argument of a call: its text is borrowed, valid while the value stays on the stack.
Value ToArgument(lua_State* L, int index);

// Calls the function below the arguments and takes its results, during a visit. Raises ScriptError.
List CallFunction(lua_State* L, int arguments);

// Calls a function of the client that a script holds.
int CallClientFunction(lua_State* L);
// Ends the box that the collector has found.
int EndBox(lua_State* L);

void BindClass(lua_State* L, const ClassInfo& type);

}  // namespace engine
