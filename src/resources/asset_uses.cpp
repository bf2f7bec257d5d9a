/*
 * Records who uses which asset by reading the stored fields of objects, and answers from that
 * whether an asset is in use. Look starts at the roots of the scene, notes the assets that each
 * object refers to, then goes on through those assets until no new one turns up. The result is a
 * map from asset to users, held in s_uses. IsUsed walks it the other way, from the asset up to a
 * scene object that the caller accepts. It doesn't scan by itself: before the first Look the map
 * is empty and the answer is false.
 */
#include "resources/asset_uses.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "core/bus/session.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace game {
namespace {

using engine::ClassInfo;
using engine::Handle;
using engine::Object;
using engine::Property;
using engine::SceneObject;
using engine::Transform;
using engine::Value;
using Kind = Value::Kind;

using Handles = std::vector<Handle>;

struct Uses {
    std::unordered_map<Handle, Handles> users;
    // Frame of the last scan; -1 equals no frame number, so the first Look always scans.
    int frame = -1;
};

SessionPart<Uses> s_uses;
int64_t s_looks = 0;

// The stored fields of a class that can refer to assets. A field that turns out to hold a number or a text is
// set to null here, and skipped from then on.
std::vector<const Property*>& LeadingFields(const ClassInfo& type) {
    // AddFields walks one of these vectors while nested values add further classes to the map.
    // That works because an unordered_map keeps references to its elements valid when it grows.
    static auto* s_fields = new std::unordered_map<const ClassInfo*, std::vector<const Property*>>;
    const auto known = s_fields->find(&type);
    return known != s_fields->end() ? known->second : (*s_fields)[&type] = type.AllStored();
}

// None for scene objects. A reference to a part of a template counts for the whole template.
const Object* AssetOf(const Object* object) {
    // Null comes through as null: both casts give null, there is no owner, and the object itself
    // is returned.
    const auto* component = dynamic_cast<const engine::Component*>(object);
    const SceneObject* owner = component ? &component->Owner() : dynamic_cast<const SceneObject*>(object);
    if (!owner) return object;
    if (!owner->IsTemplate()) return nullptr;
    const Transform* top = &owner->GetTransform();
    while (top->Parent())
        top = top->Parent();
    return &top->Owner();
}

void AddFields(const ClassInfo& type, const void* holder, Handles& found);

// False for a kind of value that can't refer to assets.
bool AddValue(const Value& value, Handles& found) {
    switch (value.GetKind()) {
        case Kind::None:
            // An empty field says nothing about its kind, so it stays among the fields to read: it
            // may hold a reference at the next scan.
            return true;
        case Kind::Reference:
            if (const Object* asset = AssetOf(value.RawObject())) found.push_back(asset->GetHandle());
            return true;
        case Kind::List:
            // The first item that can't refer to assets settles it for the whole list. An empty
            // list gives true and is read again next time.
            for (const Value& item : value.RawList())
                if (!AddValue(item, found)) return false;
            return true;
        case Kind::Table:
            // Only the items are looked at, not the keys, and one that can't refer to assets
            // doesn't rule out the table, whose items may differ in kind.
            for (const auto& [key, item] : value.RawTable())
                AddValue(item, found);
            return true;
        case Kind::Plain:
        case Kind::Instance:
            AddFields(*value.RawType(), engine::InstanceOf(value, *value.RawType()), found);
            // Once all fields of the inner type are null, the field that holds it is dropped as
            // well. A type with two numbers loses both in the line above, so this gives false at
            // the first visit.
            return std::ranges::any_of(LeadingFields(*value.RawType()), [](auto* field) { return field; });
        default:
            return false;
    }
}

void AddFields(const ClassInfo& type, const void* holder, Handles& found) {
    // A reference to the cached pointer: setting it to null drops the field for all objects of the
    // class. When the getter throws, the assignment isn't reached and the field is kept.
    for (const Property*& field : LeadingFields(type)) {
        if (!field) continue;
        // A getter that throws must not fail the load that caused this scan.
        engine::Guarded(field->name, [&] {
            if (!AddValue(field->get(*field, holder), found)) field = nullptr;
        });
    }
}

void AddUsedBy(const Object& user, Handles& found) {
    const auto* object = dynamic_cast<const SceneObject*>(&user);
    if (!object) return AddFields(user.Class(), &user, found);
    for (const engine::Component* component : object->Components())
        AddFields(component->Class(), static_cast<const Object*>(component), found);
    // A template counts as one user, so its children are read along with it. Children of scene
    // objects are left to LookThrough, which notes each as a user of its own.
    if (object->IsTemplate())
        for (const Transform* child : object->GetTransform().Children())
            AddUsedBy(child->Owner(), found);
}

class Search {
  public:
    explicit Search(Uses& uses) : m_uses(uses) {
        for (const Transform* root : engine::Scene::Roots())
            LookThrough(root->Owner());
        // The handle is popped before Note, which may push new ones onto the same vector.
        while (!m_assets.empty()) {
            const Object* asset = Object::Find(m_assets.back());
            m_assets.pop_back();
            if (asset) Note(*asset);
        }
    }

  private:
    void LookThrough(const SceneObject& object) {
        Note(object);
        for (const Transform* child : object.GetTransform().Children())
            LookThrough(child->Owner());
    }
    void Note(const Object& user) {
        m_found.clear();
        AddUsedBy(user, m_found);
        for (const Handle asset : m_found) {
            Handles& users = m_uses.users[asset];
            // No users yet means that the asset is met for the first time. It is queued just then,
            // so assets that refer to each other in a ring don't keep the search going.
            if (users.empty()) m_assets.push_back(asset);
            // Comparing with the last user is enough against duplicates, since Note deals with one
            // user at a time: when it finds A, B, A, the second A sees that user at the end.
            if (users.empty() || users.back() != user.GetHandle()) users.push_back(user.GetHandle());
        }
    }

    Uses& m_uses;
    Handles m_found;
    Handles m_assets;  // still to look at
};

bool IsUsed(Handle asset, const AssetUses::Counts& counts, std::unordered_set<Handle>& seen) {
    const auto users = s_uses->users.find(asset);
    // An asset met before in the same query gives false, which ends rings. If A and B only use
    // each other, A asks B, B asks A again, and neither is used.
    if (users == s_uses->users.end() || !seen.insert(asset).second) return false;
    return std::ranges::any_of(users->second, [&](Handle handle) {
        const Object* user = Object::Find(handle);
        if (!user) return false;
        const auto* object = dynamic_cast<const SceneObject*>(user);
        const bool is_asset = !object || object->IsTemplate();
        if (!(is_asset ? IsUsed(handle, counts, seen) : counts(*object))) return false;
        // The user may have dropped the asset since the scan.
        Handles used;
        // Read last, because it goes through the user's fields anew.
        AddUsedBy(*user, used);
        return std::ranges::find(used, asset) != used.end();
    });
}

}  // namespace

bool AssetUses::IsUsed(const Object& asset, const Counts& counts) {
    std::unordered_set<Handle> seen;
    return game::IsUsed(asset.GetHandle(), counts, seen);
}

int64_t AssetUses::Looks() {
    return s_looks;
}

bool AssetUses::IsFresh() {
    return s_uses->frame == engine::Time::FrameCount();
}

void AssetUses::Look(bool again) {
    if (IsFresh() && !again) return;
    Uses& uses = *s_uses;
    uses.users.clear();
    // Set before the search, so a getter that calls Look() during the scan returns at once instead
    // of starting another.
    uses.frame = engine::Time::FrameCount();
    ++s_looks;
    Search search(uses);
}

}  // namespace game
