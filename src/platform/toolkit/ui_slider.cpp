/*
 * Keeps a bar's value within its limits and steps, draws it, and lets a player change it by touch.
 * Touches reach Press and Follow from the slider's own object or through the grips that Started
 * puts on background, foreground and thumb. Follow turns the touch into a value, adds the distance
 * kept since the press and passes the sum to SetValue, which redraws and reports a change. The
 * release runs the closing callbacks.
 */
#include "platform/toolkit/ui_slider.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/collider.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_camera.h"

namespace engine {

// The present value stays as it is until the next SetValue.
void UIProgressBar::SetProgressValueRange(float min_value, float max_value) {
    minProgressValue = min_value;
    maxProgressValue = max_value;
}

void UIProgressBar::SetNumberOfSteps(int steps) {
    m_number_of_steps = steps;
    SetValue(m_value);
}

void UIProgressBar::SetValue(float value) {
    value = Clamp01(value);
    if (value > maxProgressValue)
        value = maxProgressValue;
    else if (value < minProgressValue)
        value = minProgressValue;
    if (m_number_of_steps > 1) {
        // The steps include both ends: 5 steps allow 0, 0.25, 0.5, 0.75 and 1, so 0.6 becomes
        // round(2.4) / 4 = 0.5.
        auto last = static_cast<float>(m_number_of_steps - 1);
        value = std::round(value * last) / last;
    }
    // An unchanged value ends here, so an onChange handler that sets the same value again starts
    // no endless round.
    if (value == m_value) return;
    m_value = value;
    ForceUpdate();
    if (!Owner().IsTemplate()) onChange.Guarded("onChange");
}

void UIProgressBar::ForceUpdate() {
    if (auto* picture = dynamic_cast<UIPicture*>(foregroundWidget.Get())) picture->fillAmount = m_value;
    const UIWidget* bar = foregroundWidget ? foregroundWidget.Get() : backgroundWidget.Get();
    if (!thumb || !bar) return;
    Rectangle rect = bar->LocalRect();
    // Relies on the order of the enum, where the two upright directions come last.
    bool upright = fillDirection >= FillDirection::BottomToTop;
    bool turned = fillDirection == FillDirection::RightToLeft || fillDirection == FillDirection::TopToBottom;
    // With 0.25 from right to left, on a bar that is 200 wide and starts at x = -100, the thumb
    // stands at -100 + 200 * 0.75 = 50.
    float part = turned ? 1 - m_value : m_value;
    Vector3 end = upright ? Vector3(rect.x + rect.width / 2, rect.y + rect.height * part)
                          : Vector3(rect.x + rect.width * part, rect.y + rect.height / 2);
    // The end point has no depth of its own, so the thumb's is put back after the placing.
    float in_front = thumb->LocalPosition().z;
    thumb->PlaceAt(bar->GetTransform(), end);
    thumb->SetLocalZ(in_front);
}

// ---- Slider

Function<void(Transform*)> UISlider::OnAllChange;
Ref<UIProgressBar> UISlider::s_current;

void UISlider::Started() {
    auto grip = [this](SceneObject* object, bool is_thumb) {
        // The slider's own object gets its touches directly; a grip there would handle each of
        // them twice.
        if (!object || object == &Owner() || !object->Get<Collider>()) return;
        auto* relay = object->GetOrAdd<UISliderGrip>();
        relay->slider = this;
        relay->isThumb = is_thumb;
    };
    if (backgroundWidget) grip(&backgroundWidget->Owner(), false);
    if (foregroundWidget) grip(&foregroundWidget->Owner(), false);
    if (thumb) grip(&thumb->Owner(), true);
}

float UISlider::TouchedValue() const {
    const UIWidget* bar = foregroundWidget ? foregroundWidget.Get() : backgroundWidget.Get();
    const Camera* camera = UICamera::TouchCamera();
    if (!bar || !camera) return Value();
    const Transform& place = bar->GetTransform();
    // A touch has no depth, so it is projected at the bar's distance from the camera.
    float distance = camera->WorldToScreen(place.Position()).z;
    Vector2 touch = UICamera::lastTouchPosition;
    Vector3 point = place.PointToLocal(camera->ScreenToWorld({touch.x, touch.y, distance}));
    Rectangle rect = bar->LocalRect();
    bool upright = fillDirection >= FillDirection::BottomToTop;
    float length = upright ? rect.height : rect.width;
    if (length <= 0) return Value();
    float part = (upright ? point.y - rect.y : point.x - rect.x) / length;
    bool turned = fillDirection == FillDirection::RightToLeft || fillDirection == FillDirection::TopToBottom;
    return turned ? 1 - part : part;
}

void UISlider::Press(bool pressed, bool on_thumb) {
    if (!IsEnabled() || !m_grip.Press(pressed)) return;
    if (pressed) {
        // A thumb touched off its middle must not jump: with the value at 0.5 and the touch at
        // 0.47, the distance is 0.03, and a drag to 0.6 gives 0.63.
        m_distance = on_thumb ? Value() - TouchedValue() : 0;
        if (!on_thumb) Follow();
        return;
    }
    Finish();
}

// Hiding the slider during a drag acts as a release.
void UISlider::SwitchedOff() {
    // The grip is emptied before the callbacks run, so switching off again within them finishes
    // nothing twice.
    if (std::exchange(m_grip, {}).IsHeld() && !Owner().IsDying()) Finish();
}

void UISlider::Finish() {
    s_current = this;
    onDragFinished.Guarded("onDragFinished");
    s_current = nullptr;
    onSubmit.Guarded("onSubmit");
}

void UISlider::Follow() {
    if (!IsEnabled() || m_grip.IsOther()) return;
    // Counts as a new press on the thumb, so the distance is measured afresh and the value does
    // not jump.
    if (m_grip.IsLeftOver()) Press(true, true);
    Motion::Interrupt(this, "value");  // a touch stops a tween of the value
    float before = Value();
    SetValue(TouchedValue() + m_distance);
    // Compares after limits and steps, so a drag within one step reports nothing.
    if (Value() != before) OnAllChange(&GetTransform());
}

}  // namespace engine
