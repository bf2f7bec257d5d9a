/*
 * Reads and changes the objects of a window through a wrapper that tolerates a missing object, and
 * finds such objects by name for a container. Calls either test the wrapped transform themselves
 * or hand it on to UiUtil, whose label, slider and parent helpers accept null. Getters mostly look
 * at the first matching component, while the setters for depth and sorting layer write to all of
 * them. The container answers from its prepared names first and searches below its root for
 * others.
 */
#include "ui/api/ui_transform.h"

#include "core/scene/scene_effects.h"
#include "core/scene/scene_graph.h"
#include "platform/drawing/renderer.h"
#include "platform/system/error.h"
#include "platform/system/read_number.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_play_tween.h"
#include "ui/api/ui_util.h"
#include "ui/icons/icon_util.h"

namespace game {

using engine::UIPanel;
using engine::UIWidget;

// Passing true takes in inactive objects too, so a hidden window can be read and filled before it
// is shown.
template <class T>
T* UITransform::First() const {
    return m_trans ? m_trans->Owner().GetBelow<T>(true) : nullptr;
}

template <class T>
std::vector<T*> UITransform::All() const {
    return m_trans ? m_trans->Owner().GetAllBelow<T>(true) : std::vector<T*>();
}

engine::SceneObject* UITransform::GameObject() const {
    return m_trans ? &m_trans->Owner() : nullptr;
}

// A name that is not found gives an empty wrapper, so calls can be chained without a test between
// them.
UITransform UITransform::Item(std::string_view name) const {
    return UITransform(m_trans ? Util::GetTrans(m_trans.Get(), name) : nullptr);
}

std::string UITransform::Text() const {
    return UiUtil::GetLabel(m_trans.Get());
}

void UITransform::SetText(const std::string& text) const {
    UiUtil::SetLabel(m_trans.Get(), text);
}

bool UITransform::Active() const {
    return m_trans && m_trans->Owner().IsActiveSelf();
}

void UITransform::SetActive(bool active) const {
    if (m_trans) Util::SetActive(m_trans.Get(), active);
}

std::string UITransform::Icon() const {
    const auto* widget = First<engine::UITexture>();
    return widget && widget->mainTexture ? widget->mainTexture->name : std::string();
}

void UITransform::SetIcon(const std::string& icon) const {
    if (m_trans) IconUtil::LoadIcon(m_trans.Get(), icon);
}

float UITransform::SliderValue() const {
    return UiUtil::GetSlider(m_trans.Get());
}

void UITransform::SetSliderValue(float value) const {
    UiUtil::SetSlider(m_trans.Get(), value);
}

engine::UIInput* UITransform::Input() const {
    return First<engine::UIInput>();
}

// Adds to the callbacks already there, whereas PlayTween replaces them, so setting up the same
// input twice adds the callback twice.
void UITransform::AddInputChange(engine::Function<void()> callback) const {
    if (auto* input = Input()) input->onChange.Add(std::move(callback));
}

// A null parent leaves the object where it is instead of detaching it.
void UITransform::SetParent(Transform* parent) const {
    UiUtil::SetParent(m_trans.Get(), parent);
}

int UITransform::Depth() const {
    const auto* widget = First<UIWidget>();
    return widget ? widget->depth : 0;
}

// Differences between the widgets are lost: depths 3 and 5 both become 10 after SetDepth(10).
void UITransform::SetDepth(int depth) const {
    for (UIWidget* widget : All<UIWidget>())
        widget->depth = depth;
    SetSortingOrder(depth);
}

int UITransform::SortingOrder() const {
    const auto* renderer = First<engine::Renderer>();
    return renderer ? renderer->sortingOrder : 0;
}

void UITransform::SetSortingOrder(int order) const {
    if (m_trans) Util::AdjustSortingOrder(m_trans.Get(), order);
}

// The layer name is expected to be a number in text form, as SetSortingLayerId writes it: 12 is
// stored as "12" and read back as 12. A name with no number reads as 0, the same as a missing
// renderer.
int UITransform::SortingLayerId() const {
    const auto* renderer = First<engine::Renderer>();
    return renderer ? engine::ReadLeadingNumber<int>(renderer->sortingLayerName).value_or(0) : 0;
}

void UITransform::SetSortingLayerId(int id) const {
    for (engine::Renderer* renderer : All<engine::Renderer>())
        renderer->sortingLayerName = std::to_string(id);
    SetToolkitSortingLayerId(id);
}

int UITransform::ToolkitSortingLayerId() const {
    const auto* panel = First<UIPanel>();
    return panel ? panel->SortingLayerId() : 0;
}

void UITransform::SetToolkitSortingLayerId(int id) const {
    for (UIPanel* panel : All<UIPanel>())
        panel->SetSortingLayerId(id);
}

int UITransform::Layer() const {
    return m_trans ? m_trans->Owner().layer : 0;
}

void UITransform::SetLayer(int layer) const {
    if (m_trans) m_trans->Owner().SetLayer(layer);
}

// Without a play-tween component the callback is dropped and not called.
void UITransform::PlayTween(bool forward, engine::Function<void()> callback) const {
    auto* player = First<engine::UIPlayTween>();
    if (!player) return;
    // Set before Play, so that the callback is in place even if the tween finishes at once.
    player->onFinished.Set(std::move(callback));
    player->Play(forward);
}

// A null root keeps the current one. Names cached earlier stay in the cache when the root changes.
void TransContainer::Init(engine::Transform* root, const std::vector<std::string>& need_names) {
    if (root) m_root = root;
    Prepare(need_names);
}

// Does nothing before a root is set. When a name is already cached this throws, and the names
// stored earlier in the loop stay.
void TransContainer::Prepare(const std::vector<std::string>& need_names) {
    if (need_names.empty() || !m_root) return;
    Util::NamedTrans found;
    Util::GetAllTrans(m_root.Get(), need_names, found);
    for (const auto& [name, trans] : found)
        if (!m_hash.try_emplace(name, trans).second)
            throw engine::ArgumentError("\"" + name + "\" is prepared already");
}

// A name that was not prepared is searched for again on each call and is not added to the cache,
// so prepare names that are used often.
UITransform TransContainer::Item(const std::string& name) const {
    if (name.empty()) return UITransform();
    const auto known = m_hash.find(name);
    if (known != m_hash.end()) return known->second;
    return UITransform(m_root ? Util::GetTrans(m_root.Get(), name) : nullptr);
}

}  // namespace game
