#include "platform/engine/physics.h"

#include <algorithm>

#include "platform/engine/scene_object.h"

namespace engine {
namespace {

// Hands each collider on the way to the visitor.
template <class Visit>
void Cast(const Ray& ray, float length, int layers, const Visit& visit) {
    Ray unit{ray.origin, ray.direction.Normalized()};
    if (unit.direction.SquaredLength() == 0) return;
    for (Collider* collider : Collider::All()) {
        if (!(static_cast<unsigned>(layers) >> (collider->Owner().layer & 31) & 1)) continue;
        Collider::Entry entry;
        if (!collider->Meets(unit, entry) || entry.distance > length) continue;
        visit(RayHit{unit.origin + unit.direction * entry.distance, entry.normal, entry.distance, collider,
                     entry.face});
    }
}

}  // namespace

RayHit Physics::RayCast(const Ray& ray, float length, int layers) {
    RayHit nearest;
    Cast(ray, length, layers, [&](const RayHit& hit) {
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
