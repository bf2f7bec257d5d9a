#pragma once

#include "platform/engine/component.h"
#include "platform/engine/math.h"
#include "platform/tween/tween.h"

namespace game {

// Shakes its object, which comes to rest where it was. A flight across the map goes on below it.
class CameraShake : public engine::Component {
  public:
    void Shake(float duration, engine::Vector3 strength, int vibrato);
    void StopShake();

  private:
    engine::Tween m_shake;
};

}  // namespace game
