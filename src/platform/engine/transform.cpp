/*
 * Keeps the tree of transforms and works out where each stands in the world. A transform is listed
 * with its parent's children or, without a parent, among the roots or templates; Attach and Detach
 * change the list and the parent pointer together. The local values are what is stored, and world
 * places are derived from them on demand. Setters just mark places as out of date, and the next
 * question works them out from the parent down.
 */
#include "platform/engine/transform.h"

#include <algorithm>

#include "platform/engine/scene.h"
#include "platform/engine/scene_lists.h"

namespace engine {

// The answer follows m_parent, so Attach asks after setting it and Detach before clearing it.
std::vector<Transform*>& Transform::Family() const {
    if (m_parent) return m_parent->m_children;
    return Owner().IsTemplate() ? Lists().templates : Lists().roots;
}

void Transform::Attach(Transform* parent) {
    m_parent = parent;
    MarkMoved();
    Family().push_back(this);
    // Raises the counts upwards until an ancestor is high enough already. A tree of 3 levels below
    // a parent with 2 makes that parent 4; a grandparent with 3 becomes 5, one with 6 ends the
    // walk.
    int levels = m_levels;
    for (Transform* above = parent; above && above->m_levels <= levels; above = above->m_parent)
        above->m_levels = ++levels;
}

void Transform::Detach() {
    // From both ends: siblings mostly go in order.
    auto& family = Family();
    // With five siblings the places are tried in the order 0, 4, 1, 3, 2.
    for (size_t first = 0, last = family.size(); first < last; ++first) {
        const size_t place = family[first] == this ? first : --last;
        if (family[place] != this) continue;
        family.erase(family.begin() + static_cast<std::ptrdiff_t>(place));
        break;
    }
    // Only a parent left without children is counted anew. Other counts stay, so m_levels may be
    // higher than the real depth but not lower.
    if (m_parent && m_parent->m_children.empty()) m_parent->m_levels = 1;
    m_parent = nullptr;
    MarkMoved();
}

bool Transform::IsEnding() const {
    for (const Transform* at = this; at; at = at->m_parent)
        if (at->Owner().IsDying()) return true;
    return false;
}

void Transform::CheckLevels(const Transform* parent, int levels) {
    // Adds one for each ancestor: 3 levels fit below a parent that is itself at level 997, and not
    // at 998.
    for (const Transform* above = parent; above; above = above->m_parent)
        if (++levels > kMostLevels)
            throw ArgumentError("objects nested too deep below \"" + parent->Name() + "\"");
}

void Transform::SetParent(Transform* parent, bool keep_world) {
    if (parent == m_parent || Owner().IsDying()) return;
    // The checks come before Detach, so an error leaves the tree as it was.
    if (parent && parent->IsChildOf(*this))
        throw ArgumentError("\"" + Name() + "\" can't become a child of its own child");
    if (parent && parent->IsEnding()) return Scene::Destroy(&Owner());
    CheckLevels(parent, m_levels);
    // Read before the move, because afterwards they would be worked out from the new parent.
    Vector3 position = Position();
    Quaternion rotation = Rotation();
    Vector3 scale = WorldScale();
    Detach();
    Attach(parent);
    if (keep_world) {
        SetPosition(position);
        SetRotation(rotation);
        Vector3 above = parent ? parent->WorldScale() : Vector3::One();
        // A world scale of 2 below a parent of 4 becomes 0.5. Below a parent of 0 no local value
        // could give 2, so it is kept undivided.
        auto ratio = [](float a, float b) { return b != 0 ? a / b : a; };
        SetLocalScale({ratio(scale.x, above.x), ratio(scale.y, above.y), ratio(scale.z, above.z)});
    }
    Owner().UpdateActive();
}

Transform* Transform::GetChild(int index) const {
    return index >= 0 && index < ChildCount() ? m_children[static_cast<size_t>(index)] : nullptr;
}

int Transform::SiblingIndex() const {
    const auto& family = Family();
    return static_cast<int>(std::find(family.begin(), family.end(), this) - family.begin());
}

void Transform::SetSiblingIndex(int index) {
    // The index counts without the transform itself: a in "a b c d" moved to 2 gives "b c a d". An
    // index out of range means the end.
    auto& family = Family();
    if (std::erase(family, this) == 0) return;
    if (index < 0 || index > static_cast<int>(family.size())) index = static_cast<int>(family.size());
    family.insert(family.begin() + index, this);
}

bool Transform::IsChildOf(const Transform& ancestor) const {
    for (const Transform* at = this; at; at = at->m_parent)
        if (at == &ancestor) return true;
    return false;
}

Transform* Transform::Find(std::string_view path) const {
    const Transform* at = this;
    while (!path.empty()) {
        size_t end = path.find('/');
        std::string_view name = path.substr(0, end);
        path = end == std::string_view::npos ? std::string_view() : path.substr(end + 1);
        // There is no way back to a later sibling: if two children are called "a", "a/b" searches
        // just the first.
        auto child = std::find_if(at->m_children.begin(), at->m_children.end(),
                                  [&](const Transform* item) { return item->Name() == name; });
        if (child == at->m_children.end()) return nullptr;
        at = *child;
    }
    return const_cast<Transform*>(at);
}

void Transform::WorkOutPlace() const {
    const Matrix own = ToParent();
    if (m_parent) {
        // Brings the ancestors up to date first, so that no valid place stands below an outdated
        // one. MarkMoved relies on this.
        const Place& above = m_parent->Placed();
        m_place = {above.to_world * own, above.rotation * m_local_rotation,
                   Vector3::Scale(above.scale, m_local_scale)};
    } else {
        m_place = {own, m_local_rotation, m_local_scale};
    }
    m_moved = false;
}

void Transform::MarkMoved() {
    m_moved = true;
    // A child already marked has its whole tree marked, so the walk can skip it.
    for (Transform* child : m_children)
        if (!child->m_moved) child->MarkMoved();
}

Matrix Transform::ToSpaceOf(const Transform* other) const {
    Matrix up, down;
    // Climbs to the nearest transform that is the other or above it. With no other, or one from a
    // separate tree, it climbs past the root and ends with none.
    const Transform* common = this;
    for (; common && !(other && other->IsChildOf(*common)); common = common->m_parent)
        up = common->ToParent() * up;
    for (const Transform* at = other; at != common; at = at->m_parent)
        down = at->ToParent() * down;
    // When the other is an ancestor nothing has to be inverted.
    return other == common ? up : down.Inverse() * up;
}

void Transform::SetPosition(Vector3 world) {
    SetLocalPosition(m_parent ? m_parent->PointToLocal(world) : world);
}

void Transform::SetRotation(Quaternion world) {
    SetLocalRotation(m_parent ? m_parent->Rotation().Inverse() * world : world);
}

void Transform::ResetLocal() {
    SetLocalPosition({});
    SetLocalRotation({});
    SetLocalScale(Vector3::One());
}

void Transform::RotateAround(Vector3 point, Vector3 axis, float degrees) {
    Quaternion turn = Quaternion::AngleAxis(degrees, axis);
    // Turning (3, 0, 0) by 180 degrees about the up axis through (1, 0, 0) leads to (-1, 0, 0).
    Vector3 position = point + turn * (Position() - point);
    SetRotation(turn * Rotation());
    SetPosition(position);
}

void Transform::LookAt(Vector3 point) {
    // A point at its own position gives no direction, so the rotation stays.
    if (point != Position()) SetRotation(Quaternion::LookRotation(point - Position()));
}

void Transform::Translate(Vector3 way, bool own_axes) {
    // Without own axes the way is along the parent's axes, not the world's.
    MoveLocal(own_axes ? m_local_rotation * way : way);
}

}  // namespace engine
