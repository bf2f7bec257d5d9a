#pragma once

#include <functional>
#include <memory>
#include <queue>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "battle/field/field_unit.h"
#include "battle/show/lasting_effect.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {
class Animator;
class Seeker;
}  // namespace engine

namespace game {

class AILerpCustom;
class AttackPoint;
class AttackPointMgr;
class BattleSceneMgr;
class BloodBar;
struct RTSBattleConfig;

// Whatever takes part in a battle: troops and structures. It holds what the battle controller gives a unit,
// its state, its target and where it goes.
//
// Each kind walks its own states in Update. The tests named Judge... set the new state when they answer true;
// the hooks of leaving (Post...) and entering (Pre...) a state are run by the caller. Others force a change
// by PreForceChangeState, SetCurState and the new state's entry hook, in this order, and never on the dead.
class AICharacterBase : public FieldUnit {
  public:
    using Transform = engine::Transform;
    using SceneObject = engine::SceneObject;
    using Vector3 = engine::Vector3;
    using Action = engine::Function<void()>;
    using State = EnumAICharacterState;
    template <class T>
    using Ref = engine::Ref<T>;
    using UnitList = std::vector<Ref<AICharacterBase>>;

    static constexpr float DelayLoadRuin = 1.0f / 30;
    static constexpr float DelayLoadExplode = 1.0f / 15;
    static constexpr float DelayUpdateAStarMap = 0.1f;
    static constexpr float AttackRangeOffset = 1.7f;  // cells by which every attack reaches farther

    AICharacterBase();
    ~AICharacterBase() override;

    // What the creator sets before Init.
    int GetID() const { return m_id; }
    void SetID(int id) { m_id = id; }
    EnumAICharacterType GetCharacterType() const override { return m_character_type; }
    void SetCharacterType(EnumAICharacterType type) { m_character_type = type; }
    EnumCommanderType GetCommanderType() const { return m_commander_type; }
    void SetCommanderType(EnumCommanderType type) { m_commander_type = type; }
    bool IsAttacker() const { return m_is_attacker; }
    void SetIsAttacker(bool attacker) { m_is_attacker = attacker; }
    int GetLevel() const { return m_level; }
    void SetLevel(int level) { m_level = level; }
    bool CanBeAttackedTarget() const { return m_can_be_attacked_target; }
    void SetCanBeAttackedTarget(bool can) { m_can_be_attacked_target = can; }
    BattleSceneMgr* GetBattleSceneMgr() const;
    void SetBattleSceneMgr(BattleSceneMgr* mgr);
    AStarMap* GetAStarMap() const override { return m_astar_map.get(); }
    void SetAStarMap(std::shared_ptr<AStarMap> map) { m_astar_map = std::move(map); }

