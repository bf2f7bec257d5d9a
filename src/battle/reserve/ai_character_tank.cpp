/*
 * Drives a tank or armoured vehicle as a body with a separate turret component on its head part.
 * The body keeps the troop's states and path; the turret gets the attack values and does the
 * attacking, with targets, buffs, pauses and resting states passed on to it. An armoured vehicle
 * before a sharp turn leaves its path, reverses along a curve, plays a stop animation and then
 * searches a path again. Delayed calls link these steps, and CancelTurn breaks them off.
 */
#include "battle/reserve/ai_character_tank.h"

#include <cmath>

#include "battle/data/rts_battle_config.h"
#include "battle/field/ai_lerp_custom.h"
#include "battle/field/astar_map.h"
#include "battle/reserve/ai_character_tank_kanone.h"
#include "battle/reserve/curve_movers.h"
#include "battle/reserve/wreck.h"
#include "battle/show/rts_effect_mgr.h"
#include "core/logs/debuger.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Quaternion;

void AICharacterTank::Init() {
    AICharacterTroop::Init();
    if (m_ai_path_custom)
        m_ai_path_custom->rotateWhileMove = m_character_type == EnumAICharacterType::ArmoredVehicle;
    // Comes after the base's Init and before gathering, so the turret is there when the first
    // state changes are passed on.
    AddKanone();
    m_lvdai = FindRenderer(m_normal_model.Get(), "lvdai");
    m_die_wheel = FindRenderer(m_die_model.Get(), "die_body");
    m_die_tou = FindRenderer(m_die_model.Get(), "die_head");
    if (!m_is_attacker) return;
    SetCurState(State::Gather);
    PreGather();
}

void AICharacterTank::AddKanone() {
    auto* kanone = FindPart("head")->Owner().Add<AICharacterTankKanone>();
    m_kanone = kanone;
    kanone->SetID(m_id);
    kanone->SetIsAttacker(m_is_attacker);
    kanone->AttackIgnoreWall = AttackIgnoreWall;
    kanone->BulletNeedCurve = BulletNeedCurve;
    kanone->SetCharacterType(m_character_type);
    // Copies the values that matter for attacking; those not named here go back to their defaults.
    // The copy is made once, so a later change to the body's values doesn't reach the turret by
    // itself.
    kanone->values = {.attack = values.attack,
                      .attack_interval = values.attack_interval,
                      .attack_continue_times = values.attack_continue_times,
                      .attack_continue_interval = values.attack_continue_interval,
                      .attack_fly_time = values.attack_fly_time,
                      .damage_type = values.damage_type,
                      .troop_counter = values.troop_counter,
                      .building_counter = values.building_counter};
    // The id, side, type and values are set before Init so that it can use them; body, muzzle and
    // battle follow after it.
    kanone->Init();
    kanone->SetTankBody(this);
    kanone->SetGunMuzzle(m_gun_muzzle);
    kanone->SetBattle(GetBattle());
}

void AICharacterTank::InitMoveStartAndStopTime() {
    m_start_time = GetAnimatorClipLength("Start_body");
    m_stop_time = GetAnimatorClipLength("Stop_body");
    if (m_character_type != EnumAICharacterType::ArmoredVehicle) return;
    m_start_time = Config().armored_move_acceleration_time;
    // The stop after backing up lasts as long as two clips together: 0.4 s and 0.6 s make 1 s.
    // FinishBackCar waits that long before it looks for a new path.
    m_backcar_stop_time =
        GetAnimatorClipLength("Forward_start_body") + GetAnimatorClipLength("Forward_stop_body");
}

void AICharacterTank::Update() {
    if (!m_paused) ActByState();
}

void AICharacterTank::ActInMove() {
    // Going idle is judged before attacking, so it wins when both would apply in one frame.
    if (JudgeMoveToIdle())
        LeaveMove(false);
    else if (JudgeMoveToAttack())
        LeaveMove(true);
}

// --- The turret follows ---

void AICharacterTank::RestKanone() {
    if (!m_kanone) return;
    m_kanone->SetCurState(State::Idle);
    m_kanone->PlayAttackIdleAnimation();
}

