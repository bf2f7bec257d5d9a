// The guard in front of lpeg. The library trusts its caller: it computes sizes in ints, walks patterns
// recursively, and keeps the half-written code of a pattern when memory runs out.

#include <algorithm>
#include <cmath>

#include "platform/script/libraries.h"
#include "platform/script/marshal.h"
#include "platform/script/stack_room.h"

extern "C" int luaopen_lpeg(lua_State* L);

namespace engine {
namespace {

// A pattern is a tree of nodes. In bytes:
constexpr double kNodeSize = 8;
constexpr double kStackPerNode = 256;  // should the tree be as deep as it is large
constexpr double kCodePerNode = 128;   // at most, while it is compiled
constexpr double kStackPerBacktrack = 1024;
constexpr double kStackReserve = 4 << 20;   // for the captures of one match, which nest 200 deep
constexpr double kMemoryReserve = 2 << 20;  // for the values of a grammar that is given as a table

constexpr double kUsualMaxStack = 400;  // the library's own
constexpr double kPlaces = 4;           // see LookAhead

double StackLeft() {
    return StackRoom::Left() - kStackReserve;
}

// An upper bound for the pattern that the library makes of the argument.
double Nodes(lua_State* L, int index) {
    const auto length = [L](int of) { return static_cast<double>(lua_objlen(L, of)); };
    switch (lua_type(L, index)) {
        case LUA_TNUMBER:
            return 2 * std::abs(lua_tonumber(L, index)) + 1;
        case LUA_TSTRING:
            return 2 * length(index) + 1;
        case LUA_TUSERDATA:
            return length(index) / kNodeSize;
        case LUA_TTABLE: {
            double nodes = 2;
            for (lua_pushnil(L); lua_next(L, index); lua_pop(L, 1))
                if (lua_isuserdata(L, -1)) nodes += length(-1) / kNodeSize;
            return nodes;
        }
        default:
            return 2;
    }
}

// Runs the library's own function, the upvalue, on the same arguments.
int CallLibrary(lua_State* L) {
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// What fits the stack is also far too small to overflow an int.
void CheckStack(lua_State* L, double nodes) {
    if (!(nodes * kStackPerNode <= StackLeft())) luaL_error(L, "pattern too big for the stack");
}

int OnePattern(lua_State* L) {
    CheckStack(L, Nodes(L, 1));
    return CallLibrary(L);
}

// Builds #p as -(-p), which means the same: the library's own ends the client where a match-time capture in p
// gives a value. It takes up to kPlaces on the library's stack, in place of one.
int LookAhead(lua_State* L) {
    lua_settop(L, 1);
    OnePattern(L);
    lua_replace(L, 1);
    return OnePattern(L);
}

int TwoPatterns(lua_State* L) {
    CheckStack(L, Nodes(L, 1) + Nodes(L, 2));
    return CallLibrary(L);
}

int Repetition(lua_State* L) {
    CheckStack(L, (Nodes(L, 1) + 1) * (std::abs(lua_tonumber(L, 2)) + 1));
    return CallLibrary(L);
}

// The first match compiles the pattern, which must not be cut short.
int Match(lua_State* L) {
    const double nodes = Nodes(L, 1);
    CheckStack(L, nodes);
    const ScriptCore& core = ScriptCore::Of(L);
    const double left = static_cast<double>(core.most_memory) - static_cast<double>(core.memory);
    if (nodes * kCodePerNode + kMemoryReserve > left) return luaL_error(L, "not enough memory");
    return CallLibrary(L);
}

// Rules that call each other as deep as this allows nest their captures as deep, on the machine's stack.
int SetMaxStack(lua_State* L) {
    lua_pushnumber(L,
                   std::min(kPlaces * luaL_checknumber(L, 1), std::floor(StackLeft() / kStackPerBacktrack)));
    lua_replace(L, 1);
    return CallLibrary(L);
}

// Replaces functions of the table at the top of the stack.
void Guard(lua_State* L, lua_CFunction guard, std::initializer_list<const char*> names) {
    for (const char* name : names) {
        lua_getfield(L, -1, name);
        lua_pushcclosure(L, guard, 1);
        lua_setfield(L, -2, name);
    }
}

}  // namespace

int OpenLpeg(lua_State* L) {
    luaopen_lpeg(L);
    Guard(L, OnePattern, {"P", "B", "C", "Cf", "Cg", "Cmt", "Cs", "Ct"});
    Guard(L, Match, {"match"});
    lua_getfield(L, -1, "setmaxstack");
    lua_pushnumber(L, kPlaces * kUsualMaxStack);
    lua_call(L, 1, 0);
    Guard(L, SetMaxStack, {"setmaxstack"});
    for (const char* for_debugging : {"ptree", "pcode"}) {
        lua_pushnil(L);
        lua_setfield(L, -2, for_debugging);
    }
    luaL_getmetatable(L, "lpeg-pattern");
    lua_getfield(L, -1, "__unm");
    lua_setfield(L, -2, "__len");
    Guard(L, LookAhead, {"__len"});
    Guard(L, OnePattern, {"__div", "__unm"});
    Guard(L, TwoPatterns, {"__add", "__mul", "__sub"});
    Guard(L, Repetition, {"__pow"});
    // Grammars are also written with the operators as functions. The table itself and its finalizer stay out
    // of reach.
    lua_newtable(L);
    for (const char* name : {"__add", "__div", "__len", "__mul", "__pow", "__sub", "__unm"}) {
        lua_getfield(L, -2, name);
        lua_setfield(L, -2, name);
    }
    lua_setfield(L, -2, "__metatable");
    lua_pop(L, 1);
    return 1;
}

}  // namespace engine
