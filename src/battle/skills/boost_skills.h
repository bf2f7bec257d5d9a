#pragma once

#include "battle/skills/ai_skill.h"

namespace game {

class AICharacterTroop;

// All of the player's troops of one family attack faster, wherever they stand, and may be healed meanwhile.
// One at a time for each family: a new boost ends the last one.
class BoostSkill : public AISkillBase {
  public:
    void Init(BattleSceneMgr& mgr, EnumAISkillType type, SkillValues values) override;
    void AddBuff(AICharacterBase& ai);

    // A troop that arrives while boosts run.
    static void BoostNewcomer(AICharacterBase& ai);
    void SwitchedOff() override;

  protected:
    struct Family;
    explicit BoostSkill(Family& family) : m_family(family) {}

    void StartEffect() override;
    void OnEndSkill() override;

    static Family s_soliders;
    static Family s_tanks;
    static Family s_planes;

  private:
    void Heal();
    engine::Transform* HandEffect(const AICharacterBase& ai) const;

    Family& m_family;
};

struct AISkillSoliderAddAtkSpeed : BoostSkill {
    AISkillSoliderAddAtkSpeed() : BoostSkill(s_soliders) {}
};
struct AISkillTankAddAtkSpeed : BoostSkill {
    AISkillTankAddAtkSpeed() : BoostSkill(s_tanks) {}
};
struct AISkillPlaneAddAtkSpeed : BoostSkill {
    AISkillPlaneAddAtkSpeed() : BoostSkill(s_planes) {}
};

}  // namespace game
