#pragma once

#include "platform/engine/component.h"
#include "platform/tween/tween.h"

namespace game {

// Shakes its object, which comes to rest where it was.
class CameraShake : public engine::Component {
  public:
    void Shake(float duration, engine::Vector3 strength, int vibrato);
    void StopShake();

  private:
    engine::Tween m_shake;
    engine::Vector3 m_rest;
};

}  // namespace game
