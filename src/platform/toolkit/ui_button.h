#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {

// Colours a widget while it is pressed.
class UIButtonColor : public Component {
  public:
    Ref<SceneObject> tweenTarget;  // whose widget changes its colour; none: no change
    Color hover{0.9f, 0.9f, 0.9f, 1};
    Color pressed{0.7f, 0.7f, 0.7f, 1};
    Color disabledColor{0.5f, 0.5f, 0.5f, 1};
    float duration = 0.2f;

    void OnPress(bool is_pressed);
    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    void Show(Color color);

    Color m_normal = Color::White();
    bool m_knows_normal = false;
};

class UIButton : public UIButtonColor {
  public:
    Event<> onClick;  // not while it is disabled

    void OnClick() {
        if (IsEnabled()) onClick.Guarded("onClick");
    }
};

// On or off. Of those with the same group number, other than 0, one at most is on.
class UIToggle : public Component {
  public:
    int group = 0;
    bool optionCanBeNone = false;  // whether a click may switch off the only one of its group
    bool instantTween = false;
    Ref<SceneObject> activeSprite;  // whose widget is seen while it is on
    Event<> onChange;

    bool Value() const { return m_value; }
    void SetValue(bool value);
    void OnClick();

    UIToggle();
    ~UIToggle() override;
    void SwitchedOn() override { Show(true); }

  private:
    void Show(bool at_once);

    bool m_value = false;
};

}  // namespace engine
