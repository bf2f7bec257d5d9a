#pragma once

#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {

class UIWidget;

// A list of all living components of a class, with removal in constant time.
template <class T>
class Listed {
  public:
    static const std::vector<Listed*>& All() { return List(); }
    T& Self() { return static_cast<T&>(*this); }

  protected:
    Listed() : m_place(List().size()) { List().push_back(this); }
    ~Listed() {
        auto& list = List();
        list.back()->m_place = m_place;
        list[m_place] = list.back();
        list.pop_back();
    }

  private:
    static std::vector<Listed*>& List() {
        static auto* list = new std::vector<Listed*>;
        return *list;
    }
    size_t m_place;
};

// Tints a widget while it is pressed or disabled. The tint is an overlay: the widget's own colour isn't
// changed. See ShownColor.
class UIButtonColor : public Component, public Listed<UIButtonColor> {
  public:
    Ref<SceneObject> tweenTarget;  // whose widget changes its colour; none: no change
    Color hover{0.9f, 0.9f, 0.9f, 1};
    Color pressed{0.7f, 0.7f, 0.7f, 1};
    Color disabledColor{0.5f, 0.5f, 0.5f, 1};
    float duration = 0.2f;

    void OnPress(bool is_pressed);  // of each finger
    // Disables the button without giving it the disabled look.
    void Pause();
    void Resume();
    void SwitchedOn() override;
    void SwitchedOff() override;

    // The widget's colour with the overlays of its buttons applied.
    static Color ShownColor(const UIWidget& widget);

  private:
    enum class Look { Own, Pressed, Disabled };
    struct Layer {
        Color color;
        float part = 0;  // opacity of the overlay
    };
    Look Wanted() const;
    Layer LayerOf(Look look) const;
    Layer Now() const;
    void Change();

    int m_fingers = 0;
    bool m_is_paused = false;
    Look m_look = Look::Own;
    Layer m_before;
    double m_since = 0;
};

class UIButton : public UIButtonColor {
  public:
    Event<> onClick;  // not while it is disabled

    void OnClick() {
        if (IsEnabled()) onClick.Guarded("onClick");
    }
};

// On or off. Of those in a window with the same group number, other than 0, one at most is on.
class UIToggle : public Component, public Listed<UIToggle> {
  public:
    int group = 0;
    bool optionCanBeNone = false;  // whether a click may switch off the only one of its group
    bool instantTween = false;
    Ref<SceneObject> activeSprite;  // whose widget is seen while it is on
    Event<> onChange;

    bool Value() const { return m_value; }
    void SetValue(bool value);
    void OnClick();

    // Whether the widget is the tick of a toggle that is off. Fades must leave it invisible.
    static bool IsOffMark(const UIWidget& widget);

    void SwitchedOn() override { Show(true); }

  private:
    void Show(bool at_once);

    bool IsRival(const UIToggle& other) const;

    bool m_value = false;
};

}  // namespace engine
