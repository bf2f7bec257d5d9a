#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace game {

// Calls back on swipes to the left and to the right.
class ZRDrag : public engine::Component {
  public:
    using Callback = engine::Function<void()>;

    Callback DragLeftCallback, DragRightCallback;
    float CanCallBackDistance = 10;  // a swipe is longer than that, and longer than it is high

    void SetCallback(Callback dragLeft, Callback dragRight, float can_call_back_distance);
    void OnPress(bool isPressed);
    void OnDrag(engine::Vector2 delta) { m_detla_pos = m_detla_pos + delta; }

  private:
    engine::Vector2 m_detla_pos;  // since the finger came down
};

}  // namespace game
