#pragma once

#include "battle/skills/ai_skill.h"

namespace game {

class AICharacterTroop;

// All of the player's troops of one family attack faster, wherever they stand, and may be healed meanwhile.
// One at a time for each family: a new boost ends the last one.
class BoostSkill : public AISkillBase {
  public:
    void Init(Battle& battle, EnumAISkillType type, SkillValues values) override;
    void AddBuff(AICharacterBase& ai);

    // A troop that arrives while boosts run.
    static void BoostNewcomer(Battle& battle, AICharacterBase& ai);

  protected:
    struct Family;
    explicit BoostSkill(const Family& family) : m_family(family) {}

    void StartEffect() override;
    void OnEndSkill() override;

    static const Family kSoliders;
    static const Family kTanks;
    static const Family kPlanes;

  private:
    void Heal();
    engine::Transform* HandEffect(const AICharacterBase& ai) const;

    const Family& m_family;
};

struct AISkillSoliderAddAtkSpeed : BoostSkill {
    AISkillSoliderAddAtkSpeed() : BoostSkill(kSoliders) {}
};
struct AISkillTankAddAtkSpeed : BoostSkill {
    AISkillTankAddAtkSpeed() : BoostSkill(kTanks) {}
};
struct AISkillPlaneAddAtkSpeed : BoostSkill {
    AISkillPlaneAddAtkSpeed() : BoostSkill(kPlanes) {}
};

}  // namespace game
