/*
 * Runs a rocket soldier through the troop states, with a pose chosen for each attack and its own
 * pace of walking. Attackers head for the meeting point straight from Init. On death the body is
 * thrown backwards while the Die clip plays.
 */
#include "battle/reserve/ai_character_rocket.h"

#include "battle/data/rts_battle_config.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"
#include "platform/tween/tween.h"

namespace game {

void AICharacterRocket::Init() {
    AICharacterTroop::Init();
    // Defenders keep the state that the base's Init gave them.
    if (!m_is_attacker) return;
    SetCurState(State::Gather);
    PreGather();
}

void AICharacterRocket::Update() {
    if (!m_paused) ActByState();
}

void AICharacterRocket::PreAttack() {
    // Has to come before the base's PreAttack, because the attack animations and their length are
    // looked up by this pose.
    m_attack_state = ChooseAttackState(Config().rocket_squat_per);
    AICharacterTroop::PreAttack();
}

void AICharacterRocket::PreGather() {
    constexpr float kNearEnough = 15;
    GoToMeetingPoint(kNearEnough);
}

void AICharacterRocket::PlayMoveAnimation() {
    if (!m_animator_ctl) return;
    SetAnimationState("Move", 0);
    // This speed holds for the whole animator, so PostMove must set it back to 1 or the next
    // animations would run at walking pace.
    m_animator_ctl->speed = Config().rocket_move_anim_speed;
}

void AICharacterRocket::PostMove() {
    AICharacterTroop::PostMove();
    if (m_animator_ctl) m_animator_ctl->speed = 1;
}

// The hit throws it back.
void AICharacterRocket::PreDie(AICharacterBase* attacker) {
    AICharacterTroop::PreDie(attacker);
    const float distance = engine::Random::Range(0.0f, Config().rocket_die_dis_upper_limit);
    Transform& own = GetTransform();
    // Slides against the facing direction for the length of the Die clip, so that fall and slide
    // end together. A limit of 2 gives a throw between 0 and 2 units.
    engine::Tween::Move(&own, own.Position() - own.Forward() * distance, GetAnimatorClipLength("Die"));
}

}  // namespace game
