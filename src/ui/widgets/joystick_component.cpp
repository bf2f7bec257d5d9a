/*
 * Connects the joystick on the screen to a callback given by scripts. ActiveJoystick sets the
 * touch area and the handler on the joystick, and DisActiveJoystick takes both away.
 * JoystickExecuted has to be set before either is bound, and hiding also disconnects, so showing
 * again calls for a new ActiveJoystick.
 */
#include "ui/widgets/joystick_component.h"

#include "core/logs/debuger.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/joystick.h"
#include "ui/api/ui_tween.h"
#include "ui/input/on_click_poly_handle.h"

namespace game {

using engine::Joystick;
using engine::Vector2;

void JoystickComponent::Init() {
    Debuger::LogError("Init");
}

void JoystickComponent::ShowJoystick() {
    Owner().SetActive(true);
}

void JoystickComponent::HideJoystick() {
    Owner().SetActive(false);
    DisActiveJoystick();
}

void JoystickComponent::ActiveJoystick() {
    // The lambda holds its own reference to the area. Once the area is gone there is no camera to
    // ask, and the touch is refused.
    if (Mask1 && JoystickScript)
        JoystickScript->mask = [area = Mask1](Vector2 place) {
            const engine::Camera* camera = area ? engine::Camera::ForLayer(area->Owner().layer) : nullptr;
            if (!camera) return false;
            const engine::Vector3 point = camera->ScreenToWorld({place.x, place.y, 0});
            return area->Contains({point.x, point.y});
        };
    BindJoystickExecuted();
}

void JoystickComponent::DisActiveJoystick() {
    if (!JoystickScript) return;
    JoystickScript->mask = nullptr;
    JoystickScript->executed = nullptr;
}

void JoystickComponent::BindJoystickExecuted() {
    if (!JoystickExecuted) return Debuger::LogError("JoystickExecuted 未设置");
    if (!JoystickScript) return;
    // The reference to this component is checked on each call, as the joystick may outlive it.
    // JoystickExecuted is read at that time, so a callback replaced later is used without binding
    // again.
    JoystickScript->executed = [self = engine::Ref<JoystickComponent>(this)](Joystick*, Vector2 direction) {
        if (self) self->JoystickExecuted(direction);
    };
}

void JoystickComponent::FadeJoystick(float endAlpha, float dur) {
    if (dur <= 0) return Debuger::LogError("Fade time <=0 ??");
    if (!JoystickScript || !JoystickScript->backgroundImage) return;
    // The fade starts from the background's alpha but sets both images, so the knob takes on the
    // background's value.
    constexpr engine::Member<JoystickComponent, float> kAlpha{
        "alpha",
        [](JoystickComponent& stick) {
            const auto& shown = stick.JoystickScript ? stick.JoystickScript->backgroundImage : nullptr;
            return shown ? shown->color.a : 0;
        },
        [](JoystickComponent& stick, float alpha) { stick.SetJoystickAlpha(alpha); }};
    UiTween::To(this, kAlpha, endAlpha, dur);
}

void JoystickComponent::SetJoystickAlpha(float alpha) {
    if (!JoystickScript) return;
    for (const auto& image : {JoystickScript->backgroundImage, JoystickScript->knobImage})
        if (image) image->color.a = alpha;
}

}  // namespace game
