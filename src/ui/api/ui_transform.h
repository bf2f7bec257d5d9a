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

// A named place in a window, for the client's own screens: what it shows and how it lies. "First" is the
// object itself, then what is below it. A place that is missing reads as nothing, and writing to it does
// nothing.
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
    // For all widgets, and the order of drawing with it.
    void SetDepth(int depth) const;
    int SortingOrder() const;
    void SetSortingOrder(int order) const;
    int SortingLayerId() const;
    void SetSortingLayerId(int id) const;  // renderers and panels
    int ToolkitSortingLayerId() const;
    void SetToolkitSortingLayerId(int id) const;  // panels alone
    int Layer() const;
    void SetLayer(int layer) const;

    // The callback takes the place of those of the play-tween component, also when it is none.
    void PlayTween(bool forward = true, engine::Function<void()> callback = {}) const;

  private:
    template <class T>
    T* First() const;
    template <class T>
    std::vector<T*> All() const;

    engine::Ref<Transform> m_trans;
};

// The places of one window by name. Those that are prepared are looked for once.
class TransContainer {
  public:
    explicit TransContainer(engine::Transform* root = nullptr) { Init(root); }
    void Init(engine::Transform* root, const std::vector<std::string>& need_names = {});
    // A name twice is an error.
    void Prepare(const std::vector<std::string>& need_names);
    UITransform Item(const std::string& name) const;

  private:
    engine::Ref<engine::Transform> m_root;
    std::unordered_map<std::string, UITransform> m_hash;
};

}  // namespace game
