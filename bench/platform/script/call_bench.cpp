/*
 * Measures what a call from a Lua script into a C++ component costs through the described binding,
 * beside C functions written directly against the Lua API. RunCalls reaches one Counter under two
 * global names, described and by_hand, so both routes end in the same methods of the same object.
 * It times many calls with one number first, then a few calls that pass a large table.
 */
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
    // Needs at least one number, as back() on an empty vector is undefined. The parameter is taken
    // by value, so a call pays for filling a whole vector.
    void Take(std::vector<int> numbers) { total += numbers.back(); }
};
void Describe(Class<Counter>& c) {
    c.Base<Component>().Method("Add", &Counter::Add).Method("Take", &Counter::Take).ForScripts();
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

int TakeByHand(lua_State* L) {
    auto* reference = static_cast<Ref<Counter>*>(luaL_checkudata(L, 1, "Counter.byhand"));
    luaL_checktype(L, 2, LUA_TTABLE);
    std::vector<int> numbers(lua_objlen(L, 2));
    // Lua counts from 1 and the vector from 0. Each value is popped at once, so the stack stays at
    // one extra slot even for 160,000 numbers.
    for (size_t i = 0; i < numbers.size(); ++i) {
        lua_rawgeti(L, 2, static_cast<int>(i + 1));
        numbers[i] = static_cast<int>(luaL_checkinteger(L, -1));
        lua_pop(L, 1);
    }
    Counter* counter = reference->Get();
    if (!counter) return luaL_error(L, "destroyed");
    counter->Take(std::move(numbers));
    return 0;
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
    lua_pushcfunction(L, TakeByHand);
    lua_setfield(L, -2, "Take");
    // The method table is on top here with the metatable beneath it. As __index it lets c:Add find
    // the function.
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, -2);
    lua_setglobal(L, "by_hand");
    auto loop = [&](const char* name) {
        // The global is read once into a local, so the loop times the method call and not the
        // look-up of the name.
        state.RunText(std::string("local c = ") + name + " for i = 1, 200000 do c:Add(i) end", "bench");
    };
    bench::Time(
        "described method called from a script / hand-written function", 2, [&] { loop("described"); },
        [&] { loop("by_hand"); });
    state.RunText("numbers = {} for i = 1, 160000 do numbers[i] = i end", "bench");
    auto pass = [&](const char* name) {
        state.RunText(std::string("for i = 1, 5 do ") + name + ":Take(numbers) end", "bench");
    };
    bench::Time(
        "160,000 numbers passed to a described method / by hand", 1.2, [&] { pass("described"); },
        [&] { pass("by_hand"); });
    Scene::Clear();
}

bench::Suite s_calls(RunCalls);

}  // namespace
