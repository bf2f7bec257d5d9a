#pragma once

#include <lua.hpp>

#include <atomic>
#include <memory>

#include "platform/engine/class.h"
#include "platform/engine/value.h"

namespace engine {

// What outlives a Lua state: references of the client ask here whether it is still open.
struct ScriptCore : std::enable_shared_from_this<ScriptCore> {
    lua_State* state = nullptr;  // none once closed
    int depth = 0;               // calls of the client into scripts, one inside the other
    int objects = LUA_NOREF;     // userdata by identity, weak
    int make_long = LUA_NOREF;
    int long_kind = LUA_NOREF;
    int traceback = LUA_NOREF;
    // Which outermost call runs, for the watch over calls that take too long; 0 between calls.
    std::atomic<uint64_t> running{0};
    std::atomic<bool> interrupted{false};
    uint64_t calls = 0;

    static ScriptCore& Of(lua_State* L);
    void Attach(lua_State* L);  // makes Of find it
    void Forget(int reference);  // from any thread
};

// Every value of the client that a script holds.
struct Box {
    static constexpr uint64_t kMark = 0x5A7E1D0C0FFEE123;
    uint64_t mark = kMark;
    Value value;
};

inline Box* ToBox(lua_State* L, int index) {
    // Only full userdata has a length.
    if (lua_objlen(L, index) != sizeof(Box)) return nullptr;
    auto* box = static_cast<Box*>(lua_touserdata(L, index));
    return box && box->mark == Box::kMark ? box : nullptr;
}

void PushValue(lua_State* L, const Value& value);
// Texts are borrowed from the stack: valid while the value stays there.
Value ToValue(lua_State* L, int index);

// Calls the function below the arguments and takes its results. Raises ScriptError.
List CallFunction(lua_State* L, int arguments);

void BindClass(lua_State* L, const ClassInfo& type);

}  // namespace engine
