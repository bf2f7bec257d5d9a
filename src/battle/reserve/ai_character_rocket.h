/*
 * Declares the troop overrides of the rocket soldier. PreAttack picks a pose, and the attack
 * methods build their state names from it, so it has to run before they do.
 */
#pragma once

#include "battle/units/ai_character_troop.h"

namespace game {

// Infantry with rockets. Against towers it squats or lies down.
class AICharacterRocket : public AICharacterTroop {
  public:
    void Init() override;
    void Update() override;

    void PreAttack() override;
    void PreDie(AICharacterBase* attacker) override;
    // Starts at a random share of the clip, so that a group doesn't cheer in step.
    void PreWin() override { SetAnimationState("Win", RandomShare()); }
    void PreStop() override { SetAnimationState("Idle", 0); }
    void PostMove() override;
    void PreGather() override;

    void PlayAttackAnimation() override { SetAnimationState("Attack_" + m_attack_state, 0); }
    void PlayAttackIdleAnimation() override { SetAnimationState("Attack_" + m_attack_state + "_idle", 0); }
    void PlayMoveAnimation() override;
    // Follows the chosen pose, as the clips of the poses may differ in length.
    float GetAttackClipLength() const override { return GetAnimatorClipLength("Attack_" + m_attack_state); }

  private:
    // Last part of the state name: a pose "x" plays "Attack_x" and then "Attack_x_idle". Empty
    // before the first PreAttack.
    std::string m_attack_state;
};

}  // namespace game
