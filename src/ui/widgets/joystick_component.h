#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {
class Joystick;
}

namespace game {

class PolygonArea;

// The stick on the screen, for scripts.
class JoystickComponent : public engine::Component {
  public:
    engine::Ref<engine::Joystick> JoystickScript;
    engine::Ref<PolygonArea> Mask1;  // the only place where it can be taken hold of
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
