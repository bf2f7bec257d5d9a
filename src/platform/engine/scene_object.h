#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/class.h"
#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/transform.h"

namespace engine {

// A thing in the scene: a name, a transform, components. The scene owns it; hold a Ref.
class SceneObject : public Object {
  public:
    std::string name;
    std::string tag;
    int layer = 0;

    ~SceneObject() override;

    // A new active object at the top of the scene, or below a parent with its local values at rest.
    static SceneObject* Create(std::string_view name = {}, Transform* parent = nullptr);

    Transform& GetTransform() { return m_transform; }
    const Transform& GetTransform() const { return m_transform; }

    bool IsActiveSelf() const { return m_active; }
    bool IsActive() const { return m_active_in_scene; }  // with all its ancestors
    // The own flag only.
    void SetActive(bool active);
    // The flags of the whole subtree: on from the top, off from the bottom. What is on then is told to its
    // components, which may hide some of it again.
    void SetTreeActive(bool active);

    // With the whole subtree.
    void SetLayer(int value);

    template <class T>
    T* Add() {
        return static_cast<T*>(Adopt(std::unique_ptr<Component>(new T), Described<T>()));
    }
    // By class name; none when no such component class exists.
    Component* Add(std::string_view class_name);

    // The first component of that class or one derived from it.
    template <class T>
    T* Get() const {
        for (const auto& component : m_components)
            if (T* found = Cast<T>(component.get())) return found;
        return Place<T>();
    }
    Component* Get(const ClassInfo& type) const;
    template <class T>
    T* GetOrAdd() {
        T* found = Get<T>();
        return found ? found : Add<T>();
    }
    // Itself first, then depth first, parents before children.
    template <class T>
    T* GetBelow(bool inactive = false) const {
        return VisitBelow<T>(inactive, [](T*) { return true; });
    }
    template <class T>
    std::vector<T*> GetAllBelow(bool inactive = false) const {
        std::vector<T*> all;
        VisitBelow<T>(inactive, [&](T* found) { return all.push_back(found), false; });
        return all;
    }
    // Itself first, then its ancestors.
    template <class T>
    T* GetAbove() const {
        for (const Transform* at = &m_transform; at; at = at->Parent())
            if (T* found = at->Owner().template Get<T>()) return found;
        return nullptr;
    }
    std::vector<Component*> Components() const;

    // Calls the described method on each component that has one, with one argument or none; steps are
    // started. Inactive objects get no messages.
    void SendMessage(std::string_view method, const Value* argument = nullptr);

    bool IsDying() const { return m_dying; }
    // Part of a template: no callbacks, not in the scene.
    bool IsTemplate() const { return m_template; }

  private:
    friend class Scene;
    friend class Component;
    friend class Transform;

    SceneObject();
    static SceneObject* Make(std::string_view name, Transform* parent, bool is_template);

    template <class T>
    static T* Cast(Component* component) {
        if (component->m_dying) return nullptr;
        if constexpr (std::is_same_v<T, Component>)
            return component;
        else
            return dynamic_cast<T*>(component);
    }
    // The transform, where it is what is asked for.
    template <class T>
    T* Place() const {
        if constexpr (std::is_base_of_v<T, Transform>)
            return Cast<T>(const_cast<Transform*>(&m_transform));
        else
            return nullptr;
    }
    template <class T>
    static const ClassInfo& Described() {
        static const ClassInfo& info = SetUpClass<T>();
        return info;
    }
    template <class T, class Visit>
    T* VisitBelow(bool inactive, const Visit& visit) const {
        if (!inactive && !m_active_in_scene) return nullptr;
        if (T* own = Place<T>())
            if (visit(own)) return own;
        for (size_t i = 0; i < m_components.size(); ++i)
            if (T* found = Cast<T>(m_components[i].get()))
                if (visit(found)) return found;
        for (Transform* child : m_transform.m_children)
            if (T* found = child->Owner().template VisitBelow<T>(inactive, visit)) return found;
        return nullptr;
    }

    Component* Adopt(std::unique_ptr<Component> component, const ClassInfo& type);
    void SetTreeFlags(bool active);
    void UpdateActive();
    void Refresh(Component& component);
    static void BringToLife(Component& component);

    bool m_active = true;
    bool m_active_in_scene = false;
    bool m_dying = false;
    bool m_template = false;
    Transform m_transform;
    std::vector<std::unique_ptr<Component>> m_components;
};

}  // namespace engine
