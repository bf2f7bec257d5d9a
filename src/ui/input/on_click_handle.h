#pragma once

#include <string>
#include <string_view>

#include "core/scene/reward.h"
#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/transform.h"

namespace game {

// Everything below belongs to one form: the values of its parameters travel with each click.
class Form : public engine::Component {};

// A value of a form, known by its object's name: what was typed into it, or the text of its label.
class FormParam : public engine::Component {
  public:
    const std::string& ParamKey() const { return Name(); }
    std::string ParamValue() const;
};

// Tells the window's controller of a click: "shop:action_buy_btn" for "buy_btn" in "shop_uiwindow". In
// windows that are written in scripts the scripts hear of it instead.
class OnClickHandle : public engine::Component {
  public:
    enum Trigger { Click, MouseOver, MouseOut, Press, Release, DoubleClick };  // only 0, 3 and 4 ever fire
    using ClickAction =
        engine::Function<void(std::string key, engine::Transform* widget, float delay, std::string style)>;

    int trigger = Click;
    float delay = 0;
    std::string style;
    engine::Function<void()> ClickPreAction;

    void SetClickPreAction(engine::Function<void()> action) { ClickPreAction = std::move(action); }
    static void SetClickCallback(ClickAction callback) { ClickCallback = std::move(callback); }

    void OnClick();
    void OnPress(bool pressed);

    // Each click that is passed on, before it is.
    static inline engine::Event<engine::Transform*> onHandled;

  private:
    void Handle();
    static inline ClickAction ClickCallback;
};

class OnPressHandle : public engine::Component {
  public:
    using PressCallback = engine::Function<void(std::string key, engine::Transform* widget, bool pressed)>;
    static void SetPressCallback(PressCallback callback) { PressAction = std::move(callback); }
    void OnPress(bool pressed);

  private:
    static inline PressCallback PressAction;
};

class OnDragHandle : public engine::Component {
  public:
    using DragCallback =
        engine::Function<void(std::string key, engine::Transform* widget, engine::Vector2 delta)>;
    static void SetDragCallback(DragCallback callback) { DragAction = std::move(callback); }
    void OnDrag(engine::Vector2 delta);  // also while it is switched off

  private:
    static inline DragCallback DragAction;
};

// What a click on the widget opens instead: the dialog that tells about a reward.
class RewardForm : public engine::Component {
  public:
    Reward m_reward;
};

}  // namespace game
