/*
 * Turns and fires a turret that rides on another unit. Update runs one of two branches: in Attack
 * it turns to the aim point and, once lined up, hands over to the troop's own attack; in Idle it
 * follows a target it still has or swings back in line with the hull. A held rotation goes before
 * both. Both branches share the cached aim point, which PreIdle clears.
 */
#include "battle/reserve/ai_character_tank_kanone.h"

#include <algorithm>

#include "battle/data/rts_battle_config.h"
#include "battle/field/battle_util.h"
#include "battle/reserve/ai_character_tank.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

using engine::Quaternion;

// Used twice: below it AttackTarget fires, and Rotate returns early, which also keeps its division
// away from an angle of zero.
static constexpr float kRotateEndPrecison = 0.1f;  // degrees

// The hull has found all parts of the model.
void AICharacterTankKanone::Init() {
    m_animator_ctl = Owner().Get<engine::Animator>();
    m_attack_clip_length = GetAnimatorClipLength("Attack_head");
}

void AICharacterTankKanone::SetCurState(State state) {
    // A repeated state is dropped, so its preparation doesn't run twice. The hooks below run while
    // m_cur_state still holds the old state; the base class comes last.
    if (state == m_cur_state) return;
    PreForceChangeState();
    if (state == State::Stop) PreStop();
    if (state == State::Attack) PreAttack();
    if (state == State::Idle) PreIdle();
    AICharacterTroop::SetCurState(state);
}

void AICharacterTankKanone::Update() {
    if (m_paused) return;
    if (m_cur_state == State::Attack) AttackTarget();
    if (m_cur_state == State::Idle) KanoneIdle();
}

void AICharacterTankKanone::KanoneIdle() {
    if (m_is_stay_rotation) {
        // Written again on each Update, since the turning hull would otherwise carry the turret
        // along.
        GetTransform().SetRotation(m_stay_rotation);
    } else if (m_attack_target) {
        UpdateWaitAttackingTargetHittedPoint();
        Rotate(m_wait_attack_target_hitted_point->Position());
    } else if (m_tank) {
        const Quaternion ahead = m_tank->GetTransform().Rotation();
        Rotate(ahead, Quaternion::Angle(GetTransform().Rotation(), ahead));
    }
}

void AICharacterTankKanone::AttackTarget() {
    if (m_is_stay_rotation) return GetTransform().SetRotation(m_stay_rotation);
    if (!m_attack_target) return;
    UpdateWaitAttackingTargetHittedPoint();
    const Vector3 aim = m_wait_attack_target_hitted_point->Position();
    if (AngleTo(aim) < kRotateEndPrecison)
        AICharacterTroop::AttackTarget();
    else
        Rotate(aim);
}

void AICharacterTankKanone::UpdateWaitAttackingTargetHittedPoint() {
    constexpr int kInterval = 3;  // frames
    // Picks a point at once when there is none, otherwise only on every third frame. The target is
    // dereferenced, so callers must have tested it.
    if (!m_wait_attack_target_hitted_point || IsNthFrame(kInterval))
        m_wait_attack_target_hitted_point = AimPointOf(*m_attack_target);
}

void AICharacterTankKanone::OnCounterAttack(int damage, EnumAttackType attack_type) {
    if (!m_tank) return;
    m_tank->OnCounterAttack(damage, attack_type);
    // Read after the hull has dealt with the hit, so the turret fires on with the hull's present
    // attack value.
    values.attack = m_tank->values.attack;
}

float AICharacterTankKanone::AngleTo(Vector3 place) const {
    return Vector3::Angle(BattleUtil::IgnoreY(place - GetTransform().Position()), GetTransform().Forward());
}

void AICharacterTankKanone::Rotate(Vector3 target) {
    const Vector3 way = BattleUtil::IgnoreY(target - GetTransform().Position());
    Rotate(Quaternion::LookRotation(way), AngleTo(target));
}

void AICharacterTankKanone::Rotate(Quaternion goal, float angle) {
    if (angle < kRotateEndPrecison) return;
    // The share of the remaining angle to cover in this frame, which keeps the turning speed even.
    // At 90 degrees a second, a frame of 0.02 seconds and 30 degrees to go it is 1.8 / 30 = 0.06.
    // The cap at 1 below stops it at the goal.
    const float part = Config().GetTroopRotateSpeed(m_character_type) * engine::Time::Delta() / angle;
    GetTransform().SetRotation(Quaternion::Lerp(GetTransform().Rotation(), goal, std::min(1.0f, part)));
}

void AICharacterTankKanone::StayRotation() {
    m_is_stay_rotation = true;
    m_stay_rotation = GetTransform().Rotation();
}

void AICharacterTankKanone::PlayUnlessAttacking(std::string_view state) {
    if (m_cur_state != State::Attack) SetAnimationState(state, 0);
}

void AICharacterTankKanone::PlayMoveAnimation() {
    if (m_character_type == EnumAICharacterType::Tank)
        PlayUnlessAttacking("Move_head");
    else
        PlayBackCarMoveAnimation();
}

void AICharacterTankKanone::PlayBackCarMoveAnimation() {
    // Uses a trigger instead of a state name, so it can't go through PlayUnlessAttacking and
    // repeats its test.
    if (m_cur_state != State::Attack && m_animator_ctl) m_animator_ctl->SetTrigger("start_end");
}

}  // namespace game
