/*
 * Carries changes that a script makes to a record back to the member the record was read from.
 * PushMember pushes the value and notes an Origin in its box, with a link to the origin of the
 * holder, so nested reads form a chain. TakeMember and CallOnMember build Places before the
 * change, which counts how many links still match, and write along these links afterwards, from
 * the inside out.
 */
#include "platform/script/member_values.h"

#include <algorithm>

namespace engine {
namespace {

// The address that getters and setters work on; null for a member of the class itself, whose
// origin has no owner.
void* OwnerOf(const Origin& origin) {
    if (Object* object = origin.owner.RawObject()) return object;
    return origin.owner.IsNone() ? nullptr : InstanceOf(origin.owner, *origin.owner.RawType());
}

// The current value of a member: one record, or a list of them.
class Held {
  public:
    explicit Held(const Origin& origin) : m_member(*origin.member), m_owner(OwnerOf(origin)) {
        // Without an owner the value stays None and Count gives 0, so callers stop there.
        if (m_owner || m_member.is_static) m_value = m_member.get(m_member, m_owner);
    }

    size_t Count() const { return IsList() ? m_value.RawList().size() : !m_value.IsNone(); }
    const Value& Get(size_t place) const { return IsList() ? m_value.RawList()[place] : m_value; }
    void Set(size_t place, const Value& record) const {
        if (place >= Count()) return;
        if (!IsList()) return m_member.set(m_member, m_owner, record);
        // A member can only be set whole, so one record is replaced in a copy of the list and the
        // entire list is written.
        List list = m_value.RawList();
        list[place] = record;
        m_member.set(m_member, m_owner, Value::OfList(std::move(list)));
    }

  private:
    bool IsList() const { return m_value.GetKind() == Value::Kind::List; }

    const Property& m_member;
    void* m_owner;
    Value m_value;
};

// Compares by content, since two reads of one member give separate copies. Types without stored
// fields never match this way: all_of would be true for an empty list.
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
    // Right after the push, a fresh copy has two holders: the value that was read and the box. A
    // third means that the instance is shared, so changes reach it without being written back.
    return record.GetKind() == Value::Kind::Instance && record.RawShared().use_count() <= 2 &&
           !record.RawType()->AllStored().empty();
}

std::shared_ptr<Origin> OriginOf(lua_State* L, const Property& member) {
    auto origin = std::make_shared<Origin>();
    origin->member = &member;
    if (const Box* holder = member.is_static ? nullptr : ToBox(L, 1)) {
        origin->owner = holder->value;
        // For a record c read from b, itself read from a, the owner is b and outer is the origin
        // of b in a.
        origin->outer = holder->origin;
        origin->outer_place = holder->place;
    }
    return origin;
}

// Remembers where the records at the top of the stack were read from.
void NoteOrigin(lua_State* L, const Property& member, const Value& value) {
    // Without a setter nothing could be written back.
    if (!member.set) return;
    const bool is_list = value.GetKind() == Value::Kind::List;
    if (is_list ? value.RawList().empty() || !IsCopy(value.RawList().front()) : !IsCopy(value)) return;
    // All records of a list share one origin and differ only in place.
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

// Writes a changed record back to the member it was read from, then that member's own record, and so on
// outwards. It stops at a member that has changed since it was read.
class Places {
  public:
    // To be made before the change.
    Places(const Value& record, const Origin* origin, size_t place)
        : m_record(&record), m_origin(origin), m_place(place) {
        const Value* inner = &record;
        for (; origin; origin = origin->outer.get(), ++m_count) {
            const Held held(*origin);
            // Suppose c was read from b and b from a. If both still match, the count is 2. If a
            // has got another b since, it is 1, and only the script's own copy of b is updated.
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
            // The order matters: this changes the owner, and the next round writes that owner one
            // level further out.
            Held(*origin).Set(place, *record);
            record = &origin->owner;
            place = origin->outer_place;
        }
    }

    bool HasChanged() const {
        if (m_count == 0) return false;
        // Compares with what the member holds now, so a method that only reads doesn't set off the
        // setter.
        const Held held(*m_origin);
        return m_place < held.Count() && !IsSameRecord(held.Get(m_place), *m_record);
    }

  private:
    // Only pointers are kept, so the box must stay alive until Write is done.
    const Value* m_record;
    const Origin* m_origin;
    size_t m_place;
    int m_count = 0;
};

}  // namespace

void PushMember(lua_State* L, const Property& member, void* self) {
    // The local value must live until NoteOrigin is done, as IsCopy counts it as one of the two
    // holders.
    const Value value = member.get(member, self);
    PushValue(L, value);
    NoteOrigin(L, member, value);
}

void TakeMember(lua_State* L, const Property& member, void* self) {
    const Box* box = member.is_static ? nullptr : ToBox(L, 1);
    if (!box) return member.set(member, self, ToArgument(L, 3));
    // A box without an origin, such as that of an object, gives a count of 0, and Write does
    // nothing.
    const Places places(box->value, box->origin.get(), box->place);
    member.set(member, self, ToArgument(L, 3));
    places.Write();
}

void CallOnMember(const Box& record, const std::function<void()>& method) {
    const Places places(record.value, record.origin.get(), record.place);
    // If the method throws, nothing is written back.
    method();
    if (places.HasChanged()) places.Write();
}

}  // namespace engine
