/*
 * Runs a charge cycle on top of the shared troop behaviour. Update() picks the state, while
 * LateUpdate() keeps the destination on a moving target and starts the swing early. The Attack
 * state has two halves, told apart by m_strike_is_due: first the hit lands, then the unit rides on
 * until it arrives and is Idle again. m_is_go_attack limits it to one swing for each charge, and
 * the follower's targetReachedCallback is swapped between the two rides.
 */
#include "battle/units/ai_character_rider.h"

#include "battle/field/ai_lerp_custom.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"

namespace game {

void AICharacterRider::Init() {
    AICharacterTroop::Init();
    // Kept from the start, so a later change of values.move_speed alters the charge but not the
    // ride after the blow.
    m_post_attack_move_speed = values.move_speed;
    if (m_ai_path_custom) {
        // It follows each of its paths as soon as it has one.
        m_ai_path_custom->SetCanMove(true);
        m_ai_path_custom->pathCompleteCallback = nullptr;
    }
    SetCurState(State::Idle);
    m_is_go_attack = true;
}

void AICharacterRider::Update() {
    if (!m_can_update || !MayAct()) return;
    switch (m_cur_state) {
        case State::Idle:
            if (JudgeIdleToMove())
                PreMove();
            else if (JudgeIdleToAttack())
                PreAttack();
            else
                SearchTarget();
            return;
        case State::Move:
            if (JudgeMoveToAttack())
                PreAttack();
            else if (JudgeMoveToIdle())
                SetCurState(State::Idle);
            return;
        case State::Attack:
            return AttackTarget();
        case State::Retreat:
            return Retreat();
        default:
            return;
    }
}

void AICharacterRider::LateUpdate() {
    AICharacterTroop::LateUpdate();
    // Stands before the MayAct() test, so the last ride is closed even for a unit that may no
    // longer act.
    if (m_is_last_ride && !IsOnItsWay()) EndLastRide();
    if (!MayAct()) return;
    // PostAttack() clears the target, which keeps this block from pulling the rider back while it
    // rides on.
    if (m_attack_target) {
        if (!HasForceMoveTarget()) HeadFor(m_attack_target->GetTransform().Position());
        if (m_attack_target->GetCurState() == State::Move) PreMove();
    }
    if (m_is_go_attack && HasAttackTarget() && IsTimeToSwing()) SwingOnTheWay();
}

bool AICharacterRider::IsOnItsWay() const {
    return m_ai_path_custom && (m_ai_path_custom->PathPending() ||
                                (m_ai_path_custom->HasPath() && !m_ai_path_custom->reachedEndOfPath));
}

void AICharacterRider::EndLastRide() {
    m_is_last_ride = false;
    if (IsDead() || m_cur_state == State::Retreat) return;
    CancelCalls("PlayMoveAnimation");
    SetAnimationState("idle", 0);
}

// The blow shall land when the rider arrives.
bool AICharacterRider::IsTimeToSwing() const {
    const float speed = m_ai_path_custom ? m_ai_path_custom->speed : 0;
    if (speed <= 0) return false;
    const float distance =
        Vector3::Distance(GetTransform().Position(), m_attack_target->GetTransform().Position());
    const float reach = (static_cast<float>(values.attack_range) + AttackRangeOffset) * AStarMap::GridUnit;
    // With a clip of 1 s, a delay of 0.2 s, speed 10 and reach 5, the swing starts at distance 13
    // or less: (13 - 5) / 10 + 0.2 = 1.
    return m_attack_clip_length >= (distance - reach) / speed + values.attack_delay_time;
}

void AICharacterRider::SwingOnTheWay() {
    CancelCalls("PlayMoveAnimation");
    PlayAttackAnimation();
    ShowEffect(m_attack_effect, &GetTransform());
    // One swing for each charge; the flag is set again on arrival after the blow or when the
    // target dies.
    m_is_go_attack = false;
    PlayMoveAnimationLater(m_attack_clip_length);
}

void AICharacterRider::PreMove() {
    SetWholeBodyKinematic(true);
    if (!m_ai_path_custom) return;
    m_ai_path_custom->speed = m_ai_path_custom->maxSpeed = values.move_speed * AStarMap::GridUnit;
    if (m_attack_target) HeadFor(m_attack_target->GetTransform().Position());
    // A target that moves a little is worth no new path.
    constexpr float kWorthIt = AStarMap::GridUnit * AStarMap::GridUnit;
    // Both sides are squared: a shift of up to one grid unit keeps the present path. The speed is
    // set before this return, so it changes even then.
    if (BattleUtil::GetSqrDistance(m_move_to_pos, m_ai_path_custom->destination) <= kWorthIt) return;
    m_ai_path_custom->destination = m_move_to_pos;
    m_ai_path_custom->SearchPath();
}

bool AICharacterRider::JudgeMoveToAttack() {
    // A blow meant for somebody who is dead by now may be struck again.
    if (m_attack_target && m_attack_target->IsDead()) m_is_go_attack = true;
    return AICharacterTroop::JudgeMoveToAttack();
}

bool AICharacterRider::JudgeMoveToIdle() {
    // Changes no state itself, unlike the troop's version, so Update() sets Idle. Once a swing has
    // begun, the rider stays in Move even if the target is gone.
    return m_is_go_attack && !HasAttackTarget();
}

void AICharacterRider::AttackTarget() {
    if (!m_strike_is_due) {
        // Without a path for the way on, the ride ends where it begins.
        if (m_ai_path_custom && !IsOnItsWay()) RiderTargetReachedCallback();
        return;
    }
    RTSBattleSoundMgr::PlayTroopAttackSound(m_troop_id, m_is_attacker, m_id,
                                            EnumRTSBattleAttackSoundType::Shot);
    ++m_cur_attack_times;
    if (m_attack_target)
        Land(NewStrike(m_attack_target->FindNearestHittedPoint(&GetTransform())), EnumAttackType::Bullet);
    // PostAttack() would give a dead rider a new way and callback and so undo PreDie().
    if (!IsDead()) PostAttack();
}

void AICharacterRider::PostAttack() {
    constexpr float kWayOn = 30 * AStarMap::GridUnit;
    // Must be cleared while the state stays Attack, or the next Update() would strike again.
    m_strike_is_due = false;
    SetAttackTarget(nullptr);
    // Facing 90 degrees with a draw of -20, it rides towards 70 degrees for 30 grid units.
    const float heading = GetTransform().Angles().y + static_cast<float>(engine::Random::Range(-30, 30));
    HeadFor(GetTransform().Position() +
            engine::Quaternion::AngleAxis(heading, Vector3::Up()) * Vector3::Forward() * kWayOn);
    if (!m_ai_path_custom) return;
    m_ai_path_custom->speed = m_ai_path_custom->maxSpeed = m_post_attack_move_speed * AStarMap::GridUnit;
    m_ai_path_custom->destination = m_move_to_pos;
    m_ai_path_custom->targetReachedCallback = Action(this, &AICharacterRider::RiderTargetReachedCallback);
    m_ai_path_custom->SearchPath();
}

void AICharacterRider::RiderTargetReachedCallback() {
    // From here on an arrival, such as the end of a charge, clears the destination but does not
    // force Idle.
    m_ai_path_custom->targetReachedCallback = Action(this, &AICharacterRider::ForgetDestination);
    if (FinishRetreat()) return;
    SetCurState(State::Idle);
    PlayMoveAnimation();
    m_is_go_attack = true;
}

void AICharacterRider::ForgetDestination() {
    if (!FinishRetreat()) HeadFor(InvalidPos);
}

void AICharacterRider::PreDie(AICharacterBase* attacker) {
    AICharacterTroop::PreDie(attacker);
    CancelCalls("PlayMoveAnimation");
    // A late arrival could otherwise put the dead rider back to Idle.
    if (m_ai_path_custom) {
        m_ai_path_custom->SetCanMove(false);
        m_ai_path_custom->pathCompleteCallback = nullptr;
        m_ai_path_custom->targetReachedCallback = nullptr;
    }
    HeadFor(InvalidPos);
}

bool AICharacterRider::CheckIsMoveToAttackTarget() const {
    return m_attack_target && m_move_to_pos == m_attack_target->GetTransform().Position();
}

}  // namespace game
