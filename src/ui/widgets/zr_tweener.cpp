/*
 * Kills the old tween before it starts a new one, so that two don't drive Set at the same time.
 */
#include "ui/widgets/zr_tweener.h"

namespace game {

void ZRTweener::SwitchedOn() {
    tween.Kill();
    Set(startValue);
    tween = engine::Tween::FromTo<engine::Vector3>(
                startValue, endValue, [this](engine::Vector3 value) { Set(value); }, duration)
                .SetTarget(this)
                .SetCurve(animationCurve)
                .SetLoops(style == Loop ? -1 : 1);
}

}  // namespace game
