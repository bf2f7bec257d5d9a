/*
 * Drives the lower half of a two-part vehicle by overriding the troop's hooks for judging,
 * entering and leaving its states. The turret is a troop of its own, with its own state, target
 * and Update, and this class holds a Ref to it, so a change to state or target handling here has
 * to be thought through for both units. Backing up stands apart from normal driving: it has its
 * own start, move and stop animations and a curve component.
 */
#pragma once

#include "battle/reserve/low_health_look.h"
#include "battle/units/ai_character_troop.h"

namespace engine {
class Renderer;
}

namespace game {

class AICharacterTankKanone;
class RTSBackCarCurveComponent;

// The hull of a tank or an armoured vehicle: it drives and chooses the target, its turret fires, also on the
// way.
class AICharacterTank : public AICharacterTroop {
  public:
    void SetAttackSpeedBuff(int buff) override;
    void SetAttackTarget(AICharacterBase* target) override;
    void SetCurState(State state) override;
    void Init() override;
    void InitMoveStartAndStopTime() override;
    void Update() override;
    void OnPaused() override;
    void OnResume() override;
    void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point, Vector3 local_pos,
                    AICharacterBase* attacker) override;

    bool JudgeMoveToIdle() override;
    bool JudgeMoveToAttack() override;
    bool JudgeAttackToIdle() override;
    bool IsEnterAttackLargeInterval() const override;
    void EndAttackLargeInterval() override;
    void PreIdle() override;
    void PreMove() override;
    void PreAttack() override;
    // Winning is treated as a stop, so whatever PreStop does applies to both.
    void PreWin() override { PreStop(); }
    void PreStop() override;
    // Empty because the turret fires from its own AttackTarget; code here would act in addition to
    // those shots.
    void AttackTarget() override {}
    void PostMove() override;
    void PostAttack() override;
    void PreGather() override;
    void PostGather() override;
    void Die() override;
    void DieMove() override;

    void PlayStartAnimation() override;
    void PlayStopAnimation() override;
    void PlayMoveAnimation() override;

  protected:
    void ActInMove() override;  // rather rests than attacks
    // A patrol ends through the same preparation as entering Idle.
    void LeavePatrol() override { PreIdle(); }
    bool TurnsFirst(Vector3 way) override;
    void CancelTurn() override;

  private:
    void AddKanone();
    void RestKanone();
    void SetTrackSpeed(float speed);
    void FinishBackCar();
    void EndBackCar();
    void PlayBackCarStartAnimation();
    void PlayBackCarMoveAnimation();
    void StopBackCarAnimation();
    void PlayBackCarStopAnimation();

    // A separate unit that the hull refers to. The turret refers back to the hull and passes
    // counter damage to it.
    Ref<AICharacterTankKanone> m_kanone;
    Ref<engine::Renderer> m_lvdai;
    Ref<engine::Renderer> m_die_wheel;
    Ref<engine::Renderer> m_die_tou;
    Ref<RTSBackCarCurveComponent> m_backcar_curve_comp;  // while it backs up
    float m_backcar_stop_time = 0;
    LowHealthLook m_low_health;
};

}  // namespace game
