#pragma once

#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/tween/tween.h"

namespace game {

inline constexpr engine::Member<engine::UIPanel, float> kPanelAlpha{
    "alpha", [](engine::UIPanel& panel) { return panel.alpha; },
    [](engine::UIPanel& panel, float alpha) { panel.alpha = alpha; }};

// Tweens of one component, of many with a tween each, and of many at once. They end with their target;
// components that are gone before it are left out.
template <class C>
using Components = std::vector<engine::Ref<C>>;

template <class C>
Components<C> ComponentsBelow(const engine::Transform& root, bool inactive = false) {
    const auto all = root.Owner().GetAllBelow<C>(inactive);
    return {all.begin(), all.end()};
}

template <class C, class T>
void SetAll(const Components<C>& components, const engine::Member<C, T>& value, std::type_identity_t<T> to) {
    for (const engine::Ref<C>& component : components)
        if (component) value.set(*component, to);
}

template <class C, class T>
std::vector<engine::Tween> TweenEach(engine::Transform& root, const Components<C>& components,
                                     const engine::Member<C, T>& value, std::type_identity_t<T> to,
                                     float duration) {
    std::vector<engine::Tween> tweens;
    for (const engine::Ref<C>& component : components)
        tweens.push_back(engine::Tween::To(component.Get(), value, to, duration).SetTarget(&root));
    return tweens;
}

template <class C, class T>
engine::Tween TweenTogether(engine::Transform& root, const Components<C>& components,
                            const engine::Member<C, T>& value, std::type_identity_t<T> from,
                            std::type_identity_t<T> to, float duration) {
    return engine::Tween::FromTo(components, value, from, to, duration).SetTarget(&root);
}

}  // namespace game
