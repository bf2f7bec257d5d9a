/*
 * Creates the component for a skill type and runs the life that all skills share. After Add come
 * Init, which stores the battle and the values, and Begin, which starts the effect and schedules
 * the repeated work and the end. Subclasses fill in StartEffect, TakeEffect and OnEndSkill. The
 * battle reference doubles as the running state: it is set by Init and cleared by UnInit, and the
 * scheduled calls and both ways of ending check it through IsAtWork.
 */
#include "battle/skills/ai_skill.h"

#include "battle/control/battle.h"
#include "battle/control/battle_units.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/skills/boost_skills.h"
#include "battle/skills/control_skills.h"
#include "battle/skills/strike_skills.h"
#include "battle/skills/support_skills.h"
#include "platform/engine/scene.h"
#include "ui/api/zrui.h"

namespace game {

AISkillBase* AISkillBase::Add(engine::SceneObject& go, EnumAISkillType type) {
    switch (type) {
        case EnumAISkillType::Cannon:
            return go.Add<AISkillCannon>();
        case EnumAISkillType::Palsy:
            return go.Add<AISkillPalsy>();
        case EnumAISkillType::Heal:
            return go.Add<AISkillHeal>();
        case EnumAISkillType::Shield:
            return go.Add<AISkillShield>();
        case EnumAISkillType::Missle:
            return go.Add<AISkillMissle>();
        case EnumAISkillType::Signal:
            return go.Add<AISkillSignal>();
        case EnumAISkillType::TauntEnemy:
            return go.Add<AISkillTaunt>();
        case EnumAISkillType::SoliderAddAtkSpeed:
            return go.Add<AISkillSoliderAddAtkSpeed>();
        case EnumAISkillType::TankAddAtkSpeed:
            return go.Add<AISkillTankAddAtkSpeed>();
        case EnumAISkillType::PlaneAddAtkSpeed:
            return go.Add<AISkillPlaneAddAtkSpeed>();
    }
    return nullptr;
}

// Relies on the boosts having neighbouring numbers: 6 and below need a click, 7 to 9 don't, and a
// new type numbered 10 would need one.
bool AISkillBase::IsSkillReleaseNeedClickGround(EnumAISkillType type) {
    return type < EnumAISkillType::SoliderAddAtkSpeed || type > EnumAISkillType::PlaneAddAtkSpeed;
}

// The cell's pointer shares ownership of the whole navigation map, which is what keeps the cell
// alive.
void AISkillBase::Init(Battle& battle, EnumAISkillType type, SkillValues values) {
    MakeReady();  // so that Destroyed runs even if the battle stays hidden
    m_battle = &battle;
    m_type = type;
    // Lives as long as the skill, also when the battle has a new field.
    if (values.grid_location)
        m_grid_location = std::shared_ptr<Grid>(battle.NavigateMap(), values.grid_location);
    m_values = std::move(values);
    // Heal, number 2, gives "skill_2"; effects whose names start this way are loaded
    // synchronously, which ShowOwnEffect depends on.
    m_effect_name = "skill_" + std::to_string(static_cast<int>(type));
}

bool AISkillBase::IsAtWork() const {
    return m_battle && !m_battle->IsOver();
}

void AISkillBase::UnInit() {
    m_battle = nullptr;
    m_grid_location.reset();
}

void AISkillBase::Begin() {
    StartEffect();
    // StartEffect may have led to the end of the skill or its battle; nothing may be scheduled
    // then.
    if (!IsAtWork()) return;
    const float rate = m_values.rate;
    // The first repeat comes after one full period: with a rate of 2 and a duration of 5 the
    // effect is taken at 2 and 4 seconds, and the skill ends at 5.
    if (rate > 0) ActLater("TakeEffect", rate, &AISkillBase::TakeEffect, rate);
    ActLater("EndSkill", m_values.duration, &AISkillBase::EndSkill);
}

void AISkillBase::EndSkill() {
    if (!IsAtWork()) return;
    CancelCalls();
    // Needs the battle, so it comes before UnInit. UnInit in turn precedes the destruction, so
    // that Destroyed finds the skill ended and doesn't undo its work a second time.
    OnEndSkill();
    UnInit();
    engine::Scene::Destroy(&Owner());
}

// A script may destroy the skill early; its hold on the units must end then too.
void AISkillBase::Destroyed() {
    if (!IsAtWork()) return;
    OnEndSkill();
    UnInit();
}

void AISkillBase::ShowOwnEffect() {
    RTSEffectMgr::GetEffect(m_effect_name, &Owner());
    // The effect is searched by its object name right after the request; m_effect stays null if it
    // isn't found.
    if (engine::Transform* shown = ZRUI::FindTrans(&GetTransform(), "effect_" + m_effect_name, true))
        m_effect = &shown->Owner();
}

void AISkillBase::StartEffect() {
    ShowOwnEffect();
}

void AISkillBase::OnEndSkill() {
    RTSEffectMgr::DestoryEffect(m_effect.Get());
}

engine::Vector3 AISkillBase::Center() const {
    return m_grid_location ? m_grid_location->Pos : GetTransform().Position();
}

// Both sides are squared, which saves the root. A unit exactly at the range counts here, unlike in
// IsWithin.
bool AISkillBase::InSkillScope(const AICharacterBase& ai) const {
    return BattleUtil::GetSqrDistance(Center(), ai.GetTransform().Position()) <=
           BattleUtil::GridLengthToSqrWorldLength(m_values.range);
}

bool AISkillBase::IsWithin(const AICharacterBase& ai) const {
    return BattleUtil::GetSqrDistance(Center(), ai.GetTransform().Position()) <
           BattleUtil::GridLengthToSqrWorldLength(m_values.range);
}

}  // namespace game