bool AICharacterTank::JudgeMoveToAttack() {
    // The turret may open fire while the body is still moving; the base then decides separately
    // whether the body stops to attack.
    if (m_kanone && HasAttackTarget() && TargetInRange()) m_kanone->SetCurState(State::Attack);
    return AICharacterTroop::JudgeMoveToAttack();
}

bool AICharacterTank::JudgeMoveToIdle() {
    const bool idle = AICharacterTroop::JudgeMoveToIdle();
    // A turret that fires on the move must rest once its target is lost or out of range, even when
    // the body drives on.
    if (m_kanone && m_kanone->GetCurState() == State::Attack && !(HasAttackTarget() && TargetInRange()))
        RestKanone();
    return idle;
}

bool AICharacterTank::JudgeAttackToIdle() {
    // The attack goes on just while the target is there, in range and no nearer one calls for a
    // change. Otherwise body and turret go idle together.
    if (!IsHaveMoreNearTargetInAttackState() && HasAttackTarget() && TargetInRange()) return false;
    SetCurState(State::Idle);
    RestKanone();
    return true;
}

bool AICharacterTank::IsEnterAttackLargeInterval() const {
    return m_kanone && m_kanone->IsEnterAttackLargeInterval();
}

void AICharacterTank::EndAttackLargeInterval() {
    if (m_kanone) m_kanone->EndAttackLargeInterval();
}

void AICharacterTank::SetAttackTarget(AICharacterBase* target) {
    // Body and turret share one target, as both judge range and state by it. A null is passed on
    // too, which clears it in both.
    AICharacterTroop::SetAttackTarget(target);
    if (m_kanone) m_kanone->SetAttackTarget(target);
}

void AICharacterTank::SetCurState(State state) {
    AICharacterTroop::SetCurState(state);
    // Just the resting states reach the turret. Attack is set on it by PreAttack and
    // JudgeMoveToAttack, and Move is left out so that it can go on firing while the body drives.
    const bool rests =
        state == State::Idle || state == State::Retreat || state == State::Stop || state == State::Win;
    if (m_kanone && rests) m_kanone->SetCurState(State::Idle);
}

void AICharacterTank::SetAttackSpeedBuff(int buff) {
    AICharacterTroop::SetAttackSpeedBuff(buff);
    if (m_kanone) m_kanone->SetAttackSpeedBuff(buff);
}

void AICharacterTank::OnPaused() {
    AICharacterTroop::OnPaused();
    if (m_kanone) m_kanone->OnPaused();
}

void AICharacterTank::OnResume() {
    AICharacterTroop::OnResume();
    if (m_kanone) m_kanone->OnResume();
}

// Leaves out the troop's own PreAttack: the turret attacks, not the body.
void AICharacterTank::PreAttack() {
    if (m_kanone) m_kanone->SetCurState(State::Attack);
}

void AICharacterTank::PostAttack() {
    if (m_kanone) m_kanone->PostAttack();
}

// --- On the way ---

void AICharacterTank::SetTrackSpeed(float speed) {
    if (engine::Material* tracks = MaterialOf(m_lvdai)) tracks->Set("_speed", speed);
}

void AICharacterTank::PreMove() {
    AICharacterTroop::PreMove();
    SetTrackSpeed(Config().tank_track_speed);
    if (!m_kanone) return;
    // The turret keeps its rotation for the first moments of a drive, until the delayed call or
    // PostMove releases it.
    m_kanone->StayRotation();
    CallLater("CancelKanoneStayRotation", Config().tank_armored_stay_rotation_time, [this] {
        if (m_kanone) m_kanone->CancelStayRotation();
    });
}

void AICharacterTank::PostMove() {
    AICharacterTroop::PostMove();
    SetTrackSpeed(0);
    // Without this, a call left over from a short drive could release the turret too early in the
    // next one.
    CancelCalls("CancelKanoneStayRotation");
    if (m_kanone) m_kanone->CancelStayRotation();
}

