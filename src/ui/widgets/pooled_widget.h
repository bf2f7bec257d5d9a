#pragma once

#include <utility>

#include "platform/engine/component.h"

namespace game {

// A widget that is made of parts from a pool. A window that opens switches on all that is in it, also the
// templates and the free parts: they are hidden again before the frame is drawn.
class PooledWidget : public engine::Component {
  public:
    void SwitchedOn() override { m_was_switched_on = true; }
    void LateUpdate() override {
        if (std::exchange(m_was_switched_on, false)) HideOthers();
    }

  private:
    virtual void HideOthers() = 0;

    bool m_was_switched_on = false;
};

}  // namespace game
