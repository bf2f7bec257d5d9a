#pragma once

#include "battle/units/ai_character_base.h"
#include "platform/engine/step.h"

namespace engine {
class Collider;
class RigidBody;
}  // namespace engine

namespace game {

class RTSBackCarCurveComponent;
class RTSTroopShiled;

// A unit that moves: along paths on the battle's grid, or straight to where its group gathers. It fights at
// close range or with a projectile, its targets strike back, and it falls where it dies.
class AICharacterTroop : public AICharacterBase {
  public:
    Vector3 MeetingPoint;
    bool AttackIgnoreWall = false;
    bool BulletNeedCurve = false;

    AICharacterTroop();
    ~AICharacterTroop() override;

    int GetTroopId() const { return m_troop_id; }
    void SetTroopId(int id) { m_troop_id = id; }

    void Init() override;
    virtual void InitMoveStartAndStopTime();
    // The unit begins to act, after a short time of its own.
    void StartUpdate();

    void SetAttackTarget(AICharacterBase* target) override;
    void Rotate(Vector3 target) override;

    // Ways.
    void Move(Action end_callback) override;
    void StopMove() override;
    void PathCompleteCallback(const std::vector<Vector3>& path) override;
    void OnAccelerateStart() override;
    bool CanMoveStraight(Vector3 start, Vector3 dest) const;
    EnumMoveMode CalculateMoveMode(Vector3 start, Vector3 dest) const;

    // States.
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
    virtual void PostGather();
    virtual void Gather() {}

    // Fighting.
    static EnumAttackType GetTroopAttackType(EnumAICharacterType type);
    void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point, Vector3 local_pos,
                    AICharacterBase* attacker) override;
    // A projectile of a volley has come down. Only the first one sounds.
    void BulletFlyFinish(Transform* hitted_point, AICharacterBase* target, int order, SceneObject* bullet,
                         Vector3 local_pos, Vector3 to_position);
    // Its target strikes back. That may take its strength, never its life.
    virtual void BeCounterAttack(AICharacterBase* counter_attacker);
    virtual void OnCounterAttack(int damage, EnumAttackType attack_type);

    using Shield = std::shared_ptr<RTSTroopShiled>;
    const Shield& GetShield() const { return m_cur_shield; }
    void AddShield(Shield shield);
    void RemoveShield(const Shield& shield);  // nothing when another has taken its place
    void ShowBloodBar() override;

    // While the battle is being set up the units of the player can be tapped from farther away.
    void ResetClickColliderScale();
    void SetPhysicsEnable(bool enable);  // a body that falls, in place of an animated figure
    virtual void DieMove();

    virtual void PlayStartAnimation() {}
    virtual void PlayStopAnimation() {}
    virtual void PlayBackCarStartAnimation() {}
    virtual void PlayBackCarMoveAnimation() {}
    virtual void PlayBackCarContinuedAccelerationAnimation() {}
    virtual void StopBackCarAnimation() {}
    virtual void PlayBackCarStopAnimation() {}
    virtual void PlayAttackIdleAnimation() { SetAnimationState("idle", 0); }
    virtual void PlayMoveAnimation();
    virtual float GetAttackClipLength() const { return GetAnimatorClipLength("Attack"); }
    virtual void SetAnimationState(std::string_view state, float normalized_time);

  protected:
    // An attack that has been fired and not yet landed. It lands whatever its owner does meanwhile.
    struct Strike {
        Ref<Transform> hit_point;
        Ref<AICharacterBase> target;
        Vector3 offset;
    };
    // An effect of the troop's own that is shown for a while, again and again.
    struct ShownEffect {
        Ref<Transform> effect;
        int hide_ticket = -1;
    };

    // One frame of the states that all kinds but the rider share.
    void ActByState();
    virtual void ActInMove();
    virtual void LeavePatrol();
    void LeaveMove(bool to_attack);
    void GoToMeetingPoint(float near_enough);
    std::string ChooseAttackState(float squat_share) const;  // "stand", or lower against a tower

    static float RandomShare();
    float RandomTime() const;

    virtual engine::Step DelayCallFunc(float delay_time, Action call_back);
    virtual engine::Step AttackEffectFly(Ref<AICharacterBase> target, float fly_speed, Action call_back);
    // Runs the callback when it stands where it wants to stand.
    virtual void TinyAdjustPosition(Action callback) { callback(); }

    Strike NewStrike(Transform* hit_point) const;  // at the present target
    void ShowEffect(ShownEffect& shown, Transform* parent);
    void Land(const Strike& strike, EnumAttackType attack_type);
    void SetWholeBodyKinematic(bool kinematic);
    void PlayMoveAnimationLater(float delay);

    int m_troop_id = 0;
    float m_start_time = 0;
    float m_stop_time = 0;
    float m_backcar_stop_time = 0;
    bool m_need_back_car = false;
    Ref<SceneObject> m_die_model;
    Ref<SceneObject> m_normal_model;
    float m_attack_clip_length = 0;
    ShownEffect m_attack_effect;
    ShownEffect m_attack_hit_effect;
    bool m_can_attack = false;

  private:
    void LoadEffect(std::string_view kind, ShownEffect AICharacterTroop::*effect);
    void MoveStraight();
    void MoveStraightOn(float length);
    void CheckStraightArrival();
    void RemoveBackCar();
    bool TryBackCar(Vector3 way);
    void FinishBackCar();
    void EndBackCar();
    bool MayStandOn(Vector3 place) const;
    bool IsPathValid(const std::vector<Vector3>& points) const;
    void TurnToTarget();
    void AfterTurn();
    void CheckAttackRotate();
    void Shoot(const Strike& strike);
    void UpdateShieldBar();
    void PlayTombAnimation(Vector3 position);
    void InitPhysics();

    EnumMoveMode m_cur_move_mode = EnumMoveMode::Straight;
    Ref<RTSBackCarCurveComponent> m_backcar_curve_comp;
    Shield m_cur_shield;
    LastingEffect m_shield_effect;
    std::vector<Ref<engine::RigidBody>> m_physical_rigs;
    std::vector<Ref<engine::Collider>> m_physical_colliders;
    Ref<engine::RigidBody> m_pelvis_rig;
    Ref<engine::RigidBody> m_whole_rig;
    Ref<engine::Collider> m_click_collider;
    Vector3 m_click_collider_init_scale;
    Ref<AICharacterBase> m_killed_by_ai;
};

}  // namespace game
