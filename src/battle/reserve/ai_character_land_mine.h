#pragma once

#include "battle/units/ai_character_base.h"

namespace game {

// Explodes under the first ground troop that comes near.
class AICharacterLandMine : public AICharacterBase {
  public:
    void Update() override;
    AICharacterBase* FindTarget() override;
    void SearchTarget() override { SetAttackTarget(FindTarget()); }
    void AttackTarget();
    void Die() override;
};

}  // namespace game