    int GetMaxHP() const { return m_max_hp; }
    void SetMaxHP(int hp) { m_max_hp = hp; }
    int GetCurrentHP() const { return m_current_hp; }
    void TestSetCurHP(int hp) { m_current_hp = hp; }
    int GetAtk() const { return m_atk; }
    void SetAtk(int atk) { m_atk = atk; }
    int GetDef() const { return m_def; }
    void SetDef(int def) { m_def = def; }
    int GetBonus() const { return m_bonus; }
    void SetBonus(int bonus) { m_bonus = bonus; }
    float GetAttackInterval() const { return m_attack_interval; }
    void SetAttackInterval(float seconds) { m_attack_interval = seconds; }
    void SetAttackContinueInterval(float seconds) { m_attack_continue_interval = seconds; }
    void SetAttackContinueTimes(int times) { m_attack_continue_times = times; }
    void SetAttackDelayTime(float seconds) { m_attack_delay_time = seconds; }
    float GetAttackFlyTime() const { return m_attack_fly_time; }
    void SetAttackFlyTime(float seconds) { m_attack_fly_time = seconds; }
    float GetMoveSpeed() const { return m_move_speed; }
    void SetMoveSpeed(float cells_per_second) { m_move_speed = cells_per_second; }
    void SetWalkSpeed(float speed) { m_walk_speed = speed; }
    int GetAttackRange() const override { return m_attack_range; }
    void SetAttackRange(int cells) { m_attack_range = cells; }
    int GetSearchRange() const { return m_search_range; }
    void SetSearchRange(int cells) { m_search_range = cells; }
    EnumDamageType GetDamageType() const { return m_damage_type; }
    void SetDamageType(EnumDamageType type) { m_damage_type = type; }
    void SetScopeDamageRange(int cells) { m_scope_damage_range = cells; }
    void SetOnattackedType(EnumOnattackType type) { m_onattack_type = type; }
    int GetExplodeType() const { return m_explode_type; }
    void SetExplodeType(int type) { m_explode_type = type; }
    int GetHittedPointRange() const { return m_hitted_point_range; }
    void SetHittedPointRange(int entry) { m_hitted_point_range = entry; }
    int GetWidth() const override { return m_width; }
    void SetWidth(int cells);
    int GetHeight() const override { return m_height; }
    void SetHeight(int cells);
    // Attack points always lie one cell apart.
    float GetAttackPointSparse() const override { return 1; }
    void SetAttackPointSparse(float) {}
    void SetTroopCounter(std::vector<int> counter) { m_troop_counter = std::move(counter); }
    void SetBuildingCounter(std::vector<int> counter) { m_building_counter = std::move(counter); }
    Vector3 GetRetreatLocation() const { return m_retreat_location; }
    void SetRetreatLocation(Vector3 place) { m_retreat_location = place; }
    void SetPartolList(std::vector<Grid*> cells) { m_partol_points = std::move(cells); }

    int GameBuildingId = 0;
    bool IsInSignal = false;      // follows the signal flare: keeps its target
    bool IsInvincible = false;    // takes no damage
    bool RetreatSuccess = false;  // is back where it came from
    float SkillDamageReduction = 0;
    EnumSoliderTinyAdjustPos m_solider_tiny_adjust_pos = EnumSoliderTinyAdjustPos::NonAdjust;

    virtual int GetAttackSpeedBuff() const { return m_attack_speed_buff; }
    virtual void SetAttackSpeedBuff(int buff) { m_attack_speed_buff = buff; }
    float TotalAttackInterval() const { return Hastened(m_attack_interval); }
    float TotalAttackContinueInterval() const { return Hastened(m_attack_continue_interval); }

    // Once, when everything is set.
    virtual void Init();
    virtual void InitGunMuzzle();
    virtual void InitHittedPoint();
    virtual void InitSignalPoint();
    virtual void UnInit();
    void LateUpdate() override;
    void Destroyed() override;
    virtual void OnPaused() { m_paused = true; }
    virtual void OnResume() { m_paused = false; }

    // States.
    State GetCurState() const { return m_cur_state; }
    virtual void SetCurState(State state);
    bool IsDead() const { return m_cur_state == State::Die; }
    bool PriorityHigherThanCur(State state) const;
    // Whether skills may still change what it does: not when it is dead or on its way home, nor when the
    // battle is decided. Whatever ends a skill's influence must ask too.
    bool TakesOrders() const;

    virtual bool JudgeIdleToMove();
    virtual bool JudgeIdleToAttack();
    virtual bool JudgeIdleToPatrol();
    virtual bool JudgeMoveToIdle();
    virtual bool JudgeMoveToAttack();
    virtual bool JudgeAttackToIdle();
    virtual bool JudgePartolToIdle();
    virtual bool IsHaveMoreNearTargetInMoveState();
    virtual bool IsHaveMoreNearTargetInAttackState();
    virtual bool IsEnterAttackLargeInterval() const;
    virtual void EndAttackLargeInterval() { m_enter_attack_big_interval = false; }

