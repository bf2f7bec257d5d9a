#pragma once

struct lua_State;

namespace engine {

class ScriptState;

int OpenStruct(lua_State* L);
int OpenProtobuf(lua_State* L);

// Adds "struct", "pb" and "lpeg".
void OpenScriptLibraries(ScriptState& state);

}  // namespace engine
