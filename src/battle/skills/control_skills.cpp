/*
 * Runs three skills that influence other units: Palsy acts on the defender's towers in range,
 * Signal sends orders towards a building or a spot, and Taunt sets up a decoy that defenders are
 * made to react to. Each notes what it has touched, as a list of units or as the battle's current
 * signal, and OnEndSkill undoes exactly that. Signals share the battle's orders, where one signal
 * at a time is current; a signal's validity tells whether it may still end those orders.
 */
#include "battle/skills/control_skills.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/show/rts_effect_mgr.h"
#include "core/scene/scene_effects.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene.h"

namespace game {

void AISkillPalsy::StartEffect() {
    AISkillBase::StartEffect();
    // The towers are chosen once, at the start. They are gathered first and told afterwards, so
    // the battle's list isn't being walked while AddInPalsy runs.
    for (const auto& tower : m_battle->targets.m_defender_tower_list)
        if (tower && IsWithin(*tower)) m_in_skill_tower.push_back(tower);
    for (const auto& tower : m_in_skill_tower)
        tower->AddInPalsy();
}

void AISkillPalsy::OnEndSkill() {
    AISkillBase::OnEndSkill();
    // Goes by the noted towers, not by range, so each AddInPalsy is matched by one ReduceInPalsy;
    // towers destroyed since then are skipped.
    for (const auto& tower : m_in_skill_tower)
        if (tower) tower->ReduceInPalsy();
}

void AISkillSignal::Init(Battle& battle, EnumAISkillType type, SkillValues values) {
    AISkillBase::Init(battle, type, std::move(values));
    m_validity = true;
    // Released off the field, the signal has neither target nor cell, and NotifySignal then sends
    // nothing.
    if (!m_grid_location) return;
    // Reads the range from m_values, because the parameter has been moved from. If a building is
    // found, the signal's location moves to the building's centre cell.
    m_target = battle.targets.FindEnemyBuilding(*m_grid_location, m_values.range);
    if (Grid* cell = m_target ? m_target->GetCenterGrid() : nullptr)
        m_grid_location = std::shared_ptr<Grid>(battle.NavigateMap(), cell);
}

void AISkillSignal::StartEffect() {
    ShowOwnEffect();
    engine::Transform* point = m_target ? m_target->GetSignalPoint() : nullptr;
    if (m_effect && point) m_effect->GetTransform().SetPosition(point->Position());
    // The orders wait for the delay configured for the effect; it is 0 if the effect is unknown.
    ActLater("DoSignal", RTSEffectMgr::GetEffectDelay(m_effect_name), &AISkillSignal::DoSignal);
}

void AISkillSignal::DoSignal() {
    if (m_target) RTSEffectMgr::GetEffect("signal_drop_building", &m_target->Owner(), true);
    // The last signal loses its validity before this one gains it, so the flag ends up true even
    // if both are the same object.
    if (AISkillSignal* last = m_battle->orders.m_current_signal.Get()) last->SetValidity(false);
    m_validity = true;
    // Set before the orders go out, so that this signal is already the current one while units are
    // being notified.
    m_battle->orders.m_current_signal = this;
    NotifySignal();
}

// A target building takes precedence over the cell. For the ground the radius comes from the
// battle's configuration, not from the skill's own range.
void AISkillSignal::NotifySignal() {
    if (m_target)
        m_battle->orders.NotifySignalToBuilding(*m_target);
    else if (m_grid_location)
        m_battle->orders.NotifySignalToGround(*m_grid_location, m_battle->Config().signal_range);
}

void AISkillSignal::NotifySignalSingle(AICharacterBase& ai) {
    if (m_target)
        m_battle->orders.NotifySignalToBuildingSingle(*m_target, ai);
    else if (m_grid_location)
        m_battle->orders.NotifySignalToGroundSingle(*m_grid_location, ai, m_battle->Config().signal_range);
}

void AISkillSignal::OnEndSkill() {
    // A signal replaced by a newer one leaves without a word, or it would end its successor's
    // orders.
    if (!m_validity) return;
    m_battle->orders.NotifySignalEnd();
    m_battle->orders.m_current_signal = nullptr;
}

// The effect hangs below the scene's effect root, not below the skill, so it can outlast the
// skill's object and play its vanishing clip.
void AISkillTaunt::StartEffect() {
    const auto show = [self = engine::Ref<AISkillTaunt>(this)](engine::Transform* shown) {
        if (!self) return RTSEffectMgr::DestoryEffect(&shown->Owner());  // it had to be fetched first
        self->m_effect = &shown->Owner();
        shown->SetPosition(self->GetTransform().Position());
    };
    RTSEffectMgr::GetEffect(m_effect_name, m_battle->Scene().EffectRoot(), false, show);
    // Must follow the request for the effect, since the decoy is put on the effect's object if
    // there is one.
    CreateTauntAI();
    // Looks for new units every 0.1 seconds from the start, so those that walk in later are
    // taunted as well.
    ActLater("TauntEnemyInRange", 0, &AISkillTaunt::TauntEnemyInRange, 0.1);
}

void AISkillTaunt::CreateTauntAI() {
    engine::SceneObject& place = m_effect ? *m_effect : Owner();
    auto* decoy = place.Add<AICharacterBase>();
    m_taunt_ai = decoy;
    // The id, map, battle and side are all given before Init runs.
    decoy->SetID(m_battle->Scene().GetAssignedID());
    decoy->SetAStarMap(m_battle->NavigateMap());
    decoy->IsInvincible = true;
    decoy->SetBattle(m_battle.Get());
    decoy->SetIsAttacker(true);
    decoy->Init();
}

void AISkillTaunt::Taunt(AICharacterBase& ai) {
    ai.Taunted(m_taunt_ai.Get());
}

void AISkillTaunt::CancelTaunt(AICharacterBase& ai) {
    ai.CancelTaunted(m_taunt_ai.Get());
}

// Taunts each unit once. A unit that leaves the circle stays taunted until the skill ends, as the
// range is checked only on entry. The test uses the unit's rectangle, so touching its edge is
// enough even if its centre lies outside.
void AISkillTaunt::TauntEnemyInRange() {
    const auto taunt_among = [this](const auto units) {  // by value: units may leave the list
        for (const auto& unit : units) {
            if (!unit || unit->IsDead() ||
                std::find(m_taunted_ai_set.begin(), m_taunted_ai_set.end(), unit.Get()) !=
                    m_taunted_ai_set.end() ||
                !BattleUtil::IsCircleIntersectRect(Center(), m_values.range, *unit))
                continue;
            // Noted before it is taunted, so that CancelTaunt includes it even if the taunt itself
            // brings the skill to an end.
            m_taunted_ai_set.push_back(unit);
            Taunt(*unit);
        }
    };
    taunt_among(m_battle->targets.m_defender_troop_list);
    taunt_among(m_battle->targets.m_defender_tower_list);
}

void AISkillTaunt::CancelTaunt() {
    for (const auto& unit : m_taunted_ai_set)
        if (unit) CancelTaunt(*unit);
}

// The units are let go first; then the decoy's effect plays its vanishing clip and is released.
void AISkillTaunt::OnEndSkill() {
    CancelTaunt();
    // Only the decoy goes here; the effect's object is still needed for the clip.
    engine::Scene::Destroy(m_taunt_ai.Get());
    if (!m_effect) return;
    constexpr const char* kVanishing = "EFF_skill6_ani";
    auto* animator = m_effect->Get<engine::Animator>();
    if (animator) animator->SetEnabled(true);
    // Without an animator the length is 0, and the effect is released without waiting for a clip.
    const float length = animator ? Util::GetAnimationClipLength(animator, kVanishing, "") : 0;
    RTSEffectMgr::DestoryEffect(m_effect.Get(), length, [animator = engine::Ref<engine::Animator>(animator)] {
        // Switched off just before the release, so a model that is parked for reuse doesn't come
        // back with its animator running.
        if (animator) animator->SetEnabled(false);
    });
}

}  // namespace game
