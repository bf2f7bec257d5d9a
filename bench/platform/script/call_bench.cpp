#include <lua.hpp>

#include "platform/engine/class_builder.h"
#include "platform/engine/describe.h"
#include "platform/engine/scene.h"
#include "platform/script/looper.h"
#include "platform/script/script_state.h"
#include "ratio.h"

namespace engine {

struct Counter : Component {
    double total = 0;
    double Add(double amount) { return total += amount; }
};
void Describe(Class<Counter>& c) {
    c.Base<Component>().Method("Add", &Counter::Add).ForScripts();
}

}  // namespace engine

using namespace engine;

namespace {

// What one would write by hand for the same object: a checked userdata, one argument, one result.
int AddByHand(lua_State* L) {
    auto* reference = static_cast<Ref<Counter>*>(luaL_checkudata(L, 1, "Counter.byhand"));
    double amount = luaL_checknumber(L, 2);
    Counter* counter = reference->Get();
    if (!counter) return luaL_error(L, "destroyed");
    lua_pushnumber(L, counter->Add(amount));
    return 1;
}

void RunCalls() {
    DescribeEngine();
    DescribeAll<Counter>();
    ScriptState state({[](const std::string&) { return std::nullopt; }, nullptr});
    state.BindClasses();
    Counter* counter = SceneObject::Create("counter")->Add<Counter>();
    state.SetGlobal("described", counter);
    lua_State* L = state.Raw();
    new (lua_newuserdata(L, sizeof(Ref<Counter>))) Ref<Counter>(counter);
    luaL_newmetatable(L, "Counter.byhand");
    lua_newtable(L);
    lua_pushcfunction(L, AddByHand);
    lua_setfield(L, -2, "Add");
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, -2);
    lua_setglobal(L, "by_hand");
    auto loop = [&](const char* name) {
        state.RunText(std::string("local c = ") + name + " for i = 1, 200000 do c:Add(i) end", "bench");
    };
    bench::Time(
        "described method called from a script / hand-written function", 2, [&] { loop("described"); },
        [&] { loop("by_hand"); });
    Scene::Clear();
}

bench::Suite s_calls(RunCalls);

}  // namespace
