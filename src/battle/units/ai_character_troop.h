#pragma once

#include <string_view>

#include "battle/units/ai_character_base.h"

namespace engine {
class Animator;
class Collider;
class RigidBody;
}  // namespace engine

namespace game {

class RTSBackCarCurveComponent;
class RTSTroopShiled;

// A unit that moves: along paths on the battle's grid, or straight to where its group gathers. It fights at
// close range or with a projectile, is struck back by whom it strikes, and falls where it dies.
class AICharacterTroop : public AICharacterBase {
  public:
    Vector3 MeetingPoint;
    bool AttackIgnoreWall = false;
    bool BulletNeedCurve = false;

    int GetTroopId() const { return m_troop_id; }
    void SetTroopId(int id) { m_troop_id = id; }

    void Init() override;
    // The unit begins to act, after a short time of its own.
    void StartUpdate();
    void ResetClickColliderScale();

    void SetAttackTarget(AICharacterBase* target) override;
    void Rotate(Vector3 target) override;
    void Move(Action end_callback) override;
    void StopMove() override;
    void PathCompleteCallback(const std::vector<Vector3>& path) override;
    void OnAccelerateStart() override;

    void PreIdle() override;
    void PreMove() override;
    void PreAttack() override;
    void PreDie(AICharacterBase* attacker) override;
    void PreForceChangeState() override;
    void AttackTarget() override;
    void Die() override;
    void PostMove() override;
    void PostAttack() override;
    void PostPatrol() override { StopMove(); }
    void PostAttackerStop() override;

    // Pauses between two states, spent in Stop.
    virtual void AfterAttackDelay();
    virtual void BeforePatrolDelay();

    virtual bool JudgeGatherToIdle();
    virtual void PreGather() {}
    virtual void PostGather() {}
    virtual void Gather() {}

    void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point, Vector3 local_pos,
                    AICharacterBase* attacker) override;
    void ShowBloodBar() override;
    virtual void BeCounterAttack(AICharacterBase* counter_attacker);
    virtual void OnCounterAttack(int damage, EnumAttackType attack_type);
    static EnumAttackType GetTroopAttackType(EnumAICharacterType type);

    void AddShield(std::shared_ptr<RTSTroopShiled> shield);
    // Nothing when another shield has taken its place.
    void RemoveShield(const std::shared_ptr<RTSTroopShiled>& shield);
    const std::shared_ptr<RTSTroopShiled>& GetShield() const { return m_cur_shield; }

    virtual void PlayStartAnimation() {}
    virtual void PlayStopAnimation() {}
    virtual void PlayBackCarStartAnimation() {}
    virtual void PlayBackCarMoveAnimation() {}
    virtual void StopBackCarAnimation() {}
    virtual void PlayBackCarStopAnimation() {}
    virtual void PlayAttackIdleAnimation();
    virtual void PlayMoveAnimation();
    virtual void SetAnimationState(std::string_view state, float normalized_time);

  protected:
    int m_troop_id = 0;
    std::shared_ptr<RTSTroopShiled> m_cur_shield;
};

}  // namespace game
