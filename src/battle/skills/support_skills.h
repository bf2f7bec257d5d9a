#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "battle/skills/ai_skill.h"
#include "battle/skills/troop_shield.h"

namespace game {

class AICharacterTroop;

// Heals those who stood in its circle at the start, wherever they go.
class AISkillHeal : public AISkillBase {
  protected:
    void StartEffect() override;
    void TakeEffect() override;

  private:
    std::vector<engine::Ref<AICharacterTroop>> m_heal_troop_list;
};

// A shield for each of the player's troops in its circle.
class AISkillShield : public AISkillBase {
  protected:
    void StartEffect() override;
    void OnEndSkill() override;

  private:
    std::vector<std::pair<engine::Ref<AICharacterTroop>, std::shared_ptr<RTSTroopShiled>>> m_shield_list;
};

}  // namespace game
