#pragma once

#include <utility>

#include "platform/toolkit/ui_camera.h"

namespace engine {

// Tracks which finger owns a draggable: the first to press it, until it is released. Other fingers are
// ignored.
class Grip {
  public:
    // Handles a press or release. False when it is to be ignored.
    bool Press(bool pressed) {
        if (IsOther()) return false;
        m_finger = UICamera::TouchId();
        return std::exchange(m_is_held, pressed) || pressed;
    }
    // Whether the owner is another finger than that of the current event.
    bool IsOther() const {
        return m_is_held && m_finger != UICamera::kNoTouch && m_finger != UICamera::TouchId();
    }
    // Whether the current event is from a finger that stayed down after the owner was released.
    bool IsLeftOver() const { return !m_is_held && UICamera::TouchId() != UICamera::kNoTouch; }

    bool IsHeld() const { return m_is_held; }
    // Whether the owner has lifted without a release event, as when the pressed object was destroyed.
    bool IsLost() const {
        return m_is_held && m_finger != UICamera::kNoTouch && !UICamera::IsTouching(m_finger);
    }

  private:
    bool m_is_held = false;
    int m_finger = UICamera::kNoTouch;
};

}  // namespace engine
