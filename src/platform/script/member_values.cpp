#include "platform/script/member_values.h"

#include <algorithm>

#include "platform/script/script_state.h"

namespace engine {
namespace {

char s_entries_key;  // its address is the key of the metatable

// The last plain value that was read from a member. Only compared, never followed.
const void* s_last_copy = nullptr;
const Property* s_last_copied = nullptr;

void* OwnerOf(const Origin& origin) {
    if (Object* object = origin.owner.RawObject()) return object;
    return origin.owner.IsNone() ? nullptr : InstanceOf(origin.owner, *origin.owner.RawType());
}

bool IsList(const Value& value) {
    return value.GetKind() == Value::Kind::List || value.GetKind() == Value::Kind::Numbers;
}

// What a member holds now: one value, or a list. A list that a function gives comes and goes as a whole.
class Held {
  public:
    explicit Held(const Origin& origin) : m_member(*origin.member), m_owner(OwnerOf(origin)) {
        if (!IsThere() || m_member.entries) return;
        m_value = m_member.get(m_member, m_owner);
        m_is_list = IsList(m_value);
        if (m_is_list) m_list = m_value.As<List>();
    }

    bool IsThere() const { return m_owner || m_member.is_static; }
    size_t Count() const {
        if (!IsThere()) return 0;
        if (m_member.entries) return m_member.entries->count(m_member, m_owner);
        return m_is_list ? m_list.size() : 1;
    }
    Value Get(size_t place) const {
        if (m_member.entries) return m_member.entries->get(m_member, m_owner, place);
        return m_is_list ? m_list[place] : m_value;
    }
    void Set(size_t place, const Value& value) {
        if (m_member.entries) return m_member.entries->set(m_member, m_owner, place, value);
        if (!m_is_list) return m_member.set(m_member, m_owner, value);
        if (place + 1 == m_list.size() && value.IsNone())
            m_list.pop_back();
        else if (place == m_list.size())
            m_list.push_back(value);
        else
            m_list[place] = value;
        m_member.set(m_member, m_owner, Value::OfList(m_list));
    }

  private:
    const Property& m_member;
    void* m_owner;
    Value m_value;
    List m_list;
    bool m_is_list = false;
};

bool IsSameRecord(const Value& a, const Value& b) {
    if (a.GetKind() == Value::Kind::List && b.GetKind() == Value::Kind::List)
        return std::ranges::equal(a.RawList(), b.RawList(), IsSameRecord);
    if (a == b) return true;
    if (a.GetKind() != Value::Kind::Instance || b.GetKind() != a.GetKind() || a.RawType() != b.RawType())
        return false;
    const std::vector<const Property*> fields = a.RawType()->AllStored();
    return !fields.empty() && std::ranges::all_of(fields, [&](const Property* field) {
        return IsSameRecord(field->get(*field, a.RawShared().get()), field->get(*field, b.RawShared().get()));
    });
}

bool IsCopy(const Value& record) {
    return record.GetKind() == Value::Kind::Instance && record.RawShared().use_count() <= 2 &&
           !record.RawType()->AllStored().empty();
}

std::shared_ptr<Origin> OriginOf(lua_State* L, const Property& member) {
    auto origin = std::make_shared<Origin>();
    origin->member = &member;
    if (const Box* holder = member.is_static ? nullptr : ToBox(L, 1)) {
        origin->owner = holder->value;
        origin->outer = holder->origin;
        origin->outer_place = holder->place;
    }
    return origin;
}

// Remembers where the records at the top of the stack were read from.
void NoteOrigin(lua_State* L, const Property& member, const Value& value) {
    if (!member.set) return;
    const bool is_list = value.GetKind() == Value::Kind::List;
    if (is_list ? value.RawList().empty() || !IsCopy(value.RawList().front()) : !IsCopy(value)) return;
    const std::shared_ptr<const Origin> origin = OriginOf(L, member);
    const int top = lua_gettop(L);
    for (size_t i = 0; i < (is_list ? value.RawList().size() : 1); ++i) {
        if (is_list) lua_rawgeti(L, top, static_cast<int>(i + 1));
        if (Box* box = ToBox(L, -1)) {
            box->origin = origin;
            box->place = static_cast<uint32_t>(i);
        }
        lua_settop(L, top);
    }
}

// The members that a change of a record reaches: its own, that of the record around it, and so on, as far as
// each still holds what was read from it.
class Places {
  public:
    // To be made before the change.
    Places(const Value& record, const Origin* origin, size_t place)
        : m_record(&record), m_origin(origin), m_place(place) {
        const Value* inner = &record;
        for (; origin; origin = origin->outer.get(), ++m_count) {
            const Held held(*origin);
            if (place >= held.Count() || !IsSameRecord(held.Get(place), *inner)) break;
            inner = &origin->owner;
            place = origin->outer_place;
        }
    }
    void Write() const {
        const Value* record = m_record;
        const Origin* origin = m_origin;
        size_t place = m_place;
        for (int i = 0; i < m_count; ++i, origin = origin->outer.get()) {
            Held(*origin).Set(place, *record);
            record = &origin->owner;
            place = origin->outer_place;
        }
    }

