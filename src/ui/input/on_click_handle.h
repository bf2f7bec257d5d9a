#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/transform.h"

namespace game {

// Sends each click on its widget to the window's controller: "shop:action_buy_btn" for "buy_btn" in
// "shop_uiwindow". In windows that are written in scripts the click callback is called instead.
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
    static void SetClickCallback(ClickAction callback);

    void OnClick();
    void OnPress(bool pressed);

    // Called for each click before it is sent.
    static inline engine::Event<engine::Transform*> onHandled;

  private:
    void Handle();
};

}  // namespace game
