#pragma once

#include "platform/engine/component.h"
#include "platform/engine/curve.h"

namespace game {

// Carries a curve that was drawn with a screen.
class AnimCurve : public engine::Component {
  public:
    engine::AnimationCurve curve;
};

}  // namespace game