    virtual void PreIdle() {}
    virtual void PreMove() {}
    virtual void PreAttack() {}
    virtual void PrePatrol();
    virtual void PreRetreat();
    virtual void PreDie(AICharacterBase* attacker);
    virtual void PreWin() {}
    virtual void PreStop() {}
    virtual void PreForceChangeState() {}

    virtual void MoveToPos() {}
    virtual void Patrol() {}
    virtual void AttackTarget() {}
    virtual void Rotate(Vector3 target);
    virtual void Die();
    virtual void Retreat();
    virtual void Win() {}

    virtual void PostIdle() {}
    virtual void PostMove() {}
    virtual void PostAttack() {}
    virtual void PostPatrol() {}
    virtual void PostRetreat() { StopMove(); }
    virtual void PostAttackerStop() {}

    // Targets.
    AICharacterBase* GetAttackTarget() const { return m_attack_target.Get(); }
    virtual void SetAttackTarget(AICharacterBase* target);
    bool HasAttackTarget();  // forgets a dead one first
    virtual AICharacterBase* FindTarget();
    virtual void SearchTarget();
    bool TargetInRange() const;
    void Taunted(AICharacterBase* taunter);
    void CancelTaunted(AICharacterBase* taunter);

    // Ways.
    // How near is near enough belongs to a destination. For a new one it is next to nothing, until said
    // otherwise.
    void SetMoveToPos(Vector3 place);
    void SetMoveDistance(float distance);
    Vector3 GetMoveToPos() const { return m_move_to_pos; }
    bool HasForceMoveTarget() const { return !(m_move_to_pos == InvalidPos); }
    bool IsWalkable(const Grid* cell) const override;
    int32_t GetTagMask() const override;
    Grid* GetNextPartolGrid();
    Grid* GetNextMoveGrid();
    // The wall that stands between two places, or none.
    static Transform* IsWallBlockedInMiddle(const Transform& attack_point, const Transform& defence_point);
    virtual void Move(Action) {}
    virtual void StopMove() {}
    virtual void PathCompleteCallback(const std::vector<Vector3>&) {}
    virtual void OnAccelerateStart() {}

    // The cells it covers. Top is the side of smaller z, right the side of smaller x; cells off the field are
    // none.
    Grid* GetCenterGrid() const;
    Grid* GetTopRightGrid() const { return GetFootprint().TopRightGrid(GetAStarMap()); }
    Grid* GetBottomRightGrid() const { return GetFootprint().BottomRightGrid(GetAStarMap()); }
    Grid* GetTopLeftGrid() const { return GetFootprint().TopLeftGrid(GetAStarMap()); }
    Grid* GetBottomLeftGrid() const { return GetFootprint().BottomLeftGrid(GetAStarMap()); }
    Vector3 GetTopRightPosition() const { return GetFootprint().TopRightPosition(); }
    Vector3 GetBottomRightPosition() const { return GetFootprint().BottomRightPosition(); }
    Vector3 GetTopLeftPosition() const { return GetFootprint().TopLeftPosition(); }
    Vector3 GetBottomLeftPosition() const { return GetFootprint().BottomLeftPosition(); }
    std::vector<Grid*> GetOccupiedGridList() const;
    std::vector<Grid*> GetOuterGridList() const { return GetFootprint().OuterGridList(GetAStarMap()); }
    std::vector<Grid*> GetRightGridList() const;
    std::vector<Grid*> GetTopGridList() const;
    std::vector<Grid*> GetBottomGridList() const;
    std::vector<Grid*> GetLeftGridList() const;

    // Attack points: as a target.
    void AddWillAttackMeAI(AICharacterBase* attacker);
    void RemoveWillAttackMeAI(AICharacterBase* attacker);
    bool HasAttackPoint(AICharacterBase* attacker);
    bool IsNeedReGenerateAttackPoint(int attack_range) const override;
    // As an attacker.
    AttackPoint* GetOccupiedAttackPoint() const { return m_occupied_attack_point; }
    void SetOccupiedAttackPoint(AttackPoint* point);
    void FreeAttackPoint() override;

