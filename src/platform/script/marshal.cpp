/*
 * Moves values between the client and Lua and keeps count of the client's calls into a state.
 * PushValue turns a Value into a Lua value and ToValue turns one back; what Lua has no form for
 * travels in a Box, and the objects table lets a shared object come back as the same userdata.
 * Both reach their tables through ScriptCore::Of, so Attach has to run first. CallFunction runs a
 * script function inside a Visit, and the end of the outermost Visit carries out a Close that had
 * to wait.
 */
#include "platform/script/marshal.h"

#include "platform/script/held_value.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <random>
#include <unordered_set>

#include "platform/script/script_state.h"
#include "platform/system/dispatcher.h"
#include "platform/system/log.h"

namespace engine {
namespace {

constexpr int kDeepest = 150;  // calls of the client into scripts, one inside the other
// Up to here a double holds every whole number; 2^53 + 1 would already be rounded to 2^53.
constexpr int64_t kExact = int64_t{1} << 53;
char s_core_key;               // its address is the key
constexpr int kLongType = 10;  // what lua_type says of a 64-bit integer

// The function behind make_long returns a fresh value, and its eight bytes are then overwritten in
// place. Lua gives out only a const pointer to them, hence the cast.
void PushLong(lua_State* L, int64_t value) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, ScriptCore::Of(L).make_long);
    lua_call(L, 0, 1);
    std::memcpy(const_cast<void*>(lua_topointer(L, -1)), &value, sizeof value);
}

void PushWhole(lua_State* L, int64_t number) {
    if (number >= -kExact && number <= kExact)
        lua_pushnumber(L, static_cast<double>(number));
    else
        PushLong(L, number);
}

template <class T>
void PushNumbers(lua_State* L, const std::vector<T>& numbers) {
    lua_createtable(L, static_cast<int>(numbers.size()), 0);
    for (size_t i = 0; i < numbers.size(); ++i) {
        if constexpr (std::is_same_v<T, int64_t>)
            PushWhole(L, numbers[i]);
        else
            lua_pushnumber(L, numbers[i]);
        lua_rawseti(L, -2, static_cast<int>(i + 1));
    }
}

void PushNewBox(lua_State* L, const Value& value, const ClassInfo& type) {
    auto* box = static_cast<Box*>(lua_newuserdata(L, sizeof(Box)));
    // Lua hands out raw memory. The constructor must run at this very address, since the seal is
    // computed from it.
    new (box) Box;
    box->value = value;
    lua_pushlightuserdata(L, const_cast<ClassInfo*>(&type));
    lua_rawget(L, LUA_REGISTRYINDEX);
    if (lua_isnil(L, -1)) {
        // Classes described after the state was opened are bound when they first appear.
        lua_pop(L, 1);
        // The second lookup counts on BindClass to store the metatable under the address of the
        // ClassInfo and to leave the stack level.
        BindClass(L, type);
        lua_pushlightuserdata(L, const_cast<ClassInfo*>(&type));
        lua_rawget(L, LUA_REGISTRYINDEX);
    }
    lua_setmetatable(L, -2);
    if (value.GetKind() != Value::Kind::Instance || !type.HoldsScripts()) return;
    lua_rawgeti(L, LUA_REGISTRYINDEX, ScriptCore::Of(L).holders);
    lua_pushvalue(L, -2);
    lua_pushboolean(L, true);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

// Like objects, a function of the client stays one value while a script holds it.
void PushClientFunction(lua_State* L, const Value& value) {
    void* identity = const_cast<void*>(value.RawScript()->ClientIdentity());
    lua_rawgeti(L, LUA_REGISTRYINDEX, ScriptCore::Of(L).objects);
    lua_pushlightuserdata(L, identity);
    lua_rawget(L, -2);
    // A missing or collected entry reads as nil, so a new closure is made. Its box lives in
    // upvalue 1, where ToValue finds it again, and needs a metatable only for the finalizer.
    if (!lua_iscfunction(L, -1)) {
        lua_pop(L, 1);
        new (lua_newuserdata(L, sizeof(Box))) Box{.value = value};
        lua_createtable(L, 0, 1);
        lua_pushcfunction(L, EndBox);
        lua_setfield(L, -2, "__gc");
        lua_setmetatable(L, -2);
        lua_pushcclosure(L, CallClientFunction, 1);
        lua_pushlightuserdata(L, identity);
        lua_pushvalue(L, -2);
        lua_rawset(L, -4);
    }
    lua_remove(L, -2);
}

// One userdata for one object, as long as a script holds it: so objects compare and serve as keys. Keys come
// back after billions of objects, and an instance can begin where its first member does.
template <class PushKey>
void PushShared(lua_State* L, const Value& value, const ClassInfo& type, PushKey push_key) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, ScriptCore::Of(L).objects);
    push_key();
    lua_rawget(L, -2);
    const Box* known = ToBox(L, -1);
    // The key alone proves nothing, so value and type are compared too. On a mismatch the new
    // userdata takes over the entry, while the older one stays usable for scripts that hold it.
    if (!known || known->value != value || known->value.RawType() != value.RawType()) {
        lua_pop(L, 1);
        PushNewBox(L, value, type);
        push_key();
        lua_pushvalue(L, -2);
        lua_rawset(L, -4);
    }
    lua_remove(L, -2);
}

}  // namespace

