#pragma once

#include "battle/units/ai_character_base.h"

namespace game {

// What has taken much damage looks so from then on.
class LowHealthLook {
  public:
    // True when it has just begun to.
    bool Begin(const AICharacterBase& unit, float health_percent);

  private:
    bool m_low_health_changed = false;
};

}  // namespace game
