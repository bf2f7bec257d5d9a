#pragma once

#include <functional>

#include "platform/script/marshal.h"

namespace engine {

// Scripts get copies of what members hold. A record that was read from a member writes its changes back
// there. Where a script takes one entry of a list, or gives one, no other entry is touched: see SourceUses.

// Reads the member of the box at index 1; self is its instance, none for a member of the class itself.
void PushMember(lua_State* L, const Property& member, void* self);
// Writes the argument at index 3 to it.
void TakeMember(lua_State* L, const Property& member, void* self);
// Calls a method of a record that was read from a member. What it changes stays in the member.
void CallOnMember(const Box& record, const std::function<void()>& method);

}  // namespace engine
