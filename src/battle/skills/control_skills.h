#pragma once

#include <vector>

#include "battle/skills/ai_skill.h"

namespace game {

class AICharacterTower;

// Paralyses the towers in its circle.
class AISkillPalsy : public AISkillBase {
  protected:
    void StartEffect() override;
    void OnEndSkill() override;

  private:
    std::vector<engine::Ref<AICharacterTower>> m_in_skill_tower;
};

// A flare that the player's troops follow: to an enemy building near it, else to the ground there. The newest
// one counts.
class AISkillSignal : public AISkillBase {
  public:
    void Init(Battle& battle, EnumAISkillType type, SkillValues values) override;
    void NotifySignal();
    void NotifySignalSingle(AICharacterBase& ai);
    void SetValidity(bool validity) { m_validity = validity; }

  protected:
    void StartEffect() override;
    void OnEndSkill() override;

  private:
    void DoSignal();

    engine::Ref<AICharacterBase> m_target;
    bool m_validity = false;  // no newer one has taken over
};

// An invincible decoy. Defenders in its circle attack it and nothing else.
class AISkillTaunt : public AISkillBase {
  public:
    void Taunt(AICharacterBase& ai);
    void CancelTaunt(AICharacterBase& ai);

  protected:
    void StartEffect() override;
    void OnEndSkill() override;

  private:
    void CreateTauntAI();
    void TauntEnemyInRange();
    void CancelTaunt();

    std::vector<engine::Ref<AICharacterBase>> m_taunted_ai_set;  // in the order of taunting
    engine::Ref<AICharacterBase> m_taunt_ai;
};

}  // namespace game