void AICharacterTank::PreGather() {
    constexpr float kNearEnough = 20;
    // PreMove isn't called here, so the tracks have to be set going separately; PostGather stops
    // them.
    SetTrackSpeed(Config().tank_track_speed);
    GoToMeetingPoint(kNearEnough);
}

void AICharacterTank::PostGather() {
    AICharacterTroop::PostGather();
    SetTrackSpeed(0);
}

// An armoured vehicle that would have to turn far backs up in a curve instead, where it has room.
bool AICharacterTank::TurnsFirst(Vector3 way) {
    if (m_character_type != EnumAICharacterType::ArmoredVehicle) return false;
    constexpr float kSideStep = 2;
    constexpr int kPrecision = 60;
    const RTSBattleConfig& config = Config();
    const Vector3 from = GetTransform().Position();
    const Vector3 forward = GetTransform().Forward();
    const float angle = Vector3::Angle(forward, way);
    const float least = config.armord_back_car_angle;
    // Without such an angle, or unable to turn on the way, it would back up for ever.
    const float turn_speed = config.GetMoveRotateSpeed(m_character_type);
    if (least <= 0 || turn_speed <= 0 || angle < least) return false;

    // The sign tells to which side the way lies, and the corner is set a further quarter turn to
    // that side. Facing +z with a way along +x gives 90, so the corner lies 2 units towards -z,
    // behind the vehicle.
    const float side = Vector3::Cross(forward, way).y >= 0 ? 90.0f : -90.0f;
    const Vector3 corner = from + (Quaternion::AngleAxis(side, Vector3::Up()) * way).Normalized() * kSideStep;
    // The sharper the turn, the longer the way back. With a least angle of 60, an angle of 120
    // gives 0.5, and distances of 4 and 8 then give 6. A least angle of 180 or more takes the full
    // distance, which avoids dividing by zero.
    const float part = least < 180 ? engine::Clamp01((angle - least) / (180 - least)) : 1;
    const float length =
        std::lerp(config.armord_back_car_min_distance, config.armord_back_car_max_distance, part);
    // The curve ends behind the corner, against the way, so the vehicle can then set off along it.
    // In the example above with a length of 6, this is (-6, 0, -2) from the start.
    const Vector3 to = corner - way.Normalized() * length;
    // Pulls the curve halfway from the straight line towards the corner: (-1.5, 0, -1.5) in the
    // same example.
    const Vector3 middle = ((from + to) / 2 + corner) / 2;

    auto* curve = Owner().Add<RTSBackCarCurveComponent>();
    curve->Init(from, to, middle,
                {values.move_speed * AStarMap::GridUnit, config.GetMoveAccelerationTime(m_character_type),
                 config.GetSlowDownPercentDistance(m_character_type)},
                turn_speed, kPrecision);
    curve->RotationInverse = true;
    if (!IsPathValid(curve->GetPointList())) {
        // The component was already added to the vehicle, so it must go before the usual drive
        // takes over.
        engine::Scene::DestroyNow(curve);
        return false;
    }
    // Stored just for a curve that fits, because CancelTurn takes a held curve as the sign that
    // the vehicle is backing up.
    m_backcar_curve_comp = curve;
    // The path follower has to stand still, or it would pull against the curve.
    m_ai_path_custom->SetCanMove(false);
    PlayBackCarStartAnimation();
    // The start animation gets m_start_time to play before the one for driving backwards follows.
    CallLater("PlayBackCarMoveAnimation", m_start_time, [this] { PlayBackCarMoveAnimation(); });
    curve->FinishAction = Action(this, &AICharacterTank::FinishBackCar);
    return true;
}

void AICharacterTank::FinishBackCar() {
    StopBackCarAnimation();
    PlayBackCarStopAnimation();
    // The curve stays in place during the stop animation, so CancelTurn can still break off this
    // last step.
    CallLater("EndBackCarAndRepath", m_backcar_stop_time, [this] {
        EndBackCar();
        if (m_ai_path_custom) m_ai_path_custom->SearchPath();
    });
}

