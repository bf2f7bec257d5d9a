#pragma once

#include <utility>

#include "platform/toolkit/ui_camera.h"

namespace engine {

// Which finger holds what can be dragged: the first one, until it lets go. What others do meanwhile is not
// meant.
class Grip {
  public:
    // A press or its end. False when it is none of this grip.
    bool Press(bool pressed) {
        if (IsOther()) return false;
        m_finger = UICamera::TouchId();
        return std::exchange(m_is_held, pressed) || pressed;
    }
    // Whether somebody else than the finger at work holds on.
    bool IsOther() const {
        return m_is_held && m_finger != UICamera::kNoTouch && m_finger != UICamera::TouchId();
    }
    // The first finger has let go, and the one at work has been there all the while.
    bool IsLeftOver() const { return !m_is_held && UICamera::TouchId() != UICamera::kNoTouch; }

    bool IsHeld() const { return m_is_held; }
    // The finger has left, but what it had pressed was no longer there to tell of it.
    bool IsLost() const {
        return m_is_held && m_finger != UICamera::kNoTouch && !UICamera::IsTouching(m_finger);
    }

  private:
    bool m_is_held = false;
    int m_finger = UICamera::kNoTouch;
};

}  // namespace engine
