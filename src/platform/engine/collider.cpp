/*
 * Keeps the list of switched-on colliders and computes world bounds and ray hits for boxes,
 * capsules and meshes. Switching on appends to the shared list and switching off blanks a place;
 * All closes the gaps before handing the list out, and m_place has to match the index in between.
 * Meets takes the shape's world form from the current transform at every call. When it returns
 * true, entry holds the distance, in lengths of ray.direction, and a unit normal turned against
 * the ray.
 */
#include "platform/engine/collider.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

#include "platform/engine/scene_object.h"

namespace engine {
namespace {

// In the order in which they were switched on. Those switched off leave gaps, which are closed when somebody
// looks: thousands may end in one frame.
struct Running {
    std::vector<Collider*> colliders;
    bool has_gaps = false;
};

Running& TheRunning() {
    // Never deleted, so colliders that are switched off while the program shuts down still find
    // the list.
    static auto* running = new Running;
    return *running;
}

constexpr float kThin = 1e-12f;  // squared length of a side that isn't there

}  // namespace

// Closing gaps keeps the order: [A, null, C] becomes [A, C], and C's m_place goes from 2 to 1. The
// reference shows the live list, so switching colliders while walking through it can leave nulls
// or move its storage.
const std::vector<Collider*>& Collider::All() {
    Running& running = TheRunning();
    if (std::exchange(running.has_gaps, false)) {
        std::erase(running.colliders, nullptr);
        for (size_t i = 0; i < running.colliders.size(); ++i)
            running.colliders[i]->m_place = i;
    }
    return running.colliders;
}

void Collider::SwitchedOn() {
    // The size counts the gaps too, so the place is right even before they are closed.
    m_place = TheRunning().colliders.size();
    TheRunning().colliders.push_back(this);
}

void Collider::SwitchedOff() {
    // Blanking costs the same however long the list is, and moves no other collider. It needs a
    // valid m_place, so SwitchedOn must have come before.
    TheRunning().colliders[m_place] = nullptr;
    TheRunning().has_gaps = true;
}

// ---- Box

Bounds BoxCollider::WorldBounds() const {
    Matrix to_world = GetTransform().ToWorld();
    Bounds bounds;
    for (int corner = 0; corner < 8; ++corner) {
        // Each bit of the number picks a side of one axis: corner 5, binary 101, gives (0.5, -0.5,
        // 0.5).
        Vector3 sign{corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f};
        bounds.Add(to_world.Point(center + Vector3::Scale(size, sign)));
    }
    return bounds;
}

bool BoxCollider::Meets(const Ray& ray, Entry& entry) const {
    Matrix to_world = GetTransform().ToWorld();
    // Half the box's edges, as they lie in the world, span a space in which the box reaches from -1 to 1.
    std::array<Vector3, 3> edge{to_world.x * (size.x / 2), to_world.y * (size.y / 2),
                                to_world.z * (size.z / 2)};
    std::array<float, 3> reach{1, 1, 1};
    int thin = -1;
    for (int i = 0; i < 3; ++i) {
        if (edge[static_cast<size_t>(i)].SquaredLength() > kThin) continue;
        // With two missing edges the box is at best a line, which no ray is taken to hit. One
        // missing edge leaves a flat plate that can still be hit.
        if (thin >= 0) return false;
        thin = i;
    }
    if (thin >= 0) {
        auto flat = static_cast<size_t>(thin);
        edge[flat] = Vector3::Cross(edge[(flat + 1) % 3], edge[(flat + 2) % 3]).Normalized();
        // The product of two short edges may be too short to turn into a direction.
        if (edge[flat].SquaredLength() == 0)
            edge[flat] = Vector3::Cross(edge[(flat + 1) % 3].Normalized(), edge[(flat + 2) % 3].Normalized())
                             .Normalized();
        if (edge[flat].SquaredLength() == 0) return false;
        reach[flat] = 0;
    }
    // Each pair of sides is parallel to two edges: measure along their common normal.
    Vector3 from = ray.origin - to_world.Point(center);
    float enter = -std::numeric_limits<float>::max(), leave = std::numeric_limits<float>::max();
    for (size_t i = 0; i < 3; ++i) {
        Vector3 normal = Vector3::Cross(edge[(i + 1) % 3].Normalized(), edge[(i + 2) % 3].Normalized());
        float extent = std::fabs(Vector3::Dot(edge[i], normal)) * reach[i];
        float start = Vector3::Dot(from, normal), speed = Vector3::Dot(ray.direction, normal);
        // The ray runs along this pair of sides: it either misses for good or gets no limit from
        // them.
        if (std::fabs(speed) < 1e-9f) {
            if (std::fabs(start) > extent) return false;
            continue;
        }
        // With extent 1, start -5 and speed 1 the ray is between the sides from 4 to 6. The length
        // of normal cancels out in the division, so it needn't be 1.
        float first = (-extent - start) / speed, last = (extent - start) / speed;
        if (first > last) std::swap(first, last);
        // The ray is inside only once it has passed into every pair, so the latest entry counts
        // and its side gives the normal.
        if (first > enter) {
            enter = first;
            entry.normal = normal.Normalized() * (speed > 0 ? -1.0f : 1.0f);
        }
        leave = std::min(leave, last);
    }
    entry.distance = enter;
    // A box that the ray leaves before having entered all pairs is missed. So is one that lies
    // behind the origin or contains it. By then entry may have been written to all the same.
    return enter <= leave && enter >= 0;
}

// ---- Capsule

bool CapsuleCollider::Core(Vector3& low, Vector3& high, float& world_radius) const {
    Matrix to_world = GetTransform().ToWorld();
    std::array<Vector3, 3> axis{to_world.x, to_world.y, to_world.z};
    auto along = static_cast<size_t>(std::clamp(direction, 0, 2));
    float wide = std::max(axis[(along + 1) % 3].Length(), axis[(along + 2) % 3].Length());
    world_radius = radius * wide;
    // The height includes the round ends. At scale 1, height 2 and radius 0.5 leave 0.5 to each
    // side of the middle; a height below twice the radius leaves 0, a ball.
    float half = std::max(0.0f, axis[along].Length() * height / 2 - world_radius);
    Vector3 middle = to_world.Point(center), way = axis[along].Normalized() * half;
    low = middle - way;
    high = middle + way;
    // The outputs are filled in even when this is false, and WorldBounds relies on that.
    return world_radius * world_radius > kThin && axis[along].SquaredLength() > kThin;
}

Bounds CapsuleCollider::WorldBounds() const {
    Vector3 low, high;
    float around;
    Core(low, high, around);
    Bounds bounds;
    for (Vector3 end : {low, high}) {
        bounds.Add(end - Vector3::One() * around);
        bounds.Add(end + Vector3::One() * around);
    }
    return bounds;
}

bool CapsuleCollider::Meets(const Ray& ray, Entry& entry) const {
    Vector3 low, high;
    float around;
    if (!Core(low, high, around)) return false;
    bool met = false;
    entry.distance = std::numeric_limits<float>::max();
    // Solves a*t*t + 2*b*t + c = 0 for the nearer root. A ball of radius 1 centred 5 ahead of a
    // unit ray gives a=1, b=-5, c=24, so t=4. A tiny a means no movement towards the core, as when
    // the ray runs along the axis.
    auto solve = [&](Vector3 from, Vector3 speed, float& distance) {
        float a = speed.SquaredLength(), b = Vector3::Dot(from, speed),
              c = from.SquaredLength() - around * around;
        float root = b * b - a * c;
        if (a < 1e-12f || root < 0) return false;
        distance = (-b - std::sqrt(root)) / a;
        return distance >= 0;
    };
    auto take = [&](float distance, Vector3 core) {
        if (distance >= entry.distance) return;
        met = true;
        entry.distance = distance;
        entry.normal = (ray.origin + ray.direction * distance - core).Normalized();
    };
    float distance;
    for (Vector3 end : {low, high})
        if (solve(ray.origin - end, ray.direction, distance)) take(distance, end);
    Vector3 way = high - low;
    float length = way.Length();
    if (length > 1e-6f) {
        way = way / length;
        Vector3 from = ray.origin - low;
        // Taking out the part along the axis reduces the endless cylinder to a circle, which the
        // same solver handles.
        Vector3 flat = from - way * Vector3::Dot(from, way),
                speed = ray.direction - way * Vector3::Dot(ray.direction, way);
        if (solve(flat, speed, distance)) {
            float at = Vector3::Dot(from + ray.direction * distance, way);
            // Hits beyond the two ends aren't on the capsule's side; there the balls decide.
            if (at >= 0 && at <= length) take(distance, low + way * at);
        }
    }
    return met;
}

// ---- Mesh

Bounds MeshCollider::WorldBounds() const {
    Matrix to_world = GetTransform().ToWorld();
    Bounds bounds;
    for (Vector3 vertex : vertices)
        bounds.Add(to_world.Point(vertex));
    return bounds;
}

bool MeshCollider::Meets(const Ray& ray, Entry& entry) const {
    Matrix to_world = GetTransform().ToWorld();
    entry.distance = std::numeric_limits<float>::max();
    bool met = false;
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        std::array<Vector3, 3> corner;
        bool valid = true;
        for (size_t j = 0; j < 3; ++j) {
            // A negative index turns into a huge number here and fails the same bounds test as one
            // that is too large.
            auto index = static_cast<size_t>(triangles[i + j]);
            if ((valid = valid && index < vertices.size())) corner[j] = to_world.Point(vertices[index]);
        }
        if (!valid) continue;
        Vector3 a = corner[1] - corner[0], b = corner[2] - corner[0], normal = Vector3::Cross(a, b);
        float facing = Vector3::Dot(ray.direction, normal);
        // Only triangles whose normal points against the ray are hit, so back sides and edge-on
        // ones are skipped. The normal's squared length grows with the fourth power of the sides,
        // hence kThin squared.
        if (facing >= 0 || normal.SquaredLength() <= kThin * kThin) continue;
        Vector3 from = ray.origin - corner[0];
        float distance = -Vector3::Dot(from, normal) / facing;
        if (distance < 0 || distance >= entry.distance) continue;
        Vector3 across = Vector3::Cross(from, ray.direction);
        // u and v are the weights of corners 1 and 2 at the hit. Both must be at least 0 and their
        // sum at most 1; points on an edge count as inside.
        float u = Vector3::Dot(b, across) / -facing, v = Vector3::Dot(a, across) / facing;
        if (u < 0 || v < 0 || u + v > 1) continue;
        met = true;
        // The last number is the triangle's index: i = 6 gives 2. At equal distances the earlier
        // triangle stays.
        entry = {distance, normal.Normalized(), static_cast<int>(i / 3)};
    }
    return met;
}

}  // namespace engine
