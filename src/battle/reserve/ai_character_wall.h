#pragma once

#include "battle/units/ai_character_base.h"

namespace game {

// A piece of wall.
class AICharacterWall : public AICharacterBase {
  public:
    void Die() override;
};

}  // namespace game
