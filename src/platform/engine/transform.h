#pragma once

#include <string_view>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

// Place and family of a scene object; every object has exactly one.
class Transform : public Component {
  public:
    Vector3 LocalPosition() const { return m_local_position; }
    void SetLocalPosition(Vector3 place) { Change(m_local_position, place); }
    // One axis, the others as they are.
    void SetLocalX(float x) { SetLocalPosition({x, m_local_position.y, m_local_position.z}); }
    void SetLocalY(float y) { SetLocalPosition({m_local_position.x, y, m_local_position.z}); }
    void SetLocalZ(float z) { SetLocalPosition({m_local_position.x, m_local_position.y, z}); }
    void MoveLocal(Vector3 way) { SetLocalPosition(m_local_position + way); }
    Quaternion LocalRotation() const { return m_local_rotation; }
    void SetLocalRotation(Quaternion turn) { Change(m_local_rotation, turn); }
    Vector3 LocalScale() const { return m_local_scale; }
    void SetLocalScale(Vector3 scale) { Change(m_local_scale, scale); }
    Matrix ToParent() const { return Matrix::Of(m_local_position, m_local_rotation, m_local_scale); }

    Transform* Parent() const { return m_parent; }
    // Leaves the old parent at once and becomes the last child. Keeps the local values, or, when asked, the
    // place in the world. Becoming a child of one's own descendant is refused with an ArgumentError. Who
    // moves below an object that is being destroyed is destroyed too; who is being destroyed stays where it
    // is.
    void SetParent(Transform* parent, bool keep_world = false);

    int ChildCount() const { return static_cast<int>(m_children.size()); }
    Transform* GetChild(int index) const;  // none outside the range
    const std::vector<Transform*>& Children() const { return m_children; }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsLastSibling() { SetSiblingIndex(-1); }
    bool IsChildOf(const Transform& ancestor) const;  // or the ancestor itself

    // "a/b/c": a direct child at each name, the first match in order, inactive ones included. "" is this one.
    Transform* Find(std::string_view path) const;

    const Matrix& ToWorld() const { return Placed().to_world; }
    Vector3 Position() const { return Placed().to_world.move; }
    void SetPosition(Vector3 world);
    Quaternion Rotation() const { return Placed().rotation; }
    void SetRotation(Quaternion world);
    Vector3 LocalAngles() const { return m_local_rotation.ToEuler(); }
    void SetLocalAngles(Vector3 degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }
    Vector3 Angles() const { return Rotation().ToEuler(); }
    void SetAngles(Vector3 degrees) { SetRotation(Quaternion::Euler(degrees)); }
    Vector3 WorldScale() const { return Placed().scale; }

    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }

    Vector3 PointToWorld(Vector3 local) const { return ToWorld().Point(local); }
    Vector3 PointToLocal(Vector3 world) const { return ToWorld().Inverse().Point(world); }
    Vector3 DirectionToLocal(Vector3 world) const { return ToWorld().Inverse().Direction(world); }

    // From its own space to another's, or to the world's for none. The way leads through their nearest common
    // parent, so that nothing above that matters: a window may be growing from nothing.
    Matrix ToSpaceOf(const Transform* other) const;
    // Moves it to a point of another's space, likewise.
    void PlaceAt(const Transform& other, Vector3 point) {
        SetLocalPosition(other.ToSpaceOf(m_parent).Point(point));
    }

    void ResetLocal();
    void Rotate(Vector3 degrees) { SetLocalRotation(m_local_rotation * Quaternion::Euler(degrees)); }
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    void LookAt(Vector3 point);
    void Translate(Vector3 way, bool own_axes = true);

  private:
    friend class SceneObject;
    friend class Scene;

    // Trees are walked by functions that call themselves.
    static constexpr int kMostLevels = 1000;

    std::vector<Transform*>& Family() const;  // among whom it is listed
    void Attach(Transform* parent);
    void Detach();
    bool IsEnding() const;  // or an ancestor
    // ArgumentError when a tree of that many levels can't hang below the parent.
    static void CheckLevels(const Transform* parent, int levels);

    // Where it stands in the world, worked out when asked for. While a place is out of date, so are all
    // below.
    struct Place {
        Matrix to_world;
        Quaternion rotation;
        Vector3 scale{1, 1, 1};
    };
    const Place& Placed() const {
        if (m_moved) WorkOutPlace();
        return m_place;
    }
    void WorkOutPlace() const;
    void MarkMoved();
    template <class T>
    void Change(T& value, const T& wanted) {
        value = wanted;
        if (!m_moved) MarkMoved();
    }

    Vector3 m_local_position;
    Quaternion m_local_rotation;
    Vector3 m_local_scale{1, 1, 1};
    mutable Place m_place;
    mutable bool m_moved = true;

    Transform* m_parent = nullptr;
    std::vector<Transform*> m_children;
    int m_levels = 1;  // of the tree from here down, at least
};

}  // namespace engine