    // Damage.
    int DamageCalculation(const AICharacterBase* target) const;
    float GetCounterCoefficient(const AICharacterBase* target) const;
    UnitList GetRangeTargetList(AICharacterBase* target, int range, Vector3 origin) const;
    virtual void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point,
                            Vector3 local_pos, AICharacterBase* attacker);
    virtual void OnHeal(int value);
    virtual void CheckDie(AICharacterBase* attacker);
    virtual Transform* FindNearestHittedPoint(const Transform* attacker) const;
    Vector3 GetRandomHittedPointPosition(int entry) const;
    virtual void ShowBloodBar() {}
    void HideBloodBar();
    virtual void PlayAttackAnimation() {}

    // The trail behind a projectile.
    virtual engine::Color GetBulletTailColor(Transform* bullet) const;
    virtual void ResetBulletTailColor(Transform* bullet, engine::Color color) const;
    virtual void TweenAlphaBulletTail(Transform* bullet, float alpha, float time, float delay) const;

    // Parts of the model. Where the model has no such part, the unit itself.
    Transform* GetSignalPoint() const { return m_signal_point.Get(); }
    Transform* GetShadowTrans() const { return m_shadow_trans.Get(); }
    Transform* GetHandTrans() const { return m_hand_trans.Get(); }
    Transform* GetStomachTrans() const { return m_stomach_trans.Get(); }
    Transform* GetAttackHitEffectPoint() const { return m_attack_hit_effect_point.Get(); }
    Transform* GetBloodMountPoint() const { return m_blood_mount_point.Get(); }

  protected:
    const RTSBattleConfig& Config() const;
    bool MayAct() const;  // the battle runs, and the unit isn't paused
    // For what a unit looks at only now and then. Never without a battle.
    bool IsNthFrame(int n) const;

    void SetAttackTargetInternal(AICharacterBase* target);
    void CheckTargetDie();
    void HeadFor(Vector3 place);  // without setting off
    void DefaultMoveEndCallback() { SetMoveToPos(InvalidPos); }
    void TargetReachedCallback();
    // Or the unit itself.
    Transform* FindPart(std::string_view name, bool inactive = true) const;
    std::vector<Ref<Transform>> FindParts(std::string_view name) const;
    // The end of a retreat: the unit leaves the field. False when it isn't on one.
    bool FinishRetreat();

    // Ends the state that it is in at once and begins to look around again, without destination.
    void StartAnew();
    void EndTaunt();

    int m_id = 0;
    EnumAICharacterType m_character_type{};
    EnumCommanderType m_commander_type = EnumCommanderType::Fighter;
    bool m_is_attacker = false;
    int m_level = 0;
    bool m_can_be_attacked_target = false;
    Ref<BattleSceneMgr> m_battle_scene_mgr;
    std::shared_ptr<AStarMap> m_astar_map;
    Ref<AILerpCustom> m_ai_path_custom;  // none for those that never move
    Ref<engine::Seeker> m_seeker;

    int m_max_hp = 0;
    int m_current_hp = 0;
    int m_atk = 0;
    int m_def = 0;
    int m_bonus = 0;
    float m_attack_interval = 0;
    int m_attack_continue_times = 0;
    float m_attack_continue_interval = 0;
    double m_attack_next_time = 0;
    int m_cur_attack_times = 0;
    int m_attack_speed_buff = 0;
    float m_attack_delay_time = 0;
    float m_attack_fly_time = 0;
    float m_move_speed = 0;
    float m_walk_speed = 0;
    int m_attack_range = 0;
    int m_search_range = 0;
    EnumDamageType m_damage_type = EnumDamageType::Single;
    int m_scope_damage_range = 0;
    EnumOnattackType m_onattack_type{};
    int m_explode_type = 0;
    int m_hitted_point_range = 0;
    int m_width = 0;
    int m_height = 0;
    std::vector<int> m_troop_counter;
    std::vector<int> m_building_counter;

