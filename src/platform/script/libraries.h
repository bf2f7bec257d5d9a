#pragma once

struct lua_State;

namespace engine {

class ScriptState;

int OpenStruct(lua_State* L);
int OpenProtobuf(lua_State* L);
int OpenLpeg(lua_State* L);

// Adds "struct", "pb" and "lpeg".
void OpenScriptLibraries(ScriptState& state);

// The part of the manual about all that scripts can use besides the client's classes.
extern const char* const kRuntimeManual;

}  // namespace engine
