#include "platform/script/libraries.h"

#include "platform/script/script_state.h"

extern "C" int luaopen_lpeg(lua_State* L);

namespace engine {

void OpenScriptLibraries(ScriptState& state) {
    state.Open("struct", OpenStruct);
    state.Open("pb", OpenProtobuf);
    state.Open("lpeg", luaopen_lpeg);
}

}  // namespace engine
