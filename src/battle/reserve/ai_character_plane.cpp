/*
 * Gives a flying troop its own animations, effects and wreck. Update leaves the states to
 * ActByState of the base, and the overrides here are the steps that differ. Init must run before
 * Die and DieMove, since it looks up the bomb point and the wreck's body that they use.
 */
#include "battle/reserve/ai_character_plane.h"

#include "battle/data/rts_battle_config.h"
#include "battle/field/ai_lerp_custom.h"
#include "battle/reserve/wreck.h"
#include "battle/show/rts_effect_mgr.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"

namespace game {

void AICharacterPlane::Init() {
    AICharacterTroop::Init();
    m_die_body = FindRenderer(m_die_model.Get(), "die_body");
    // Follows the base's Init and keeps the path follower from turning the plane while it moves.
    if (m_ai_path_custom) m_ai_path_custom->rotateWhileMove = false;
    m_load_bomb_point = &FindPart("bomb")->Owner();
}

void AICharacterPlane::InitMoveStartAndStopTime() {
    // Stopping lasts as long as its clip, but starting takes the acceleration time from the
    // config.
    m_stop_time = GetAnimatorClipLength("stop");
    m_start_time = Config().GetMoveAccelerationTime(m_character_type);
}

void AICharacterPlane::Update() {
    if (!m_paused) ActByState();
}

void AICharacterPlane::PreGather() {
    constexpr float kNearEnough = 20;
    GoToMeetingPoint(kNearEnough);
}

void AICharacterPlane::PlayMoveAnimation() {
    // The trigger ends the start animation that PlayStartAnimation set, instead of naming a state
    // to jump to.
    if (m_animator_ctl) m_animator_ctl->SetTrigger("start_end");
}

void AICharacterPlane::OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point,
                                  Vector3 local_pos, AICharacterBase* attacker) {
    AICharacterTroop::OnAttacked(damage, attack_type, hitted_point, local_pos, attacker);
    // Comes after the base has dealt with the hit.
    m_low_health.Begin(*this, Config().low_health_change_percent);
}

void AICharacterPlane::Die() {
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    // The explosion is placed at the bomb point, not at the plane's root, and is asked for before
    // the base's Die.
    if (effects && m_load_bomb_point) effects->GetEffect("explode_troop_3", m_load_bomb_point.Get(), true);
    AICharacterTroop::Die();
}

void AICharacterPlane::DieMove() {
    SinkWreck(m_die_model.Get(), GetTransform().Position(), {m_die_body},
              Config().tank_die_shadow_disappear_speed);
}

}  // namespace game