    bool HasChanged() const {
        if (m_count == 0) return false;
        const Held held(*m_origin);
        return m_place < held.Count() && !IsSameRecord(held.Get(m_place), *m_record);
    }

  private:
    const Value* m_record;
    const Origin* m_origin;
    size_t m_place;
    int m_count = 0;
};

// Runs the work on the entries at index 1, and gives how many results it has pushed.
template <class Work>
int WithEntries(lua_State* L, Work&& work) {
    int count = -1;
    try {
        CalledFrom from(L);
        if (const Box* box = ToBox(L, 1); box && box->origin) {
            Held held(*box->origin);
            count = work(*box, held);
        } else {
            count = 0;
        }
    } catch (const std::exception& error) {
        luaL_where(L, 1);
        lua_pushstring(L, error.what());
        lua_concat(L, 2);
    }
    return count >= 0 ? count : lua_error(L);
}

int CurrentLine(lua_State* L) {
    lua_Debug at;
    return lua_getstack(L, 1, &at) && lua_getinfo(L, "l", &at) ? at.currentline : 0;
}

int GetEntry(lua_State* L) {
    return WithEntries(L, [L](const Box& entries, const Held& held) {
        const double key = lua_type(L, 2) == LUA_TNUMBER ? lua_tonumber(L, 2) : 0;
        if (!(key >= 1 && key <= static_cast<double>(held.Count())) || key != std::trunc(key)) return 0;
        const auto place = static_cast<uint32_t>(key - 1);
        const Value value = held.Get(place);
        PushValue(L, value);
        const bool is_changed =
            (entries.place & SourceUses::EntryField) && value.GetKind() == Value::Kind::Plain;
        if (!entries.origin->member->set || !(is_changed || IsCopy(value))) return 1;
        if (Box* record = ToBox(L, -1)) {
            record->origin = entries.origin;
            record->place = place;
            if (is_changed && (entries.place & SourceUses::EntryKept)) record->line = CurrentLine(L);
        }
        return 1;
    });
}

int SetEntry(lua_State* L) {
    return WithEntries(L, [L](const Box& entries, Held& held) {
        const Property& member = *entries.origin->member;
        if (!member.set) throw ArgumentError("\"" + member.name + "\" can only be read");
        const double key = lua_type(L, 2) == LUA_TNUMBER ? lua_tonumber(L, 2) : 0;
        const auto count = static_cast<double>(held.Count());
        if (!(key >= 1 && key <= count + 1 && key == std::trunc(key))) {
            ScriptState::Warn("\"" + member.name + "\" has " + std::to_string(held.Count()) +
                              " entries: what is written elsewhere is lost");
            return 0;
        }
        if (key > count && lua_isnil(L, 3)) return 0;  // there is none to take away
        const Origin& origin = *entries.origin;
        const Places places(origin.owner, origin.outer.get(), origin.outer_place);
        held.Set(static_cast<size_t>(key - 1), ToArgument(L, 3));
        places.Write();
        return 0;
    });
}

int CountEntries(lua_State* L) {
    return WithEntries(L, [L](const Box&, const Held& held) {
        lua_pushnumber(L, static_cast<double>(held.Count()));
        return 1;
    });
}

void PushEntries(lua_State* L, const Property& member, unsigned uses) {
    Box* box = new (lua_newuserdata(L, sizeof(Box))) Box;
    box->origin = OriginOf(L, member);
    box->place = uses;
    lua_pushlightuserdata(L, &s_entries_key);
    lua_rawget(L, LUA_REGISTRYINDEX);
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        lua_createtable(L, 0, 5);
        static constexpr luaL_Reg kFunctions[] = {
            {"__index", GetEntry}, {"__newindex", SetEntry}, {"__len", CountEntries}, {"__gc", EndBox}};
        for (const luaL_Reg& function : kFunctions) {
            lua_pushcfunction(L, function.func);
            lua_setfield(L, -2, function.name);
        }
        lua_pushliteral(L, "locked");
        lua_setfield(L, -2, "__metatable");
        lua_pushlightuserdata(L, &s_entries_key);
        lua_pushvalue(L, -2);
        lua_rawset(L, LUA_REGISTRYINDEX);
    }
    lua_setmetatable(L, -2);
}

// False for an entry that the script has kept for itself, in a line that also changes others.
bool RefreshEntry(lua_State* L, Box& box) {
    if (box.line && box.line != CurrentLine(L)) return false;
    // o.list[i].x, o.list[i].y = 1, 2 reads the entry twice before it writes.
    const Held held(*box.origin);
    if (box.place >= held.Count()) return true;
    const Value now = held.Get(box.place);
    if (now.GetKind() == Value::Kind::Plain && now.RawType() == box.value.RawType()) box.value = now;
    return true;
}

}  // namespace