void AICharacterTank::EndBackCar() {
    if (m_backcar_curve_comp) engine::Scene::DestroyNow(m_backcar_curve_comp.Get());
    // The curve has moved the vehicle without the path follower, which must take over the new
    // position before it searches or drives from there.
    if (m_ai_path_custom) m_ai_path_custom->Teleport(GetTransform().Position(), true);
}

void AICharacterTank::CancelTurn() {
    if (!m_backcar_curve_comp) return;
    StopBackCarAnimation();
    // The waiting call would end the turn a second time and start a search that is no longer
    // wanted. StopBackCarAnimation cancels the other delayed call.
    CancelCalls("EndBackCarAndRepath");
    EndBackCar();
}

// --- Look ---

void AICharacterTank::PreIdle() {
    SetCurState(State::Idle);
    // Reads the flag and clears it at once, so it holds back the idle animation for a single time.
    if (!std::exchange(m_not_play_idle_action_trigger, false)) SetAnimationState("Idle_body", 0);
}

void AICharacterTank::PreStop() {
    SetAnimationState("Idle_body", 0);
    if (m_kanone) m_kanone->PlayAttackIdleAnimation();
}

void AICharacterTank::PlayStartAnimation() {
    SetAnimationState("Start_body", 0);
    if (m_kanone) m_kanone->PlayStartAnimation();
}

void AICharacterTank::PlayStopAnimation() {
    SetAnimationState("Stop_body", 0);
    if (m_kanone) m_kanone->PlayStopAnimation();
}

void AICharacterTank::PlayMoveAnimation() {
    // A tank has a state of its own for moving; other types leave the start animation by a
    // trigger, as in backing up.
    if (m_character_type == EnumAICharacterType::Tank)
        SetAnimationState("Move_body", 0);
    else if (m_animator_ctl)
        m_animator_ctl->SetTrigger("start_end");
    if (m_kanone) m_kanone->PlayMoveAnimation();
}

void AICharacterTank::PlayBackCarStartAnimation() {
    SetAnimationState("Backcar_start_body", 0);
    if (m_kanone) m_kanone->PlayBackCarStartAnimation();
}

void AICharacterTank::PlayBackCarMoveAnimation() {
    if (m_animator_ctl) {
        m_animator_ctl->SetTrigger("start_end");
        // The negative speed turns the drive animation round, and StopBackCarAnimation has to set
        // it back to 1 before the vehicle goes forward again.
        m_animator_ctl->SetFloat("speed", -1);
    } else {
        Debuger::LogError("m_animator_ctl null!!!");
    }
    if (m_kanone) m_kanone->PlayBackCarMoveAnimation();
}

void AICharacterTank::StopBackCarAnimation() {
    if (m_animator_ctl)
        m_animator_ctl->SetFloat("speed", 1);
    else
        Debuger::LogError("m_animator_ctl null !!!");
    // If the turn ends before the start animation is over, the waiting call would otherwise set
    // the speed to -1 afterwards.
    CancelCalls("PlayBackCarMoveAnimation");
}

void AICharacterTank::PlayBackCarStopAnimation() {
    SetAnimationState("Backcar_stop_body", 0);
    if (m_kanone) m_kanone->PlayBackCarStopAnimation();
}

void AICharacterTank::OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point,
                                 Vector3 local_pos, AICharacterBase* attacker) {
    // The base deals with the hit first, then the low-health look is begun with the share from the
    // config.
    AICharacterTroop::OnAttacked(damage, attack_type, hitted_point, local_pos, attacker);
    m_low_health.Begin(*this, Config().low_health_change_percent);
}

void AICharacterTank::Die() {
    // Without an effect manager the tank still dies, just with no explosion.
    if (RTSEffectMgr* effects = RTSEffectMgr::Instance())
        effects->GetEffect("explode_troop_2", &Owner(), true);
    AICharacterTroop::Die();
}

void AICharacterTank::DieMove() {
    // Wheels and head are separate renderers of the wreck, so both are handed over.
    SinkWreck(m_die_model.Get(), GetTransform().Position(), {m_die_wheel, m_die_tou},
              Config().tank_die_shadow_disappear_speed);
}

}  // namespace game