const uint64_t Box::kSecret = std::random_device()() * 0x100000001ULL ^ uint64_t { std::random_device()() }
                                                                            << 17;

// The registry gets a bare pointer, which doesn't keep the core alive. Of follows it without a
// check, so nothing here may be used on a state before this has run.
void ScriptCore::Attach(lua_State* L) {
    state = L;
    lua_pushlightuserdata(L, &s_core_key);
    lua_pushlightuserdata(L, this);
    lua_rawset(L, LUA_REGISTRYINDEX);
}

// Works from any coroutine, as all threads of a state share one registry.
ScriptCore& ScriptCore::Of(lua_State* L) {
    lua_pushlightuserdata(L, &s_core_key);
    lua_rawget(L, LUA_REGISTRYINDEX);
    auto* core = static_cast<ScriptCore*>(lua_touserdata(L, -1));
    lua_pop(L, 1);
    return *core;
}

std::string PlaceIn(lua_State* L) {
    return PlaceIn(L, *ScriptCore::Of(L).loader);
}

std::string PlaceIn(lua_State* L, const ScriptLoader& loader) {
    std::string nearest;
    lua_Debug at;
    // Goes from the innermost function outwards. Functions in C have no current line and are
    // skipped. If level 1 is a script that is_writers turns down and level 2 one that it accepts,
    // the answer is level 2; if none is accepted, it is level 1. Without is_writers the first line
    // found is the answer.
    for (int level = 0; lua_getstack(L, level, &at); ++level) {
        lua_getinfo(L, "Sl", &at);
        if (at.currentline <= 0 || std::string_view(at.source) == "=index") continue;
        const std::string place = std::string(at.short_src) + ":" + std::to_string(at.currentline);
        if (!loader.is_writers || (*at.source == '@' && loader.is_writers(at.source + 1))) return place;
        if (nearest.empty()) nearest = place;
    }
    return nearest;
}

bool IsFirstTime(std::string_view text) {
    constexpr size_t kMost = 10'000;  // more warnings than anybody reads
    static auto* s_known =
        new std::unordered_set<size_t>;  // hashes, since a script makes texts of any length
    // Once the set is full, the answer is false even for a new text.
    return s_known->size() < kMost && s_known->insert(std::hash<std::string_view>()(text)).second;
}

lua_State* ScriptCore::Thread() {
    // The calling thread may belong to another state, as a script can start one; then the main
    // thread of this state is used.
    lua_State* caller = CalledFrom::s_thread;
    return caller && &Of(caller) == this ? caller : state;
}

// Runs in two steps if scripts are still inside: the first call only moves the state to leaving,
// and the last Visit calls again to finish. Further calls find both pointers empty and return.
void ScriptCore::Close() {
    if (state)
        leaving = std::exchange(state, nullptr);  // references let go during the close find nothing to do
    if (!leaving || depth > 0) return;
    watch.reset();
    lua_State* L = std::exchange(leaving, nullptr);
    // lua_close frees through the allocator that is set at that moment, so the switch has to come
    // first.
    lua_setallocf(L, allocate, allocate_data);
    lua_close(L);
}

void ScriptCore::Forget(int reference) {
    if (Dispatcher::OnMainThread()) {
        if (state) luaL_unref(state, LUA_REGISTRYINDEX, reference);
    } else {
        // The task holds the core, so it outlives the wait. If the state is closed by then, there
        // is nothing left to release.
        Dispatcher::Post([self = shared_from_this(), reference] { self->Forget(reference); });
    }
}

std::optional<double> NumberOfKey(const std::string& key) {
    // Only keys that read back exactly: "007" stays a text, and so does a number beyond a double's precision.
    const auto number = ReadNumber<double>(key);
    // NaN has to stay a text, because Lua raises an error when it is used as a key.
    return number && !std::isnan(*number) && NumberText(*number) == key ? number : std::nullopt;
}

