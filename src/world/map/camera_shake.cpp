#include "world/map/camera_shake.h"

#include "platform/engine/transform.h"

namespace game {

void CameraShake::Shake(float duration, engine::Vector3 strength, int vibrato) {
    constexpr float kLonger = 2.4f;
    StopShake();
    m_rest = GetTransform().LocalPosition();
    m_shake = engine::Tween::ShakePosition(&GetTransform(), duration * kLonger, strength, vibrato, 90, false)
                  .SetIgnoreTimeScale();
}

void CameraShake::StopShake() {
    if (m_shake.IsPlaying()) GetTransform().SetLocalPosition(m_rest);
    engine::Tween::Kill(&GetTransform());
}

}  // namespace game
