#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/toolkit/grip.h"
#include "platform/toolkit/ui_picture.h"

namespace engine {

// Shows a value from 0 to 1 as a bar.
class UIProgressBar : public Component {
  public:
    enum class FillDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

    Ref<UIWidget> foregroundWidget;  // as large as a full bar
    Ref<UIWidget> backgroundWidget;
    Ref<Transform> thumb;  // stands at the end of the filled part
    FillDirection fillDirection = FillDirection::LeftToRight;
    Event<> onChange;

    // Which values are allowed. Stored as given.
    float minProgressValue = 0;
    float maxProgressValue = 1;
    void SetProgressValueRange(float min_value, float max_value);

    int NumberOfSteps() const { return m_number_of_steps; }  // up to 1: any value
    void SetNumberOfSteps(int steps);

    float Value() const { return m_value; }
    void SetValue(float value);
    // Draws the bar and places the thumb.
    void ForceUpdate();

    void SwitchedOn() override { ForceUpdate(); }

  private:
    float m_value = 1;
    int m_number_of_steps = 0;
};

// A bar that the player sets, by a touch on the background or by dragging the thumb.
class UISlider : public UIProgressBar {
  public:
    Event<> onSubmit;                                            // after each touch
    Event<> onDragFinished;                                      // before that
    static UIProgressBar* Current() { return s_current.Get(); }  // whose onDragFinished runs

    void SetSubmitCallback(Function<void()> callback) { onSubmit.Set(std::move(callback)); }
    void RemoveSubmitCallback(const Function<void()>& callback) { onSubmit.Remove(callback); }

    // Called for every change that a player makes on any slider.
    static void SetOnAllChange(Function<void(Transform*)> callback) { OnAllChange = std::move(callback); }
    static Function<void(Transform*)> OnAllChange;

    // Touches of the own object count as touches of the background.
    void OnPress(bool pressed) { Press(pressed, false); }
    void OnDrag(Vector2 pixels) { Follow(); }
    void Press(bool pressed, bool on_thumb);
    void Follow();

    void Started() override;
    void SwitchedOff() override;

  private:
    void Finish();
    float TouchedValue() const;

    static Ref<UIProgressBar> s_current;
    Grip m_grip;
    float m_distance = 0;  // from the touched value to the thumb's
};

// Hands the touches of a slider's background or thumb on to it.
class UISliderGrip : public Component {
  public:
    Ref<UISlider> slider;
    bool isThumb = false;

    void OnPress(bool pressed) {
        if (slider) slider->Press(pressed, isThumb);
    }
    void OnDrag(Vector2 pixels) {
        if (slider) slider->Follow();
    }
};

}  // namespace engine
