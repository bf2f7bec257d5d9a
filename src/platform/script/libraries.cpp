#include "platform/script/libraries.h"

#include <lua.hpp>

#include "platform/script/script_state.h"

extern "C" int luaopen_lpeg(lua_State* L);

namespace engine {
namespace {

int OpenPatterns(lua_State* L) {
    luaopen_lpeg(L);
    // Patterns keep their finalizer to themselves.
    luaL_getmetatable(L, "lpeg-pattern");
    lua_pushliteral(L, "locked");
    lua_setfield(L, -2, "__metatable");
    lua_pop(L, 1);
    return 1;
}

}  // namespace

void OpenScriptLibraries(ScriptState& state) {
    state.Open("struct", OpenStruct);
    state.Open("pb", OpenProtobuf);
    state.Open("lpeg", OpenPatterns);
}

}  // namespace engine
