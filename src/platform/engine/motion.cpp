/*
 * Keeps track of which effect currently drives a member of an object, and ends effects by number.
 * Records are found by object handle and member name in one registry shared by the whole program.
 * Effects are numbered from a single rising counter, so a higher number means a later claim, and 0
 * means none. Taking over, interrupting and settling work by clearing or comparing these numbers
 * in the record. Settling also puts the member at rest.
 */
#include "platform/engine/motion.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "platform/engine/scene_object.h"

namespace engine {

// Ties a member's name to the calls that read and write it, so that animated values pass through
// the Transform's own setters.
const Member<Transform, Vector3> kLocalPosition{
    "localPosition", [](Transform& place) { return place.LocalPosition(); },
    [](Transform& place, Vector3 value) { place.SetLocalPosition(value); }};
const Member<Transform, Vector3> kLocalScale{
    "localScale", [](Transform& place) { return place.LocalScale(); },
    [](Transform& place, Vector3 value) { place.SetLocalScale(value); }};
const Member<Transform, Quaternion> kLocalRotation{
    "localRotation", [](Transform& place) { return place.LocalRotation(); },
    [](Transform& place, Quaternion value) { place.SetLocalRotation(value); }};

// The records of all animated members, by object. Most objects have none, which one look-up tells.
struct Motion::Registry {
    // An object without records has no entry here, since Drop removes a list that becomes empty.
    std::unordered_map<Handle, std::vector<std::shared_ptr<Record>>> records;
    // The number of objects at which Add next looks for entries of objects that are gone.
    size_t sweep_at = 256;
    uint64_t last_number = 0;

    static Registry& Get() {
        static auto* registry = new Registry;
        return *registry;
    }
    // The list may change as soon as a record is added or dropped, so copy it before running
    // setters.
    const std::vector<std::shared_ptr<Record>>* Of(Handle object) const {
        if (records.empty()) return nullptr;
        const auto found = records.find(object);
        return found == records.end() ? nullptr : &found->second;
    }
};

std::shared_ptr<Motion::Record> Motion::Find(Handle object, std::string_view name) {
    if (const auto* records = Registry::Get().Of(object))
        for (const auto& record : *records)
            if (record->name == name) return record;
    return nullptr;
}

// Hands out a fresh number even without an object or record, so callers can use the result either
// way.
uint64_t Motion::TakeOver(const Object* object, std::string_view name) {
    const uint64_t number = NextNumber();
    if (const auto record = object ? Find(object->GetHandle(), name) : nullptr) {
        record->leader = record->goal_of = 0;
        record->settled = number;  // also stops delayed effects that haven't begun yet
    }
    return number;
}

bool Motion::IsTakenFrom(uint64_t number, const Object* object, std::string_view name) {
    const auto record = object ? Find(object->GetHandle(), name) : nullptr;
    // For effect 5, a leader or goal numbered 7 means it was taken over; its own 5 doesn't.
    return record && std::max(record->leader, record->goal_of) > number;
}

void Motion::Interrupt(const Object* object, std::string_view name) {
    const auto record = object ? Find(object->GetHandle(), name) : nullptr;
    if (!record || record->leader == 0) return;
    // Compares with leader, so it has to come before leader is cleared. A goal set by another
    // effect stays.
    if (record->goal_of == record->leader) record->goal_of = 0;
    record->leader = 0;
}

void Motion::Add(std::shared_ptr<Record> record) {
    Registry& registry = Registry::Get();
    // Sweeping only at a limit that grows with the survivors keeps adding cheap. If 100 objects
    // are left at 256, the next sweep waits for 456.
    if (registry.records.size() >= registry.sweep_at) {
        std::erase_if(registry.records, [](const auto& entry) { return !Object::Find(entry.first); });
        registry.sweep_at = registry.records.size() * 2 + 256;
    }
    registry.records[record->object].push_back(std::move(record));
}

void Motion::Drop(const Record& record) {
    auto& all = Registry::Get().records;
    const auto found = all.find(record.object);
    if (found == all.end()) return;
    // Compares addresses, not names, so just this record goes. The registry may have held its last
    // reference, so record must not be used after this line.
    std::erase_if(found->second, [&](const auto& known) { return known.get() == &record; });
    if (found->second.empty()) all.erase(found);
}

uint64_t Motion::NextNumber() {
    return ++Registry::Get().last_number;
}

// Setters may run callbacks that start and end effects, so these functions work on copies of the record
// lists.

void Motion::PutAtRest(const Object& original, Object& copy) {
    // Looks up the original's records, as the copy has its own handle.
    const auto* records = Registry::Get().Of(original.GetHandle());
    if (!records) return;
    for (const auto& record : std::vector(*records))
        record->PutAtRest(original, copy);
}

void Motion::Settle(SceneObject& tree) {
    if (Registry::Get().records.empty()) return;
    // Everything is gathered before anything is settled, because callbacks could change the tree
    // as well as the records. The shared pointers keep dropped records alive until the loop is
    // done.
    std::vector<std::shared_ptr<Record>> all;
    const auto take = [&all](const Object& object) {
        if (const auto* records = Registry::Get().Of(object.GetHandle()))
            all.insert(all.end(), records->begin(), records->end());
    };
    for (const Transform* place : tree.GetAllBelow<Transform>(true)) {
        take(*place);
        for (const Component* component : place->Owner().Components())
            take(*component);
    }
    for (const auto& record : all)
        Settle(*record);
}

void Motion::Settle(const Object& object, std::string_view name) {
    if (const auto record = Find(object.GetHandle(), name)) Settle(*record);
}

void Motion::Settle(Record& record) {
    // The number is taken before the setter runs. If this is 8, an effect numbered 5 is cleared
    // below, while one that a callback starts as 9 survives.
    record.settled = NextNumber();
    // The object may be gone already; the record's numbers are still cleared.
    if (Object* object = Object::Find(record.object)) record.PutAtRest(*object, *object);
    for (uint64_t* effect : {&record.goal_of, &record.leader, &record.cover})
        if (*effect < record.settled) *effect = 0;
}

}  // namespace engine
