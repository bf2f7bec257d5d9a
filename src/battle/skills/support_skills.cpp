#include "battle/skills/support_skills.h"

#include "battle/control/battle.h"
#include "battle/control/battle_units.h"

namespace game {

void AISkillHeal::StartEffect() {
    AISkillBase::StartEffect();
    for (const auto& troop : m_battle->targets.m_attacker_troop_list)
        if (troop && !troop->IsDead() && IsWithin(*troop)) m_heal_troop_list.push_back(troop);
}

void AISkillHeal::TakeEffect() {
    for (const auto& troop : m_heal_troop_list)
        if (troop && !troop->IsDead()) troop->OnHeal(m_values.value);
}

void AISkillShield::StartEffect() {
    AISkillBase::StartEffect();
    for (const auto& troop : m_battle->targets.m_attacker_troop_list)
        if (troop && !troop->IsDead() && IsWithin(*troop))
            m_shield_list.emplace_back(troop, std::make_shared<RTSTroopShiled>(m_values.value));
    for (const auto& [troop, shield] : m_shield_list)
        troop->AddShield(shield);
}

void AISkillShield::OnEndSkill() {
    AISkillBase::OnEndSkill();
    for (const auto& [troop, shield] : m_shield_list)
        if (troop) troop->RemoveShield(shield);
}

}  // namespace game
