#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/engine/scene_object.h"

namespace engine {

// All objects that exist, and the ways to make, find and end them.
class Scene {
  public:
    // The first active object with that name, or behind an absolute path "a/b/c" from a top object.
    static SceneObject* Find(std::string_view name);
    static const std::vector<Transform*>& Roots();
    // All components of a class on active objects, top objects in order, parents before children.
    template <class T>
    static std::vector<T*> All(bool inactive = false) {
        std::vector<T*> all;
        for (size_t i = 0; i < Roots().size(); ++i)
            for (T* found : Roots()[i]->Owner().template GetAllBelow<T>(inactive))
                all.push_back(found);
        return all;
    }

    // A copy of the whole tree with the stored fields of its components. References inside the tree lead to
    // the copy. The copy has the original's name; its creation hooks have run when the call returns.
    static SceneObject* Instantiate(const SceneObject& original, Transform* parent = nullptr);

    // Takes effect when this frame's late updates are over. Destroying twice is harmless.
    static void Destroy(Object* target, double delay = 0);
    // Gone, and detached from its parent, when the call returns.
    static void DestroyNow(Object* target);

    // A free-standing object (an asset, a material): it lives until it is destroyed.
    template <class T, class... Arguments>
    static T* Make(Arguments&&... arguments) {
        return static_cast<T*>(Keep(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    static Object* Keep(std::unique_ptr<Object> object);

    // An object of a tree that stays outside the scene: components are added and fields set, but
    // nothing is created or started. Such trees are what Instantiate copies.
    static SceneObject* CreateTemplate(std::string_view name, Transform* parent = nullptr);

    // Ends everything: between tests, and when the program ends.
    static void Clear();

  private:
    friend class SceneObject;
    friend class Component;
    friend class Transform;
    friend class Loop;

    static void DestroyDue();
    static void FreeDead();
    static void End(SceneObject& object);
    static void Bury(SceneObject& object);
    static void EndComponent(Component& component);
};

}  // namespace engine
