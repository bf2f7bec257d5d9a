#pragma once

#include "platform/engine/component.h"
#include "platform/engine/curve.h"

namespace game {

// Holds a curve that a template defines, for list views and scripts to read.
class AnimCurve : public engine::Component {
  public:
    engine::AnimationCurve curve;
};

}  // namespace game
