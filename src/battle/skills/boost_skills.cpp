/*
 * Speeds up the attacks of one family of attacking troops and takes the same amount back at the
 * end. The battle keeps the current boost for each skill type; Init puts the new one in and ends
 * the old, StartEffect serves the troops already there, and BoostNewcomer serves those that come
 * later. Whether a boost is still the current one decides who removes the effects on the troops'
 * hands.
 */
#include "battle/skills/boost_skills.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_units.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/units/points.h"

namespace game {

struct BoostSkill::Family {
    std::vector<EnumAICharacterType> types;
    const char* effect;  // shown once, below each troop

    bool Has(const AICharacterBase& ai) const {
        return std::find(types.begin(), types.end(), ai.GetCharacterType()) != types.end();
    }
};

const BoostSkill::Family BoostSkill::kSoliders{{EnumAICharacterType::Solider, EnumAICharacterType::Rocket},
                                               "solider_add_atk_speed"};
const BoostSkill::Family BoostSkill::kTanks{{EnumAICharacterType::Tank, EnumAICharacterType::ArmoredVehicle},
                                            "tank_add_atk_speed"};
const BoostSkill::Family BoostSkill::kPlanes{{EnumAICharacterType::Plane}, "plane_add_atk_speed"};

// Offers the troop to each running boost; AddBuff turns away other families. Entries may be null,
// as an ended boost leaves its key behind.
void BoostSkill::BoostNewcomer(Battle& battle, AICharacterBase& ai) {
    for (const auto& [type, boost] : battle.skills.boosts)
        if (boost) boost->AddBuff(ai);
}

void BoostSkill::Init(Battle& battle, EnumAISkillType type, SkillValues values) {
    AISkillBase::Init(battle, type, std::move(values));
    // The new skill is the current one before the old one ends, so the old one leaves the effects on the
    // troops' hands.
    const engine::Ref<BoostSkill> old =
        std::exchange(battle.skills.boosts[type], engine::Ref<BoostSkill>(this));
    // The old boost takes its points back here, before StartEffect adds the new ones, so the two
    // don't add up.
    if (old) old->EndSkill();
}

void BoostSkill::StartEffect() {
    for (const auto& troop : UnitList<AICharacterTroop>(m_battle->targets.m_attacker_troop_list))
        if (troop) AddBuff(*troop);
    const float rate = m_values.associate_skill_rate;
    if (rate > 0) ActLater("Heal", rate, &BoostSkill::Heal, rate);
}

// The effect's presence on the hand also serves as the mark that the troop has one already.
engine::Transform* BoostSkill::HandEffect(const AICharacterBase& ai) const {
    const engine::Transform* hand = ai.GetHandTrans();
    return hand ? hand->Find("effect_" + m_effect_name) : nullptr;
}

// Adds the points on every call, so it must run only once for each troop and boost; OnEndSkill
// subtracts them once.
void BoostSkill::AddBuff(AICharacterBase& ai) {
    if (!m_family.Has(ai) || ai.IsDead()) return;
    ai.SetAttackSpeedBuff(AddPoints(ai.GetAttackSpeedBuff(), m_values.value));
    // This effect is released by its own timer, while the one on the hand stays until the boost
    // ends.
    if (engine::Transform* shadow = ai.GetShadowTrans())
        RTSEffectMgr::GetEffect(m_family.effect, &shadow->Owner(), true);
    // After a change of boosts the old effect is still there and is kept instead of getting a
    // second one.
    if (ai.GetHandTrans() && !HandEffect(ai))
        RTSEffectMgr::GetEffect(m_effect_name, &ai.GetHandTrans()->Owner());
}

void BoostSkill::Heal() {
    for (const auto& troop : UnitList<AICharacterTroop>(m_battle->targets.m_attacker_troop_list))
        if (troop && m_family.Has(*troop) && !troop->IsDead()) troop->OnHeal(m_values.associate_skill_value);
}

void BoostSkill::OnEndSkill() {
    engine::Ref<BoostSkill>& current = m_battle->skills.boosts[m_type];
    // False when a newer boost of the same type has taken the entry; the hand effects then belong
    // to that one.
    const bool is_current = current == this;
    for (const auto& troop : UnitList<AICharacterTroop>(m_battle->targets.m_attacker_troop_list)) {
        if (!troop || !m_family.Has(*troop)) continue;
        // Dead troops lose the effect too, though their speed is left alone.
        if (engine::Transform* shown = is_current ? HandEffect(*troop) : nullptr)
            RTSEffectMgr::DestoryEffect(&shown->Owner());
        // Widened to 64 bits before the sign changes, so that negating the lowest int can't
        // overflow.
        if (!troop->IsDead())
            troop->SetAttackSpeedBuff(AddPoints(troop->GetAttackSpeedBuff(), -int64_t{m_values.value}));
    }
    // A replaced boost must not clear its successor's entry.
    if (is_current) current = nullptr;
}

}  // namespace game
