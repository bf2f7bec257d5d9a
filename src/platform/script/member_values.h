#pragma once

#include <functional>

#include "platform/script/marshal.h"

namespace engine {

// Reading a member gives a copy, and reading a list a new table. A record remembers the member that it was
// read from, and changes to it are written back there.

// Reads the member of the box at index 1; self is its instance, none for a member of the class itself.
void PushMember(lua_State* L, const Property& member, void* self);
// Writes the argument at index 3 to it.
void TakeMember(lua_State* L, const Property& member, void* self);
// Calls a method of a record that was read from a member. What it changes stays in the member.
void CallOnMember(const Box& record, const std::function<void()>& method);

}  // namespace engine
