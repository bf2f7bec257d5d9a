/*
 * Runs two independent things on one plant. Bushes go from Idle to Attack when a target is found
 * and back after a fixed time, while the shake from an explosion works for trees as well and in
 * either state. ExplodeShake starts the shake by storing its direction, length and start time;
 * Update then plays it frame by frame through ShowSway, which writes the curve values into the
 * tree's material.
 */
#include "battle/reserve/ai_character_bush.h"

#include "battle/control/battle.h"
#include "battle/data/rts_battle_config.h"
#include "core/logs/debuger.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

using engine::Time;

void AICharacterBush::SetCurve(engine::AnimationCurve shake_vector, engine::AnimationCurve shake_uspeed) {
    m_shake_vector = std::move(shake_vector);
    m_shake_uspeed = std::move(shake_uspeed);
}

void AICharacterBush::Init() {
    AICharacterBase::Init();
    m_animator_ctl = Owner().Get<engine::Animator>();
    m_tree_renderer = Owner().GetBelow<engine::Renderer>();
}

void AICharacterBush::Update() {
    constexpr int kSearchInterval = 5;  // frames
    if (m_paused) return;
    // Trees skip the states and so never look for a target; they can still shake below.
    if (BattleUtil::IsBush(m_type)) {
        if (m_cur_state == State::Attack) {
            JudgeAttackToIdle();
        } else if (m_cur_state == State::Idle) {
            if (JudgeIdleToAttack()) {
                PreAttack();
                // Drops the target once the bump has begun, so that a later bump needs a new
                // search to find one.
                PostIdle();
            } else if (IsNthFrame(kSearchInterval)) {
                // The search runs on one frame in five to save time, so a bush may react a few
                // frames late.
                SearchTarget();
            }
        }
    }
    if (m_in_shake) ShakeUpdate();
}

void AICharacterBush::SearchTarget() {
    Battle* battle = GetBattle();
    // Overwrites the old target even when nothing is found, so a target that has left is
    // forgotten.
    m_attack_target = battle ? battle->targets.FindBushTarget(*this) : nullptr;
}

bool AICharacterBush::JudgeIdleToAttack() {
    return Change(HasAttackTarget(), State::Attack);
}

void AICharacterBush::PreAttack() {
    Debuger::LogError("Bush Bump");
    if (m_animator_ctl) m_animator_ctl->Play("xxx");
    m_attack_begin_time = Time::Now();
}

bool AICharacterBush::JudgeAttackToIdle() {
    constexpr double kBumpTime = 1;
    return Change(Time::Now() - m_attack_begin_time > kBumpTime, State::Idle);
}

void AICharacterBush::ExplodeShake(Vector3 location, float duration) {
    // A second explosion during a shake neither restarts nor lengthens it.
    if (m_in_shake || !BattleUtil::IsCircleIntersectRect(location, Config().tree_shake_range, *this)) return;
    m_dir = BattleUtil::GetDiretion(location, GetTransform().Position());
    m_shake_time = duration;
    m_in_shake = true;
    m_shake_start_time = Time::Now();
    // Stops the material's own motion for the length of the shake; ShakeUpdate sets it going again
    // at the end.
    if (engine::Material* tree = m_tree_renderer ? m_tree_renderer->GetMaterial() : nullptr)
        tree->Set("_V_speed", 0.0f);
}

void AICharacterBush::ShakeUpdate() {
    const auto elapsed = static_cast<float>(Time::Now() - m_shake_start_time);
    // The curves run over a share of the time: 0.5 s into a shake of 2 s reads them at 0.25. A
    // duration of 0 fails this test, so nothing is divided by it.
    if (elapsed < m_shake_time) return ShowSway(elapsed / m_shake_time, -1);
    // Frames seldom fall exactly on the end, so the last step shows the curves at 1 before the
    // shake is closed.
    ShowSway(1, 1);
    m_in_shake = false;
    if (engine::Material* tree = m_tree_renderer ? m_tree_renderer->GetMaterial() : nullptr)
        tree->Set("_V_speed", 0.5f);
}

// A lean down or right is that factor times the one up or left.
void AICharacterBush::ShowSway(float time, float opposite) {
    using enum EnumTreeExplodeShakeDirection;
    engine::Material* tree = m_tree_renderer ? m_tree_renderer->GetMaterial() : nullptr;
    if (!tree) return;
    // With a curve value of 0.4 and an opposite of -1, Up or Left gives 0.4 and Down or Right
    // gives -0.4.
    const float lean = m_shake_vector.Evaluate(time) * (m_dir == Down || m_dir == Right ? opposite : 1);
    const bool upright = m_dir == Up || m_dir == Down;
    // Up and down go into y with their own ratio, left and right go into x at full size.
    tree->Set("_vector", upright ? engine::Vector4{0, lean * Config().tree_shake_curve_y_ratio, 0, 0}
                                 : engine::Vector4{lean, 0, 0, 0});
    tree->Set("_u_speed", m_shake_uspeed.Evaluate(time));
}

}  // namespace game
