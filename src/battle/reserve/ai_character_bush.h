#pragma once

#include "battle/field/battle_util.h"
#include "battle/units/ai_character_base.h"
#include "platform/engine/curve.h"

namespace engine {
class Animator;
class Renderer;
}  // namespace engine

namespace game {

// A bush or a tree. Bushes bend when a tank drives into them; both sway when something explodes near by.
class AICharacterBush : public AICharacterBase {
  public:
    void SetType(EnumAIBuildingType type) { m_type = type; }
    // How far it sways and how fast, over the time of the sway.
    void SetCurve(engine::AnimationCurve shake_vector, engine::AnimationCurve shake_uspeed);

    void Init() override;
    void Update() override;

    bool JudgeIdleToAttack() override;
    bool JudgeAttackToIdle() override;
    void PreAttack();
    void SearchTarget() override;
    void PostIdle() { m_attack_target = nullptr; }

    // Ignored while it sways already, and when the explosion is too far away.
    void ExplodeShake(Vector3 location, float duration);

    // After so many seconds of the sway.
    float GetCurveValue(float elapsed, const engine::AnimationCurve& curve) const {
        return curve.Evaluate(m_shake_time > 0 ? elapsed / m_shake_time : 1);
    }

  private:
    void ShakeUpdate();
    void ShowSway(float time, float opposite);

    EnumAIBuildingType m_type{};
    Ref<engine::Animator> m_animator_ctl;
    double m_attack_begin_time = 0;
    Ref<engine::Renderer> m_tree_renderer;
    bool m_in_shake = false;
    EnumTreeExplodeShakeDirection m_dir{};
    float m_shake_time = 0;
    double m_shake_start_time = 0;
    engine::AnimationCurve m_shake_vector;
    engine::AnimationCurve m_shake_uspeed;
};

}  // namespace game
