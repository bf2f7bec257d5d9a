#pragma once

#include "platform/engine/component.h"
#include "platform/engine/curve.h"
#include "platform/engine/math.h"
#include "platform/engine/transform.h"
#include "platform/tween/tween.h"

namespace game {

// Moves one value of its object from start to end each time it is switched on.
class ZRTweener : public engine::Component {
  public:
    enum Style { Once, Loop };

    int style = Once;
    engine::AnimationCurve animationCurve{{{0, 0, 0, 1}, {1, 1, 1, 0}}};
    engine::Vector3 startValue, endValue;
    float duration = 1;

    void SwitchedOn() override;

  protected:
    virtual void Set(engine::Vector3 value) = 0;

  private:
    engine::Tween tween;
};

class ZRTweenPosition : public ZRTweener {
    void Set(engine::Vector3 value) override { GetTransform().SetLocalPosition(value); }
};

// Tweens the three angles separately: from 0 to 350 is nearly a whole turn.
class ZRTweenRotation : public ZRTweener {
    void Set(engine::Vector3 value) override { GetTransform().SetLocalAngles(value); }
};

class ZRTweenScale : public ZRTweener {
    void Set(engine::Vector3 value) override { GetTransform().SetLocalScale(value); }
};

}  // namespace game