    State m_cur_state = State::Idle;
    bool m_paused = false;
    bool m_can_update = false;
    int m_search_target_repeat_count = 0;
    bool m_enter_attack_big_interval = false;
    bool m_is_during_attack_anim = false;
    bool m_not_play_idle_action_trigger = false;
    bool m_is_taunted = false;
    int m_taunted_id = -1;
    LastingEffect m_taunted_effect;
    int m_onheal_times = 0;
    bool need_show_healed_eff = false;

    Ref<AICharacterBase> m_attack_target;
    Vector3 m_move_to_pos = InvalidPos;
    float m_move_to_dis = 0;
    Action mMoveEndCallback;
    Vector3 m_retreat_location;
    std::vector<Grid*> m_partol_points;
    int m_cur_partol_point = 0;
    std::queue<Grid*> m_move_path;
    bool m_reached_gather_point = false;

    std::vector<Ref<Transform>> m_gun_muzzle;
    std::vector<Ref<Transform>> m_hitted_point;
    Ref<Transform> m_signal_point;
    Ref<Transform> m_blood_mount_point;
    Ref<Transform> m_shadow_trans;
    Ref<Transform> m_hand_trans;
    Ref<Transform> m_stomach_trans;
    Ref<Transform> m_attack_effect_point;
    Ref<Transform> m_attack_hit_effect_point;
    Ref<Transform> m_wait_attack_target_hitted_point;
    Ref<BloodBar> m_blood_bar;
    Ref<engine::Animator> m_animator_ctl;  // of the model that shows now

    static Transform* FindNearest(const std::vector<Ref<Transform>>& points, const Transform* place);
    // Where on the target this unit aims.
    Transform* AimPointOf(const AICharacterBase& target) const;
    void FreeBloodBar();

    static float TurnTime(float angle, float speed) { return speed > 0 ? angle / speed : 0; }
    float GetAnimatorClipLength(std::string_view clip_name) const;  // the last of that name; 0 without one

    // Where a projectile comes down.
    struct Impact {
        Ref<AICharacterBase> target;
        Ref<Transform> hit_point;
        Vector3 offset;  // from the hit point
        Vector3 place;   // in the world
        EnumAttackType attack_type = EnumAttackType::None;
    };
    // Damages the target or, with splash damage, all units around the place. Calls `struck` for each of them,
    // with whether the blow has killed it.
    void StrikeAt(const Impact& impact, AICharacterBase* attacker,
                  const std::function<void(AICharacterBase&, bool)>& struck);
    // Its tail fades, then it goes back to where effects come from.
    void RetireBullet(Transform* bullet) const;

    // Sets the new state when the condition of a change holds.
    bool Change(bool condition, State state);

  private:
    // Attackers that chose this unit since its last late update, by their attack range.
    struct Comers {
        int attack_range;
        UnitList units;
    };

    float Hastened(float seconds) const {
        return seconds * (1 - static_cast<float>(GetAttackSpeedBuff()) / 10000);
    }

    std::unique_ptr<AttackPointMgr> m_attack_point_mgr;
    AttackPoint* m_occupied_attack_point = nullptr;  // a ring that is cleared frees the holders first
    std::vector<Comers> m_will_attack_me_ai_dic_cur_frame;
    float m_distance_from_compare_point = 0;
    double m_last_check_time = 0;

    std::vector<Grid*> SideGridList(const Grid* corner, int x_step, int y_step, int count) const;
    void InitPathFollower();
    bool FindHasOnAttackedEffect() const;
    std::string GetOnattackedEffectName(EnumAttackType attack_type) const;

    void RenewMovedRings();
    void HandOutToComers();
    void AssignAttackPoint(const UnitList& attackers);
    Vector3 RandomAttackPointPosition(const AttackPoint& point) const;
    bool DropTargetForNearerOne();
    void UpdateAStarMap();
};

}  // namespace game
