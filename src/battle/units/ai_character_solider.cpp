/*
 * Adds to the shared troop state machine what a unit on foot needs: a choice between run and walk,
 * a pose for the attack and a small step aside before it. Update() hands the frame to
 * ActByState(), which calls back into the hooks overridden here. LateUpdate() then swaps the gait
 * of a Fighter when its distance to the destination crosses a limit.
 */
#include "battle/units/ai_character_solider.h"

#include "battle/data/rts_battle_config.h"
#include "battle/field/ai_lerp_custom.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"
#include "platform/tween/tween.h"

namespace game {

void AICharacterSolider::Init() {
    AICharacterTroop::Init();
    SetCurState(State::Idle);
}

void AICharacterSolider::Update() {
    if (m_can_update && MayAct()) ActByState();
}

void AICharacterSolider::LateUpdate() {
    AICharacterTroop::LateUpdate();
    // Compares with the gait now shown, so the animation restarts only when the gait changes.
    if (MayAct() && m_commander_type == EnumCommanderType::Fighter && m_cur_state == State::Move &&
        CanPlayRunAnim() != m_is_run_anim)
        PlayMoveAnimation();
}

// A fighter runs until it is near.
bool AICharacterSolider::CanPlayRunAnim() const {
    constexpr float kNear = 2.6f * AStarMap::GridUnit;
    // Squared on both sides: 3 grid units away gives 9 > 6.76 and it runs, 2 give 4 and it walks.
    // Without a destination it walks.
    return HasForceMoveTarget() &&
           BattleUtil::GetSqrDistance(GetTransform().Position(), m_move_to_pos) > kNear * kNear;
}

void AICharacterSolider::PlayMoveAnimation() {
    if (!m_animator_ctl) return;
    // The random starting point keeps units side by side from moving in step.
    if (m_commander_type != EnumCommanderType::Fighter) return SetAnimationState("run", RandomShare());
    m_is_run_anim = CanPlayRunAnim();
    SetAnimationState(m_is_run_anim ? "run" : "walk", RandomShare());
    if (m_ai_path_custom)
        m_ai_path_custom->speed = m_ai_path_custom->maxSpeed =
            m_is_run_anim ? values.move_speed : values.walk_speed;
}

void AICharacterSolider::PreAttack() {
    // Chosen before the troop's part, as GetAttackClipLength() builds the clip name from it.
    m_attack_state = ChooseAttackState(Config().solider_squat_per);
    AICharacterTroop::PreAttack();
}

// Steps aside first where the target asks for it.
void AICharacterSolider::TinyAdjustPosition(Action callback) {
    constexpr float kTime = 0.05f;
    Transform& own = GetTransform();
    Vector3 side;
    switch (m_attack_target ? m_attack_target->m_solider_tiny_adjust_pos
                            : EnumSoliderTinyAdjustPos::NonAdjust) {
        case EnumSoliderTinyAdjustPos::NonAdjust:
            return callback();
        case EnumSoliderTinyAdjustPos::Left:
            side = -own.Right();
            break;
        case EnumSoliderTinyAdjustPos::Right:
            side = own.Right();
            break;
        case EnumSoliderTinyAdjustPos::Forward:
            side = own.Forward();
            break;
        case EnumSoliderTinyAdjustPos::Backward:
            side = -own.Forward();
            break;
    }
    const Vector3 spot = own.Position() + side * (Config().solider_tiny_adjust_distance * AStarMap::GridUnit);
    // A blocked cell or a missing map means no step, but the attack still goes on.
    if (!m_astar_map || !IsWalkable(m_astar_map->GetGridByPosition(spot))) return callback();
    // Delay and move take 0.05 s each, so the callback comes about 0.1 s later.
    engine::Tween::Move(&own, spot, kTime)
        .SetDelay(kTime)
        .OnComplete([self = Ref<AICharacterSolider>(this), callback] {
            if (!self) return;
            self->PlayAttackIdleAnimation();
            callback();
        });
}

void AICharacterSolider::PlayAttackAnimation() {
    constexpr int kHeavyAttackInterval = 100;
    if (!m_animator_ctl) return;
    // A count of 100 gives the heavy attack and starts again from 0; a Ranger stays with the light
    // one.
    const bool heavy =
        m_commander_type != EnumCommanderType::Ranger && m_cur_attack_times == kHeavyAttackInterval;
    SetAnimationState(heavy ? "attack2" : "attack1", 0);
    if (heavy) m_cur_attack_times = 0;
}

void AICharacterSolider::PreWin() {
    SetAnimationState("Win", RandomShare());
}

void AICharacterSolider::PostMove() {
    AICharacterTroop::PostMove();
    if (m_animator_ctl) m_animator_ctl->speed = 1;
}

void AICharacterSolider::PreGather() {
    constexpr float kNearEnough = 15;
    GoToMeetingPoint(kNearEnough);
}

}  // namespace game