void PushMember(lua_State* L, const Property& member, void* self) {
    const auto takes_entry = [&] {
        const unsigned uses = ScriptCore::Of(L).sources.UsesOf(L, member.name);
        if (uses & SourceUses::Other) {
            if (uses & SourceUses::EntryWrite)
                ScriptState::Warn("\"" + member.name +
                                  "[...] = ...\" is lost in a line that also takes the whole list: give it a "
                                  "line of its own");
            return false;
        }
        if (!(uses & SourceUses::Entry)) return false;
        PushEntries(L, member, uses);
        return true;
    };
    if (member.entries && takes_entry()) return;
    const Value value = member.get(member, self);
    if (!member.entries && member.set && IsList(value) && takes_entry()) return;
    PushValue(L, value);
    switch (value.GetKind()) {
        case Value::Kind::List:
        case Value::Kind::Instance:
            NoteOrigin(L, member, value);
            break;
        case Value::Kind::Plain:
            s_last_copy = lua_touserdata(L, -1);
            s_last_copied = &member;
            break;
        default:
            break;
    }
}

void TakeMember(lua_State* L, const Property& member, void* self) {
    Box* box = member.is_static ? nullptr : ToBox(L, 1);
    if (!box) return member.set(member, self, ToArgument(L, 3));
    if (box->origin && box->value.GetKind() == Value::Kind::Plain && !RefreshEntry(L, *box)) {
        box->origin = nullptr;
        return member.set(member, self, ToArgument(L, 3));
    }
    const Places places(box->value, box->origin.get(), box->place);
    member.set(member, self, ToArgument(L, 3));
    places.Write();
    if (box->origin || box != s_last_copy || !s_last_copied->set) return;
    s_last_copy = nullptr;
    const std::string& from = s_last_copied->name;
    if (ScriptCore::Of(L).sources.IsWrittenInObject(L, from))
        ScriptState::Warn("\"" + from + "." + member.name + " = ...\" changes a copy of " +
                          s_last_copied->owner->Name() + "." + from +
                          "; keep it in a variable, change that, and write it back");
}

void CallOnMember(const Box& record, const std::function<void()>& method) {
    if (record.value.GetKind() != Value::Kind::Instance) return method();
    const Places places(record.value, record.origin.get(), record.place);
    method();
    if (places.HasChanged()) places.Write();
}

}  // namespace engine
