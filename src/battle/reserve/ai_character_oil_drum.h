#pragma once

#include "battle/units/ai_character_base.h"

namespace game {

// Blows up when a tank comes near, and leaves a burnt drum.
class AICharacterOilDrum : public AICharacterBase {
  public:
    void Update() override;
    void SearchTarget() override;
    void PreAttack();
    void PreDie(AICharacterBase* attacker) override;
};

}  // namespace game
