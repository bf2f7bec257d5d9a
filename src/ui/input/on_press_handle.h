#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/transform.h"

namespace game {

// Sends each press and each release of its widget to the window's controller: "shop:action_press_buy_btn" for
// "buy_btn" in "shop_uiwindow". In windows that are written in scripts the press callback is called instead.
class OnPressHandle : public engine::Component {
  public:
    using PressCallback = engine::Function<void(std::string key, engine::Transform* widget, bool pressed)>;
    static void SetPressCallback(PressCallback callback);
    void OnPress(bool pressed);
    void SwitchedOff() override;

  private:
    void Tell(bool pressed);

    int m_fingers = 0;
};

}  // namespace game
