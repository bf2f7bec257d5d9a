#pragma once

#include <queue>

#include "battle/units/ai_character_base.h"

namespace engine {
class Collider;
class RigidBody;
class Seeker;
}  // namespace engine

namespace game {

class AILerpCustom;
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
    EnumCommanderType GetCommanderType() const { return m_commander_type; }
    void SetCommanderType(EnumCommanderType type) { m_commander_type = type; }
    Vector3 GetRetreatLocation() const { return m_retreat_location; }
    void SetRetreatLocation(Vector3 place) { m_retreat_location = place; }
    void SetPartolList(std::vector<Grid*> cells) { m_partol_points = std::move(cells); }

    void Init() override;
    void SwitchedOn() override;
    void LateUpdate() override;
    // The unit begins to act, after a short time of its own.
    void StartUpdate();

    void SetAttackTarget(AICharacterBase* target) override;
    void Rotate(Vector3 target) override;

    // Ways.
    void SetMoveToPos(Vector3 place) override;
    void SetMoveDistance(float distance) override;
    Vector3 GetMoveToPos() const { return m_move_to_pos; }
    bool HasForceMoveTarget() const { return !(m_move_to_pos == InvalidPos); }
    bool IsWalkable(const Grid* cell) const override;
    int32_t GetTagMask() const override;
    Grid* GetNextPartolGrid();
    Grid* GetNextMoveGrid();
    void Move(Action end_callback);
    void StopMove();
    bool CanMoveStraight(Vector3 start, Vector3 dest) const;
    EnumMoveMode CalculateMoveMode(Vector3 start, Vector3 dest) const;

    // States.
    bool JudgeIdleToMove();
    bool JudgeIdleToPatrol();
    bool JudgePartolToIdle();
    bool JudgeGatherToIdle();
    virtual bool JudgeMoveToIdle();
    virtual bool JudgeMoveToAttack();

    void PreIdle() override;
    void PreMove() override;
    virtual void PreAttack();
    void PrePatrol();
    void PreRetreat();
    virtual void PreWin() {}
    virtual void PreGather() {}
    void PreDie(AICharacterBase* attacker) override;
    void PreForceChangeState() override;

    virtual void AttackTarget();
    void Retreat();
    void Die() override;

    virtual void PostMove();
    virtual void PostAttack();
    virtual void PostGather();

    // Fighting.
    static EnumAttackType GetTroopAttackType(EnumAICharacterType type);
    void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point, Vector3 local_pos,
                    AICharacterBase* attacker) override;
    // A projectile of a volley has come down. Only the first one sounds.
    void BulletFlyFinish(Transform* hitted_point, AICharacterBase* target, int order, SceneObject* bullet,
                         Vector3 local_pos, Vector3 to_position);
    // Its target strikes back. That may take its strength, never its life.
    void BeCounterAttack(AICharacterBase* counter_attacker);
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
    virtual void PlayAttackAnimation() {}
    virtual void PlayAttackIdleAnimation() { SetAnimationState("idle", 0); }
    virtual void PlayMoveAnimation();
    virtual float GetAttackClipLength() const { return GetAnimatorClipLength("Attack"); }
    void SetAnimationState(std::string_view state, float normalized_time);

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

    virtual void InitMoveStartAndStopTime() {}

    // One frame of the states that all kinds but the rider share.
    void ActByState();
    virtual void ActInMove();
    virtual void LeavePatrol();
    void LeaveMove(bool to_attack);
    void HeadFor(Vector3 place);  // without setting off
    void GoToMeetingPoint(float near_enough);
    // The end of a retreat: the unit leaves the field. False when it isn't on one.
    bool FinishRetreat();
    std::string ChooseAttackState(float squat_share) const;  // "stand", or lower against a tower

    static float RandomShare();
    // Turns on the spot, before it sets out that way, and then looks for the path again. False when it can go
    // at once.
    virtual bool TurnsFirst(Vector3 way) { return false; }
    virtual void CancelTurn() {}
    bool IsPathValid(const std::vector<Vector3>& points) const;
    // Runs the callback when it stands where it wants to stand.
    virtual void TinyAdjustPosition(Action callback) { callback(); }

    Strike NewStrike(Transform* hit_point) const;  // at the present target
    void ShowEffect(ShownEffect& shown, Transform* parent);
    void Land(const Strike& strike, EnumAttackType attack_type);
    void SetWholeBodyKinematic(bool kinematic);
    void PlayMoveAnimationLater(float delay);

    int m_troop_id = 0;
    EnumCommanderType m_commander_type = EnumCommanderType::Fighter;
    Ref<AILerpCustom> m_ai_path_custom;  // without speed there is none
    Vector3 m_move_to_pos = InvalidPos;
    bool m_can_update = false;
    bool m_can_attack = false;
    bool m_not_play_idle_action_trigger = false;

    float m_start_time = 0;
    float m_stop_time = 0;
    Ref<SceneObject> m_die_model;
    Ref<SceneObject> m_normal_model;
    float m_attack_clip_length = 0;
    ShownEffect m_attack_effect;
    ShownEffect m_attack_hit_effect;

  private:
    void InitPathFollower();
    void LoadEffect(std::string_view kind, ShownEffect AICharacterTroop::*effect);
    float RandomTime() const;
    bool IsHaveMoreNearTargetInMoveState();

    void DefaultMoveEndCallback() { SetMoveToPos(InvalidPos); }
    void TargetReachedCallback();
    void PathCompleteCallback(const std::vector<Vector3>& path);
    void OnAccelerateStart();
    void MoveStraight();
    void MoveStraightOn(float length);
    void CheckStraightArrival();
    bool MayStandOn(Vector3 place) const;

    // Pauses between two states, spent in Stop.
    void AfterAttackDelay();
    void BeforePatrolDelay();
    void PostAttackerStop();

    void TurnToTarget();
    void AfterTurn();
    void AfterAttackRotate() { SetAnimationState("Attack", 0); }
    void CheckAttackRotate();
    void Shoot(const Strike& strike);
    bool HasArrived(const Strike& strike) const;
    void UpdateShieldBar();
    void PlayTombAnimation(Vector3 position);
    void InitPhysics();

    Ref<engine::Seeker> m_seeker;
    float m_move_to_dis = 0;
    Action mMoveEndCallback;
    EnumMoveMode m_cur_move_mode = EnumMoveMode::Straight;
    bool m_reached_gather_point = false;
    Vector3 m_retreat_location;
    std::vector<Grid*> m_partol_points;
    int m_cur_partol_point = 0;
    std::queue<Grid*> m_move_path;

    std::string m_animation;       // the animator state that was played last
    std::vector<Strike> m_flying;  // strikes in flight; they share one projectile object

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
