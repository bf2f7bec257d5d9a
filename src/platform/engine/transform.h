#pragma once

#include <string_view>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

// Place and family of a scene object; every object has exactly one.
class Transform : public Component {
  public:
    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};

    Transform* Parent() const { return m_parent; }
    // Leaves the old parent at once and becomes the last child. Keeps the local values, or, when asked, the
    // place in the world. Becoming a child of one's own descendant is refused with an ArgumentError. Who moves
    // below an object that is being destroyed is destroyed too; who is being destroyed stays where it is.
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

    Matrix ToWorld() const;
    Vector3 Position() const;
    void SetPosition(Vector3 world);
    Quaternion Rotation() const;
    void SetRotation(Quaternion world);
    Vector3 LocalAngles() const { return localRotation.ToEuler(); }
    void SetLocalAngles(Vector3 degrees) { localRotation = Quaternion::Euler(degrees); }
    Vector3 Angles() const { return Rotation().ToEuler(); }
    void SetAngles(Vector3 degrees) { SetRotation(Quaternion::Euler(degrees)); }
    Vector3 WorldScale() const;

    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }

    Vector3 PointToWorld(Vector3 local) const { return ToWorld().Point(local); }
    Vector3 PointToLocal(Vector3 world) const { return ToWorld().Inverse().Point(world); }
    Vector3 DirectionToLocal(Vector3 world) const { return ToWorld().Inverse().Direction(world); }

    void ResetLocal();
    void Rotate(Vector3 degrees) { localRotation = localRotation * Quaternion::Euler(degrees); }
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

    Transform* m_parent = nullptr;
    std::vector<Transform*> m_children;
    int m_levels = 1;  // of the tree from here down, at least
};

}  // namespace engine
