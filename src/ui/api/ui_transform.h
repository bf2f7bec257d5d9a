#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/engine/function.h"
#include "platform/engine/transform.h"

namespace engine {
class UIInput;
}

namespace game {

// Wraps an object of a window and gives access to the text, icon, slider and depth that it shows. The "first"
// widget is the one on the object itself or, without one, the first below it. A missing object reads as
// empty, and writing to it does nothing.
class UITransform {
  public:
    using Transform = engine::Transform;

    explicit UITransform(Transform* trans = nullptr) : m_trans(trans) {}

    bool IsNULL() const { return !m_trans; }
    Transform* GetTransform() const { return m_trans.Get(); }
    engine::SceneObject* GameObject() const;
    // The nearest one of that name.
    UITransform Item(std::string_view name) const;

    std::string Text() const;  // of the first label
    void SetText(const std::string& text) const;
    bool Active() const;
    void SetActive(bool active) const;  // with everything below
    std::string Icon() const;           // the texture of the first texture widget
    void SetIcon(const std::string& icon) const;
    float SliderValue() const;
    void SetSliderValue(float value) const;
    engine::UIInput* Input() const;
    void AddInputChange(engine::Function<void()> callback) const;
    Transform* Parent() const { return m_trans ? m_trans->Parent() : nullptr; }
    void SetParent(Transform* parent) const;

    int Depth() const;  // of the first widget
    // Sets the depth of all widgets, and the sorting order, too.
    void SetDepth(int depth) const;
    int SortingOrder() const;
    void SetSortingOrder(int order) const;
    int SortingLayerId() const;
    void SetSortingLayerId(int id) const;  // renderers and panels
    int ToolkitSortingLayerId() const;
    void SetToolkitSortingLayerId(int id) const;  // panels alone
    int Layer() const;
    void SetLayer(int layer) const;

    // The callback replaces those of the play-tween component. An empty one clears them.
    void PlayTween(bool forward = true, engine::Function<void()> callback = {}) const;

  private:
    template <class T>
    T* First() const;
    template <class T>
    std::vector<T*> All() const;

    engine::Ref<Transform> m_trans;
};

// For the views of windows that are written in the client. Finds the objects of one window by name. Prepared
// names are searched for once and then cached.
class TransContainer {
  public:
    explicit TransContainer(engine::Transform* root = nullptr) { Init(root); }
    void Init(engine::Transform* root, const std::vector<std::string>& need_names = {});
    // Preparing a name twice is an error.
    void Prepare(const std::vector<std::string>& need_names);
    UITransform Item(const std::string& name) const;

  private:
    engine::Ref<engine::Transform> m_root;
    std::unordered_map<std::string, UITransform> m_hash;
};

}  // namespace game
