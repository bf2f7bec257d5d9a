#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {
class Joystick;
}

namespace game {

class PolygonArea;

// Lets scripts use the joystick on the screen.
class JoystickComponent : public engine::Component {
  public:
    engine::Ref<engine::Joystick> JoystickScript;
    engine::Ref<PolygonArea> Mask1;  // the only area where a touch can start
    engine::Function<void(engine::Vector2)> JoystickExecuted;

    void Init();
    void ShowJoystick();
    void HideJoystick();
    void ActiveJoystick();
    void DisActiveJoystick();
    void BindJoystickExecuted();
    void FadeJoystick(float endAlpha, float dur);
    void SetJoystickAlpha(float alpha);
};

}  // namespace game
