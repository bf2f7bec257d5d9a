/*
 * Describes the colour, alpha and clip offset of widgets and panels as named getter and setter
 * pairs, and sets or tweens them on one component or on many. ComponentsBelow gathers the
 * components under a root, and SetAll, TweenEach and TweenTogether take that list. In these calls
 * T is deduced from the member alone, so a plain 0 can be passed for a float member.
 */
#pragma once

#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_panel.h"
#include "ui/api/ui_tween.h"

namespace game {

// The members that UI tweens animate.
template <class C>
inline constexpr engine::Member<C, engine::Color> kColor{
    "color", [](C& shown) { return shown.color; },
    [](C& shown, engine::Color color) { shown.color = color; }};
template <class C>
inline constexpr engine::Member<C, float> kColorAlpha{"alpha", [](C& shown) { return shown.color.a; },
                                                      [](C& shown, float alpha) { shown.color.a = alpha; }};
inline constexpr engine::Member<engine::UIPanel, float> kPanelAlpha{
    "alpha", [](engine::UIPanel& panel) { return panel.alpha; },
    [](engine::UIPanel& panel, float alpha) { panel.alpha = alpha; }};
inline constexpr engine::Member<engine::UIPanel, engine::Vector2> kClipOffset{
    "clipOffset", [](engine::UIPanel& panel) { return panel.clipOffset; },
    [](engine::UIPanel& panel, engine::Vector2 offset) { panel.clipOffset = offset; }};

// Sets the member and stops running effects on it, which would overwrite the value.
template <class C, class T>
void SetAtOnce(C& component, const engine::Member<C, T>& value, std::type_identity_t<T> to) {
    engine::Motion::Interrupt(&component, value.name);
    value.set(component, to);
}

// Tweens of many components: one each, or one for all. They end with the root, and skip destroyed components.
template <class C>
using Components = std::vector<engine::Ref<C>>;

template <class C>
Components<C> ComponentsBelow(const engine::Transform& root, bool inactive = false) {
    // The list is a snapshot, so components added below the root later are not in it. Holding Refs
    // lets SetAll notice a component destroyed in the meantime.
    const auto all = root.Owner().GetAllBelow<C>(inactive);
    return {all.begin(), all.end()};
}

// Leaves running tweens alone, unlike SetAtOnce, so one that still animates the member can
// overwrite the value.
template <class C, class T>
void SetAll(const Components<C>& components, const engine::Member<C, T>& value, std::type_identity_t<T> to) {
    for (const engine::Ref<C>& component : components)
        if (component) value.set(*component, to);
}

// Maker is UiTween or engine::Tween.
template <class Maker, class C, class T>
std::vector<engine::Tween> TweenEach(engine::Transform& root, const Components<C>& components,
                                     const engine::Member<C, T>& value, std::type_identity_t<T> to,
                                     float duration) {
    std::vector<engine::Tween> tweens;
    // The result has one tween for each entry, in the order of the components. No start value is
    // passed, only the end.
    for (const engine::Ref<C>& component : components)
        tweens.push_back(Maker::To(component.Get(), value, to, duration).SetTarget(&root));
    return tweens;
}

template <class Maker, class C, class T>
engine::Tween TweenTogether(engine::Transform& root, const Components<C>& components,
                            const engine::Member<C, T>& value, std::type_identity_t<T> from,
                            std::type_identity_t<T> to, float duration) {
    return Maker::FromTo(components, value, from, to, duration).SetTarget(&root);
}

}  // namespace game
