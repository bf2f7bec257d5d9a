/*
 * Waits in Idle for a target, then explodes, hurts the troops within its damage range and dies
 * itself. Update carries this through: it searches while idle and attacks in the same frame in
 * which the judgement succeeds. Die shows the explosion and hides the model a little later.
 */
#include "battle/reserve/ai_character_land_mine.h"

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/field/battle_util.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "platform/engine/scene_object.h"

namespace game {

void AICharacterLandMine::Update() {
    if (m_paused) return;
    if (m_cur_state == State::Attack || (m_cur_state == State::Idle && JudgeIdleToAttack()))
        AttackTarget();
    else if (m_cur_state == State::Idle)
        SearchTarget();
}

AICharacterBase* AICharacterLandMine::FindTarget() {
    // Planes are left out of the search, so one flying over doesn't set the mine off.
    static const TypeSet kOutOfReach{EnumAICharacterType::Plane};
    Battle* battle = GetBattle();
    return battle ? battle->targets.FindTarget(*this, kOutOfReach) : nullptr;
}

void AICharacterLandMine::AttackTarget() {
    Battle* battle = GetBattle();
    // Without a battle the mine keeps its state, and the next Update tries again.
    if (!battle) return;
    RTSBattleSoundMgr::PlayLandmineShotSound();
    for (const Ref<AICharacterBase>& troop :
         battle->targets.FindRangeTargetListLandMine(*this, values.scope_damage_range))
        if (troop)
            troop->OnAttacked(DamageCalculation(troop.Get()), EnumAttackType::Cannon,
                              troop->FindNearestHittedPoint(&GetTransform()), {}, nullptr);
    // In Die neither branch of Update applies, so the mine explodes once. It has no attacker to
    // name, hence the null.
    SetCurState(State::Die);
    PreDie(nullptr);
}

void AICharacterLandMine::Die() {
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    if (effects) effects->GetEffect("explode_landmine", &Owner(), true);
    // The model stays until the effect's delay has passed; without an effect manager the delay is
    // 0.
    CallLater("DieMove", effects ? effects->GetEffectDelay("explode_landmine") : 0,
              [this] { BattleUtil::SetChildrenActive(false, &GetTransform()); });
}

}  // namespace game
