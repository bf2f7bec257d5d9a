#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "platform/tween/tween.h"

namespace game {

// Makes the tweens of widgets; see engine::Tween for each call. They ignore the time scale, since windows are
// also used while the game is paused. What belongs to the scene (sprites, materials, particles) uses
// engine::Tween, on game time.
class UiTween {
    using Tween = engine::Tween;

  public:
    template <class C, class T>
    static Tween To(C* object, const engine::Member<C, T>& member, std::type_identity_t<T> end,
                    float duration) {
        return OnUiClock(Tween::To(object, member, end, duration));
    }
    template <class T>
    static Tween FromTo(T start, T end, engine::Function<void(T)> set, float duration,
                        std::function<void()> ended = {}) {
        return OnUiClock(Tween::FromTo<T>(start, end, std::move(set), duration, std::move(ended)));
    }
    template <class C, class T>
    static Tween FromTo(const std::vector<engine::Ref<C>>& objects, const engine::Member<C, T>& member,
                        std::type_identity_t<T> start, std::type_identity_t<T> end, float duration) {
        return OnUiClock(Tween::FromTo(objects, member, start, end, duration));
    }
    template <class C, class T>
    static Tween Over(C* object, const engine::Member<C, T>& member,
                      std::function<T(std::type_identity_t<T>, float)> shown, float duration) {
        return OnUiClock(Tween::Over<C, T>(object, member, std::move(shown), duration));
    }

  private:
    static Tween OnUiClock(Tween tween) { return tween.SetIgnoreTimeScale(); }
};

}  // namespace game
