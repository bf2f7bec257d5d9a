#pragma once

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

// Shakes its object, which comes to rest where it was. Both calls stop every tween on the transform.
class CameraShake : public engine::Component {
  public:
    void Shake(float duration, engine::Vector3 strength, int vibrato);
    void StopShake();
};

}  // namespace game
