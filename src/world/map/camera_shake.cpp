/*
 * Shakes the transform for 2.4 times the duration given, so 0.5 becomes 1.2, on a clock that
 * ignores the time scale.
 */
#include "world/map/camera_shake.h"

#include "platform/tween/tween.h"

namespace game {

void CameraShake::Shake(float duration, engine::Vector3 strength, int vibrato) {
    constexpr float kLonger = 2.4f;
    StopShake();
    engine::Tween::ShakePosition(&GetTransform(), duration * kLonger, strength, vibrato, 90, false)
        .SetIgnoreTimeScale();
}

void CameraShake::StopShake() {
    engine::Tween::Kill(&GetTransform());
}

}  // namespace game
