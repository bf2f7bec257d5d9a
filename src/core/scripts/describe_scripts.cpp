/*
 * Describes three script classes to the engine. DescribeScripts hands them to DescribeAll, and
 * each has a Describe overload that lists what it offers. LuaReturn and LuaWaitSeconds are opened
 * with ForScripts, while LuaManager only names its base.
 */
#include "core/bus/manager.h"
#include "core/describe_core.h"
#include "core/scripts/lua_manager.h"
#include "core/scripts/lua_return.h"
#include "core/scripts/lua_wait_seconds.h"
#include "platform/engine/class_builder.h"
#include "platform/script/script_state.h"

namespace game {

using engine::Class;

void Describe(Class<LuaManager>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<LuaReturn>& c) {
    c.Constructor<>()
        .ConstructorBy([](bool handled, bool cut) { return LuaReturn(handled, cut); })
        .Field("m_is_handled", &LuaReturn::m_is_handled)
        .Field("m_is_cut", &LuaReturn::m_is_cut)
        .Field("m_ret", &LuaReturn::m_ret)
        .ForScripts();
}

void Describe(Class<LuaWaitSeconds>& c) {
    c.Static("Init",
             [] {
                 // Scripts call Init without arguments: the state comes from Manager, and without
                 // one nothing happens.
                 if (engine::ScriptState* state = Manager::GameLua()) LuaWaitSeconds::Init(*state);
             })
        .Static("AddWaitSeconds", &LuaWaitSeconds::AddWaitSeconds)
        .Static("RemoveWait", &LuaWaitSeconds::RemoveWait)
        .ForScripts();
}

void DescribeScripts() {
    engine::DescribeAll<LuaManager, LuaReturn, LuaWaitSeconds>();
}

}  // namespace game
