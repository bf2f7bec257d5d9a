#pragma once

#include <string>

#include "battle/units/ai_character_troop.h"

namespace game {

// Infantry: walks up to its target, turns to it and strikes from where it stands, again and again.
class AICharacterSolider : public AICharacterTroop {
  public:
    void Init() override;
    void Update() override;
    void LateUpdate() override;

    void PreAttack() override;
    void PreWin() override;
    void PreStop() override { SetAnimationState("idle", 0); }
    void PostMove() override;
    void PreGather() override;

    void PlayAttackAnimation() override;
    void PlayMoveAnimation() override;
    float GetAttackClipLength() const override { return GetAnimatorClipLength("Attack_" + m_attack_state); }

  protected:
    void TinyAdjustPosition(Action callback) override;

  private:
    bool CanPlayRunAnim() const;

    std::string m_attack_state;
    bool m_is_run_anim = true;
};

}  // namespace game
