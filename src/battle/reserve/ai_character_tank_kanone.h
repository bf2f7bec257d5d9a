#pragma once

#include "battle/units/ai_character_troop.h"

namespace game {

class AICharacterTank;

// The turret of a tank. Its hull tells it when to fire and at whom.
class AICharacterTankKanone : public AICharacterTroop {
  public:
    void Init() override;
    void SetTankBody(AICharacterTank* tank) { m_tank = tank; }
    void SetGunMuzzle(std::vector<Ref<Transform>> muzzles) { m_gun_muzzle = std::move(muzzles); }

    void SetAttackTarget(AICharacterBase* target) override { m_attack_target = target; }
    void SetCurState(State state) override;
    void Update() override;
    void LateUpdate() override {}  // attackers stand around the hull
    void PreIdle() override { m_wait_attack_target_hitted_point = nullptr; }
    void AttackTarget() override;
    void Rotate(Vector3 target) override;
    // The hull takes what comes back; the turret has no hit points of its own.
    void OnCounterAttack(int damage, EnumAttackType attack_type) override;

    // Keeps looking where it looks, while the hull turns below it.
    void StayRotation();
    void CancelStayRotation() { m_is_stay_rotation = false; }

    // Animations of the way, which an attack goes before.
    void PlayUnlessAttacking(std::string_view state);
    void PlayStartAnimation() override { PlayUnlessAttacking("Start_head"); }
    void PlayStopAnimation() override { PlayUnlessAttacking("Stop_head"); }
    void PlayMoveAnimation() override;
    void PlayBackCarStartAnimation() { PlayUnlessAttacking("Backcar_start_head"); }
    void PlayBackCarMoveAnimation();
    void PlayBackCarStopAnimation() { PlayUnlessAttacking("Backcar_stop_head"); }
    void PlayAttackAnimation() override { SetAnimationState("Attack_head", 0); }
    void PlayAttackIdleAnimation() override { SetAnimationState("Idle_head", 0); }
    float GetAttackClipLength() const override { return m_attack_clip_length; }

  private:
    void KanoneIdle();
    void Rotate(engine::Quaternion goal, float angle);
    void UpdateWaitAttackingTargetHittedPoint();
    float AngleTo(Vector3 place) const;

    Ref<AICharacterTank> m_tank;
    bool m_is_stay_rotation = false;
    engine::Quaternion m_stay_rotation;
};

}  // namespace game
