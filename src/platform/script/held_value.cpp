/*
 * Lets the client use a script value through a numbered entry in the registry: it calls functions,
 * copies tables into client values and moves ownership between the two sides. The reading methods
 * check that the state is open, take a thread from a Visit and Push the value there. HandOver and
 * HandTo replace a strong registry entry with a weak place, a table with the value at 1, and give
 * the strong reference to the owning userdata's environment. TakeBack reverses this, and Push
 * copes with both forms.
 */
#include "platform/script/held_value.h"

#include <algorithm>

#include "platform/system/log.h"

namespace engine {
namespace {

// Calls back for each entry of the table, with key and value at the top of the stack.
template <class Work>
void ForEachEntry(lua_State* L, int table, Work work) {
    // The table index must be absolute, since the pushed key shifts relative ones. The work must
    // leave the stack as it found it, because lua_next needs the key back on top.
    lua_pushnil(L);
    while (lua_next(L, table)) {
        work();
        lua_pop(L, 1);
    }
}

// Whether the value at the top is the weak place of a value that was handed over.
bool IsWeakPlace(lua_State* L, const ScriptCore& core) {
    if (!lua_istable(L, -1) || !lua_getmetatable(L, -1)) return false;
    lua_rawgeti(L, LUA_REGISTRYINDEX, core.weak_values);
    const bool is_weak = lua_rawequal(L, -1, -2);
    lua_pop(L, 2);
    return is_weak;
}

}  // namespace

HeldValue::HeldValue(lua_State* L, ScriptCore& core) : m_core(core.shared_from_this()) {
    // Type and address are read first, because luaL_ref pops the value.
    m_type = lua_type(L, -1);
    m_identity = lua_topointer(L, -1);
    m_reference = luaL_ref(L, LUA_REGISTRYINDEX);
}

// Both keep their value alive, so its address is its own.
bool HeldValue::Same(const ScriptValue& other) const {
    auto* same = dynamic_cast<const HeldValue*>(&other);
    return same && same->m_core == m_core && same->m_identity == m_identity;
}

bool HeldValue::Push(lua_State* L) const {
    if (!m_core->state || &ScriptCore::Of(L) != m_core.get()) return false;
    lua_rawgeti(L, LUA_REGISTRYINDEX, m_reference);
    if (!m_is_handed_over) return true;
    // TakeBack restores the registry entry without reaching this object, so a set flag may be out
    // of date. The entry itself decides, and the flag is corrected here.
    m_is_handed_over = IsWeakPlace(L, *m_core);
    if (m_is_handed_over) {
        lua_rawgeti(L, -1, 1);
        lua_remove(L, -2);
    }
    return true;
}

List HeldValue::Call(const Value* arguments, size_t count) {
    if (!IsOpen()) {
        Log::Warning("func has been disposed");
        return {};
    }
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    if (!lua_checkstack(L, static_cast<int>(count) + 8)) throw ScriptError("stack overflow");
    Push(L);
    for (size_t i = 0; i < count; ++i)
        PushValue(L, arguments[i]);
    return CallFunction(L, static_cast<int>(count));
}

Table HeldValue::ToTable() const {
    Table table;
    if (!IsOpen() || !IsTable()) return table;
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    Push(L);
    bool has_number_keys = false;
    bool has_texts_like_numbers = false;
    ForEachEntry(L, lua_gettop(L), [&] {
        // The type is asked before any conversion: lua_tolstring would change a number key into a
        // string in place and confuse lua_next. Keys of other types are left out.
        const int type = lua_type(L, -2);
        if (type == LUA_TNUMBER) {
            has_number_keys = true;
            table.Set(NumberText(lua_tonumber(L, -2)), ToValue(L, -1));
        } else if (type == LUA_TSTRING) {
            size_t length;
            const char* text = lua_tolstring(L, -2, &length);
            const std::string key(text, length);
            has_texts_like_numbers |= NumberOfKey(key).has_value();
            table.Set(key, ToValue(L, -1));
        }
    });
    // {[1]=a, x=b} is marked, but {[1]=a, ['2']=b} is not, since its text key would then pass for
    // a number.
    if (has_number_keys && !has_texts_like_numbers) table.SetNumberKeys();
    return table;
}

std::vector<std::pair<Value, Value>> HeldValue::Entries() const {
    std::vector<std::pair<Value, Value>> entries;
    if (!IsOpen() || !IsTable()) return entries;
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    Push(L);
    ForEachEntry(L, lua_gettop(L), [&] { entries.emplace_back(ToValue(L, -2), ToValue(L, -1)); });
    return entries;
}

List HeldValue::ToList() const {
    List list;
    if (!IsOpen() || !IsTable()) return list;
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    Push(L);
    size_t count = lua_objlen(L, -1);
    list.reserve(count);
    for (size_t i = 1; i <= count; ++i) {
        lua_rawgeti(L, -1, static_cast<int>(i));
        list.push_back(ToValue(L, -1));
        lua_pop(L, 1);
    }
    return list;
}

bool HeldValue::ToNumbers(const TakeNumbers& take) const {
    if (!IsOpen() || !IsTable()) return false;
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    constexpr int kRun = 16;  // few enough for the script's stack
    if (!lua_checkstack(L, kRun + 1)) return false;
    Push(L);
    const int table = lua_gettop(L);
    const int total = static_cast<int>(lua_objlen(L, table));
    double run[kRun];
    // 40 entries arrive as runs of 16, 16 and 8, each with the total 40. If entry 20 is no number,
    // take has already had the first run when false is returned. An empty table gives true without
    // a call.
    for (int start = 0; start < total; start += kRun) {
        const int size = std::min(kRun, total - start);
        for (int i = 1; i <= size; ++i)
            lua_rawgeti(L, table, start + i);
        for (int i = 0; i < size; ++i) {
            run[i] = lua_tonumber(L, table + 1 + i);
            // lua_tonumber gives 0 for what is no number, so just a zero needs a second look.
            if (run[i] == 0 && !lua_isnumber(L, table + 1 + i)) return false;
        }
        take(run, static_cast<size_t>(size), static_cast<size_t>(total));
        lua_settop(L, table);
    }
    return true;
}

Value HeldValue::Get(std::string_view key) const {
    if (!IsOpen() || !IsTable()) return {};
    Visit visit(*m_core);
    lua_State* L = visit.Thread();
    Push(L);
    lua_pushlstring(L, key.data(), key.size());
    lua_rawget(L, -2);
    // The raw read runs no script code. Only a missing key in a table with a metatable needs the
    // call below; otherwise the value or nil on top is the result.
    if (lua_isnil(L, -1) && lua_getmetatable(L, -2)) {
        // What it inherits may come from a function, which may fail.
        lua_pushcfunction(L, [](lua_State* state) {
            lua_gettable(state, 1);
            return 1;
        });
        Push(L);
        lua_pushlstring(L, key.data(), key.size());
        return CallFunction(L, 2).front();
    }
    return ToValue(L, -1);
}

void HeldValue::HandTo(lua_State* L, int owner) {
    if (!Push(L)) return;
    if (m_is_handed_over) return lua_pop(L, 1);
    lua_getfenv(L, owner);
    lua_pushvalue(L, -2);
    // The environment gets its strong reference under the same number, by which TakeBack later
    // finds the registry entry.
    lua_rawseti(L, -2, m_reference);
    lua_pop(L, 1);
    lua_createtable(L, 1, 0);
    lua_rawgeti(L, LUA_REGISTRYINDEX, m_core->weak_values);
    lua_setmetatable(L, -2);
    lua_insert(L, -2);
    lua_rawseti(L, -2, 1);
    lua_rawseti(L, LUA_REGISTRYINDEX, m_reference);
    m_is_handed_over = true;
}

void HeldValue::HandOver(ScriptCore& core) {
    lua_State* L = core.state;
    const int top = lua_gettop(L);
    lua_checkstack(L, 12);
    lua_rawgeti(L, LUA_REGISTRYINDEX, core.holders);
    std::vector<ScriptValue*> own;
    ForEachEntry(L, top + 1, [&] {
        Box* box = ToBox(L, -2);
        const std::shared_ptr<void>* instance =
            box && box->value.GetKind() == Value::Kind::Instance ? &box->value.RawShared() : nullptr;
        // A count of 1 means that the box alone keeps the instance. The test must precede the copy
        // below, which raises the count to 2.
        if (!instance || instance->use_count() != 1) return;
        // The collector may be about to end this very box, and it goes on while tables are made here.
        const std::shared_ptr<void> kept = *instance;
        own.clear();
        for (const ClassInfo* type = box->value.RawType(); type; type = type->Base())
            for (const ScriptsMember& member : type->ScriptsMembers())
                member.add_own(member, kept.get(), own);
        if (own.empty()) return;
        const int owner = lua_gettop(L) - 1;
        if (!box->holds_for_client) {
            // A new userdata shares its environment with others, and references stored there could
            // outlive it, so it first gets a table of its own.
            lua_newtable(L);
            lua_setfenv(L, owner);
            box->holds_for_client = true;
        }
        for (ScriptValue* script : own)
            if (auto* held = dynamic_cast<HeldValue*>(script)) held->HandTo(L, owner);
    });
    lua_settop(L, top);
}

void HeldValue::TakeBack(lua_State* L, int index, Box& box) {
    ScriptCore& core = ScriptCore::Of(L);
    const int top = lua_gettop(L);
    lua_checkstack(L, 12);
    lua_getfenv(L, index);
    ForEachEntry(L, top + 1, [&] {
        // References that were let go meanwhile may have been given to other values.
        const int reference = static_cast<int>(lua_tointeger(L, -2));
        lua_rawgeti(L, LUA_REGISTRYINDEX, reference);
        if (IsWeakPlace(L, core)) {
            lua_rawgeti(L, -1, 1);
            // At -1 is what the weak place holds, at -3 what the environment holds. If number 7
            // now belongs to another value that was handed over, the two differ and that one stays
            // weak.
            if (lua_rawequal(L, -1, -3)) {
                lua_pushvalue(L, -1);
                lua_rawseti(L, LUA_REGISTRYINDEX, reference);
            }
            lua_pop(L, 1);
        }
        lua_pop(L, 1);
    });
    lua_settop(L, top);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    // This follows the loop because the environment may hold the last strong reference until then.
    // The globals pushed above shift a negative index: -1 has become -2.
    lua_setfenv(L, index < 0 ? index - 1 : index);
    box.holds_for_client = false;
}

}  // namespace engine
