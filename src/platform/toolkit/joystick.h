#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/toolkit/canvas.h"

namespace engine {

// A stick on the screen. A finger that comes down on it, or within its mask, pulls it until it leaves.
class Joystick : public Component {
  public:
    Ref<CanvasGraphic> backgroundImage, knobImage;
    float reach = 100;  // pixels from the middle to the end of its way

    // Each frame while it is held, with a direction no longer than 1, and once with none when it is let go.
    Function<void(Joystick*, Vector2)> executed;
    // Where on the screen a finger may begin; everywhere near the stick when there is none.
    Function<bool(Vector2)> mask;

    void Update() override;
    void SwitchedOff() override { LetGo(); }

  private:
    bool MayBegin(Vector2 place) const;
    void Pull(Vector2 direction);
    void LetGo();

    int m_touch = -1;
    Vector2 m_start;
};

}  // namespace engine
