/*
 * Casts rays against the colliders, moves the bodies, and tells components when something enters
 * or leaves a trigger. Both ray casts share one walk over the colliders and differ only in what
 * they keep of the hits. Triggers work by comparison: each TellTriggers collects the pairs that
 * touch now and reports the differences from the pairs kept by the call before.
 */
#include "platform/engine/physics.h"

#include <algorithm>
#include <utility>

#include "platform/engine/rigid_body.h"
#include "platform/engine/scene_object.h"
#include "platform/system/guard.h"

namespace engine {
namespace {

// Hands each collider on the way to the visitor.
template <class Visit>
void Cast(const Ray& ray, float length, int layers, const Visit& visit) {
    // With a direction of length 1, distances along the ray are in world units and can be compared
    // with length.
    Ray unit{ray.origin, ray.direction.Normalized()};
    if (unit.direction.SquaredLength() == 0) return;
    for (Collider* collider : Collider::All()) {
        // Bit n of the mask lets layer n through: a mask of 5 is binary 101, so layers 0 and 2
        // pass.
        if (!(static_cast<unsigned>(layers) >> (collider->Owner().layer & 31) & 1)) continue;
        Collider::Entry entry;
        if (!collider->Meets(unit, entry) || entry.distance > length) continue;
        visit(RayHit{unit.origin + unit.direction * entry.distance, entry.normal, entry.distance, collider,
                     entry.face});
    }
}

struct Contact {
    Ref<Collider> trigger;
    Ref<Collider> other;
    // Compares handles because Ref's own comparison takes all dead targets for equal, which would
    // mix up contacts whose colliders are gone.
    bool operator==(const Contact& contact) const {
        return trigger.GetHandle() == contact.trigger.GetHandle() &&
               other.GetHandle() == contact.other.GetHandle();
    }
};

std::vector<Contact>& Contacts() {
    static auto* contacts = new std::vector<Contact>;
    return *contacts;
}

bool Touching(const Bounds& a, const Bounds& b) {
    return a.low.x <= b.high.x && b.low.x <= a.high.x && a.low.y <= b.high.y && b.low.y <= a.high.y &&
           a.low.z <= b.high.z && b.low.z <= a.high.z;
}

template <class Tell>
void TellContact(const Contact& contact, Tell tell) {
    if (!contact.trigger) return;
    // A callback may add or remove components or destroy either collider, so the loop runs over
    // its own references and checks both sides before each call.
    std::vector<Ref<Component>> components;
    for (Component* component : contact.trigger->Owner().Components())
        components.emplace_back(component);
    for (const auto& component : components)
        if (component && contact.other)
            Guarded(component->Class().Name(), [&] { tell(*component, *contact.other); });
}

}  // namespace

void Physics::Advance(float seconds) {
    if (!s_automatic) return;
    for (RigidBody* body : RigidBody::All())
        body->Advance(seconds);
}

void Physics::TellTriggers() {
    const std::vector<Collider*>& all = Collider::All();
    std::vector<Contact> now;
    if (std::ranges::any_of(all, &Collider::isTrigger)) {
        static auto& others = *new std::vector<std::pair<Collider*, Bounds>>;  // keeps its room
        others.clear();
        for (Collider* collider : all)
            if (!collider->isTrigger) others.emplace_back(collider, collider->WorldBounds());
        for (Collider* trigger : all) {
            if (!trigger->isTrigger) continue;
            const Bounds room = trigger->WorldBounds();
            // Only boxes are compared, and touching edges count. Colliders of the trigger's own
            // object are passed over.
            for (const auto& [other, bounds] : others)
                if (&other->Owner() != &trigger->Owner() && Touching(room, bounds))
                    now.push_back({trigger, other});
        }
    }
    if (now.empty() && Contacts().empty()) return;
    // The new contacts are stored before the first callback, and the loops below use local copies,
    // so nothing a callback does can disturb them.
    const std::vector<Contact> before = std::exchange(Contacts(), now);
    for (const Contact& contact : before)
        if (std::ranges::find(now, contact) == now.end())
            TellContact(contact, [](Component& component, Collider& other) { component.TriggerLeft(other); });
    for (const Contact& contact : now)
        if (std::ranges::find(before, contact) == before.end())
            TellContact(contact,
                        [](Component& component, Collider& other) { component.TriggerEntered(other); });
}

RayHit Physics::RayCast(const Ray& ray, float length, int layers) {
    RayHit nearest;
    Cast(ray, length, layers, [&](const RayHit& hit) {
        // At equal distances the first collider wins; the stable sort in RayCastAll puts the same
        // one in front.
        if (!nearest.collider || hit.distance < nearest.distance) nearest = hit;
    });
    return nearest;
}

std::vector<RayHit> Physics::RayCastAll(const Ray& ray, float length, int layers) {
    std::vector<RayHit> hits;
    Cast(ray, length, layers, [&](const RayHit& hit) { hits.push_back(hit); });
    std::stable_sort(hits.begin(), hits.end(),
                     [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
    return hits;
}

}  // namespace engine