void PushValue(lua_State* L, const Value& value) {
    // Lists and tables recurse with their items still on the stack, so each level asks for room
    // anew. Callers count on exactly one more value, which is why a null reference also pushes
    // nil.
    if (!lua_checkstack(L, 8)) throw ArgumentError("values nested too deep for a script");
    switch (value.GetKind()) {
        case Value::Kind::None:
            lua_pushnil(L);
            break;
        case Value::Kind::Bool:
            lua_pushboolean(L, value.RawBool());
            break;
        case Value::Kind::Number:
            lua_pushnumber(L, value.RawNumber());
            break;
        case Value::Kind::Integer:
            PushWhole(L, value.RawInteger());
            break;
        case Value::Kind::Text:
        case Value::Kind::BorrowedText: {
            std::string_view text = value.RawText();
            lua_pushlstring(L, text.data(), text.size());
            break;
        }
        case Value::Kind::Reference: {
            Object* object = value.RawObject();
            if (!object) {
                lua_pushnil(L);
                break;
            }
            // Slot 5 in generation 2 has the key 2 * 4294967296 + 5 = 8589934597, so a later
            // object in the same slot gets another one.
            Handle handle = value.RawHandle();
            PushShared(L, value, object->Class(), [&] { PushObjectKey(L, handle); });
            break;
        }
        case Value::Kind::Plain:
        case Value::Kind::Instance:
            // A type with a plain form is never boxed: scripts get what the form opens to, pushed
            // by the same rules.
            if (const auto& form = value.RawType()->GetPlainForm()) {
                PushValue(L, form->open(InstanceOf(value, *value.RawType())));
                break;
            }
            // An instance that was made for this call has no other holder.
            if (value.GetKind() == Value::Kind::Plain || value.RawShared().use_count() == 1)
                PushNewBox(L, value, *value.RawType());
            else
                PushShared(L, value, *value.RawType(),
                           [&] { lua_pushlightuserdata(L, value.RawShared().get()); });
            break;
        case Value::Kind::List: {
            const List& list = value.RawList();
            lua_createtable(L, static_cast<int>(list.size()), 0);
            for (size_t i = 0; i < list.size(); ++i) {
                // An item without a value keeps its place as a hole: of three items with the
                // middle one None, t[1] and t[3] are set and t[2] is nil.
                PushValue(L, list[i]);
                lua_rawseti(L, -2, static_cast<int>(i + 1));
            }
            break;
        }
        case Value::Kind::Numbers:
            std::visit([L](const auto& numbers) { PushNumbers(L, numbers); }, value.RawNumbers());
            break;
        case Value::Kind::Table:
            lua_createtable(L, 0, static_cast<int>(value.RawTable().Size()));
            for (const auto& [key, item] : value.RawTable()) {
                // In a table with number keys "2" becomes t[2]; in any other it stays t["2"].
                const auto number = value.RawTable().HasNumberKeys() ? NumberOfKey(key) : std::nullopt;
                if (number)
                    lua_pushnumber(L, *number);
                else
                    lua_pushlstring(L, key.data(), key.size());
                PushValue(L, item);
                lua_rawset(L, -3);
            }
            break;
        case Value::Kind::Script:
            if (value.RawScript()->ClientIdentity())
                PushClientFunction(L, value);
            else if (!static_cast<HeldValue*>(value.RawScript())->Push(L))
                lua_pushnil(L);
            break;
    }
}

Value ToArgument(lua_State* L, int index) {
    // Only real strings are borrowed. Everything else, numbers included, is converted as usual.
    if (lua_type(L, index) != LUA_TSTRING) return ToValue(L, index);
    size_t length;
    const char* text = lua_tolstring(L, index, &length);
    return Value::Borrow({text, length});
}

