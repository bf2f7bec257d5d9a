#pragma once

#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/tween/tween.h"

namespace game {

// A value of a component, for tweens of one component, of many with a tween each, and of many at once. The
// tweens end with their target; components that are gone before it are left out.
template <class C, class T>
struct Animated {
    T (*get)(C&);
    void (*set)(C&, T);
};

template <class C>
using Components = std::vector<engine::Ref<C>>;

template <class C>
Components<C> ComponentsBelow(const engine::Transform& root, bool inactive = false) {
    const auto all = root.Owner().GetAllBelow<C>(inactive);
    return {all.begin(), all.end()};
}

template <class C, class T>
void SetAll(const Components<C>& components, const Animated<C, T>& value, std::type_identity_t<T> to) {
    for (const engine::Ref<C>& component : components)
        if (component) value.set(*component, to);
}

// From what the component has when the tween starts.
template <class C, class T>
engine::Tween TweenOne(engine::Ref<C> component, Animated<C, T> value, std::type_identity_t<T> to,
                       float duration, engine::Object* target = nullptr) {
    return engine::Tween::To<T>([=] { return component ? value.get(*component) : T(); },
                                [=](T now) {
                                    if (component) value.set(*component, now);
                                },
                                to, duration)
        .SetTarget(target ? target : component.Get());
}

template <class C, class T>
std::vector<engine::Tween> TweenEach(engine::Transform& root, const Components<C>& components,
                                     Animated<C, T> value, std::type_identity_t<T> to, float duration) {
    std::vector<engine::Tween> tweens;
    for (const engine::Ref<C>& component : components)
        tweens.push_back(TweenOne(component, value, to, duration, &root));
    return tweens;
}

template <class C, class T>
engine::Tween TweenTogether(engine::Transform& root, Components<C> components, Animated<C, T> value,
                            std::type_identity_t<T> from, std::type_identity_t<T> to, float duration) {
    return engine::Tween::FromTo<T>(
               from, to, [=](T now) { SetAll(components, value, now); }, duration)
        .SetTarget(&root);
}

}  // namespace game
