#pragma once

#include "battle/units/ai_character_troop.h"

namespace game {

// Cavalry: charges its target, strikes once in passing, rides on and turns for the next charge.
class AICharacterRider : public AICharacterTroop {
  public:
    void Init() override;
    void Update() override;
    void LateUpdate() override;

    bool JudgeMoveToIdle() override;
    bool JudgeMoveToAttack() override;
    void PreMove() override;
    void PreAttack() override { m_strike_is_due = true; }
    void PreWin() override { m_is_last_ride = true; }
    void PreStop() override { m_is_last_ride = true; }
    void PreDie(AICharacterBase* attacker) override;
    void AttackTarget() override;
    void PostMove() override { SetWholeBodyKinematic(false); }
    void PostAttack() override;

    void PlayAttackAnimation() override { SetAnimationState("attack1", 0); }
    bool CheckIsMoveToAttackTarget() const;

  private:
    bool IsOnItsWay() const;
    void EndLastRide();
    bool IsTimeToSwing() const;
    void SwingOnTheWay();
    void RiderTargetReachedCallback();
    void ForgetDestination();

    float m_post_attack_move_speed = 0;
    bool m_strike_is_due = false;
    bool m_is_last_ride = false;  // the battle is over
    bool m_is_go_attack = true;   // free to raise its weapon
};

}  // namespace game