Value ToValue(lua_State* L, int index) {
    switch (lua_type(L, index)) {
        case LUA_TNUMBER:
            return Value::OfNumber(lua_tonumber(L, index));
        case LUA_TBOOLEAN:
            return Value::OfBool(lua_toboolean(L, index));
        case LUA_TSTRING: {
            size_t length;
            const char* text = lua_tolstring(L, index, &length);
            return Value::OfText({text, length});
        }
        case LUA_TUSERDATA: {
            Box* box = ToBox(L, index);
            if (box && box->holds_for_client) HeldValue::TakeBack(L, index, *box);
            if (box && box->value.GetKind() == Value::Kind::Instance) {
                // From now on the client may hold it too, and give it back.
                lua_pushvalue(L, index);
                // PushValue doesn't enter an instance with a single holder here. Without this
                // entry, giving it back would make a second userdata that is not equal to the
                // first.
                lua_rawgeti(L, LUA_REGISTRYINDEX, ScriptCore::Of(L).objects);
                lua_pushlightuserdata(L, box->value.RawShared().get());
                lua_pushvalue(L, -3);
                lua_rawset(L, -3);
                lua_pop(L, 2);
            }
            if (box) return box->value;
            [[fallthrough]];
        }
        case LUA_TFUNCTION:
            // Userdata without a valid seal falls through to here as well. lua_tocfunction gives
            // null for it, so it ends up held like a table.
            if (lua_tocfunction(L, index) == CallClientFunction) {
                lua_getupvalue(L, index, 1);
                Value function = ToBox(L, -1)->value;
                lua_pop(L, 1);
                return function;
            }
            [[fallthrough]];
        case LUA_TTABLE:
        case LUA_TTHREAD:
            lua_pushvalue(L, index);
            return Value::OfScript(std::make_shared<HeldValue>(L, ScriptCore::Of(L)));
        case kLongType: {
            lua_rawgeti(L, LUA_REGISTRYINDEX, ScriptCore::Of(L).long_kind);
            // The function pushed before has moved relative indices by one: -1 is now -2.
            lua_pushvalue(L, index < 0 ? index - 1 : index);
            lua_call(L, 1, 1);
            bool known = lua_toboolean(L, -1);
            lua_pop(L, 1);
            // Other values of this Lua type are not 64-bit integers, and their bytes must not be
            // read as one.
            if (!known) return {};
            int64_t value;
            std::memcpy(&value, lua_topointer(L, index), sizeof value);
            return Value::OfInteger(value);
        }
        default:
            return {};
    }
}

Visit::Visit(ScriptCore& core)
    : m_core(core.shared_from_this()), m_thread(core.Thread()), m_top(lua_gettop(m_thread)) {
    // Two counts: s_depth spans all states and limits recursion, while depth belongs to this state
    // and tells which visit is the outermost.
    ++s_depth;
    lua_checkstack(m_thread, 8);
    if (core.depth++ > 0) return;
    // Only the outermost visit does this, and before running is set, so the watch doesn't see it
    // as part of a call.
    if (std::exchange(core.has_collected, false) && core.state) HeldValue::HandOver(core);
    core.running = ++core.calls;
}

Visit::~Visit() {
    // The stack is restored while the state is certainly open; closing it comes last.
    lua_settop(m_thread, m_top);
    --s_depth;
    if (--m_core->depth > 0) return;
    m_core->running = 0;
    // The watch has ended this call. Hook and text are removed so that the next call starts
    // without them.
    if (m_core->interrupted.exchange(0)) {
        lua_sethook(m_thread, nullptr, 0, 0);
        m_core->interrupted_text.clear();
    }
    if (m_core->leaving) m_core->Close();
}

bool Visit::IsTooDeep() {
    // The visit that asks is already counted, so 150 nested visits pass and the 151st is refused.
    return s_depth > kDeepest;
}

List CallFunction(lua_State* L, int arguments) {
    ScriptCore& core = ScriptCore::Of(L);
    // With a function at 3 and two arguments, the top is 5 and base is 3. The traceback handler
    // goes in at 3, the function moves to 4, and results begin at 4. Every way out cuts the stack
    // to base - 1, here 2.
    int base = lua_gettop(L) - arguments;
    if (Visit::IsTooDeep()) {
        lua_settop(L, base - 1);
        throw ScriptError("stack overflow: scripts and client call each other without end");
    }
    lua_rawgeti(L, LUA_REGISTRYINDEX, core.traceback);
    lua_insert(L, base);
    ++core.guards;
    int failed = lua_pcall(L, arguments, LUA_MULTRET, base);
    --core.guards;
    if (failed) {
        size_t length = 0;
        // Null if the error value is neither a string nor a number. The text is copied before the
        // stack is cut, which may free it.
        const char* text = lua_tolstring(L, -1, &length);
        std::string message = text ? std::string(text, length) : "error without a text";
        lua_settop(L, base - 1);
        // What the script had is garbage now, and the next one needs the room.
        if (failed == LUA_ERRMEM) lua_gc(L, LUA_GCCOLLECT, 0);
        throw ScriptError(message);
    }
    List results;
    int count = lua_gettop(L) - base;
    // A call with any number of results can fill the stack, and ToValue needs slots of its own.
    lua_checkstack(L, 8);
    results.reserve(static_cast<size_t>(count));
    for (int i = 1; i <= count; ++i)
        results.push_back(ToValue(L, base + i));
    lua_settop(L, base - 1);
    return results;
}

}  // namespace engine
