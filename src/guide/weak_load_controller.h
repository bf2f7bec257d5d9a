#pragma once

#include <string>
#include <string_view>

#include "platform/engine/component.h"
#include "platform/engine/transform.h"

namespace game {

// Takes a button's place on the screen and hides it. When the window shows the button again, the cover moves
// on to the button of the same name that now stands there; when none does, it goes away.
//
// For a guide that covers buttons, and sets the button right after adding this; the client has none yet.
class WeakLoadController : public engine::Component {
  public:
    engine::Transform* button() const { return mButton.Get(); }
    void SetButton(engine::Transform* button);

    void LateUpdate() override;
    void SwitchedOff() override;
    void Destroyed() override;

    // Lists give their items' buttons names like "ok_btn[3]".
    static std::string WithoutParameter(std::string_view name);

  private:
    engine::Transform* FindSuccessor() const;

    engine::Ref<engine::Transform> mButton;
    std::string mButtonName;
    engine::Vector3 mButtonPosition;
};

}  // namespace game
