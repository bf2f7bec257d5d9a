#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "battle/field/field_unit.h"
#include "battle/show/lasting_effect.h"
#include "battle/units/unit_values.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {
class Animator;
}  // namespace engine

namespace game {

class AttackerPlaces;
class AttackPoint;
class Battle;
class BloodBar;
struct RTSBattleConfig;

// Whatever takes part in a battle: structures, which stay where they are, and troops (see AICharacterTroop).
// It holds what the battle controller gives a unit, its state and its target.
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
    UnitValues values;
    int GetID() const { return m_id; }
    void SetID(int id) { m_id = id; }
    EnumAICharacterType GetCharacterType() const override { return m_character_type; }
    void SetCharacterType(EnumAICharacterType type) { m_character_type = type; }
    bool IsAttacker() const { return m_is_attacker; }
    void SetIsAttacker(bool attacker) { m_is_attacker = attacker; }
    Battle* GetBattle() const;
    void SetBattle(Battle* battle);
    AStarMap* GetAStarMap() const override { return m_astar_map.get(); }
    void SetAStarMap(std::shared_ptr<AStarMap> map) { m_astar_map = std::move(map); }
    int GameBuildingId = 0;
    bool IsInvincible = false;    // takes no damage
    bool RetreatSuccess = false;  // is back where it came from
    // Where a soldier steps before it attacks this unit.
    EnumSoliderTinyAdjustPos m_solider_tiny_adjust_pos = EnumSoliderTinyAdjustPos::NonAdjust;

    // Once, when everything is set.
    virtual void Init();
    void LateUpdate() override;
    void Destroyed() override;
    virtual void OnPaused() { m_paused = true; }
    virtual void OnResume() { m_paused = false; }

    int GetCurrentHP() const { return m_current_hp; }
    void TestSetCurHP(int hp) { m_current_hp = hp; }
    int GetWidth() const override { return values.width; }
    int GetHeight() const override { return values.height; }
    int GetAttackRange() const override { return values.attack_range; }
    // Attack points always lie one cell apart.
    float GetAttackPointSparse() const override { return 1; }
    int GetAttackSpeedBuff() const { return m_attack_speed_buff; }
    virtual void SetAttackSpeedBuff(int buff) { m_attack_speed_buff = buff; }
    float TotalAttackInterval() const { return Hastened(values.attack_interval); }
    float TotalAttackContinueInterval() const { return Hastened(values.attack_continue_interval); }

    // States.
    State GetCurState() const override { return m_cur_state; }
    virtual void SetCurState(State state);
    bool IsDead() const { return m_cur_state == State::Die; }
    bool PriorityHigherThanCur(State state) const;
    // Whether skills may still change what it does: not when it is dead or on its way home, nor when the
    // battle is decided. Whatever ends a skill's influence must ask too.
    bool TakesOrders() const;

    virtual bool JudgeIdleToAttack();
    virtual bool JudgeAttackToIdle();
    bool IsHaveMoreNearTargetInAttackState();
    virtual bool IsEnterAttackLargeInterval() const;
    virtual void EndAttackLargeInterval() { m_enter_attack_big_interval = false; }

    virtual void PreIdle() {}
    virtual void PreMove() {}
    virtual void PreStop() {}
    virtual void PreDie(AICharacterBase* attacker);
    virtual void PreForceChangeState() {}
    virtual void Die();

    // Targets.
    AICharacterBase* GetAttackTarget() const { return m_attack_target.Get(); }
    virtual void SetAttackTarget(AICharacterBase* target);
    bool HasAttackTarget();  // forgets a dead one first
    virtual AICharacterBase* FindTarget();
    virtual void SearchTarget();
    bool TargetInRange() const;
    void Taunted(AICharacterBase* taunter);
    void CancelTaunted(AICharacterBase* taunter);
    bool IsInSignal = false;  // follows the signal flare: keeps its target

    virtual void Rotate(Vector3 target);

    // Ways, for those that can move. How near is near enough belongs to a destination: for a new one it is
    // next to nothing, until said otherwise.
    virtual void SetMoveToPos(Vector3) {}
    virtual void SetMoveDistance(float) {}
    bool IsWalkable(const Grid* cell) const override { return cell != nullptr; }
    int32_t GetTagMask() const override { return 0; }
    // The wall that stands between two places, or none.
    static Transform* IsWallBlockedInMiddle(const Transform& attack_point, const Transform& defence_point);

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

    // The places around it, for its attackers.
    void AddWillAttackMeAI(AICharacterBase& attacker);
    bool HasAttackPoint(AICharacterBase* attacker);
    bool IsNeedReGenerateAttackPoint(int attack_range) const override;
    // Its own place at its target.
    AttackPoint* GetOccupiedAttackPoint() const { return m_occupied_attack_point; }
    void SetOccupiedAttackPoint(AttackPoint* point);
    void FreeAttackPoint() override;

    // Damage.
    int DamageCalculation(const AICharacterBase* target) const;
    float GetCounterCoefficient(const AICharacterBase* target) const;
    UnitList GetRangeTargetList(AICharacterBase* target, int range, Vector3 origin) const;
    virtual void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point,
                            Vector3 local_pos, AICharacterBase* attacker);
    void OnHeal(int value);
    void CheckDie(AICharacterBase* attacker);
    Transform* FindNearestHittedPoint(const Transform* attacker) const;
    Vector3 GetRandomHittedPointPosition(int entry) const;
    virtual void ShowBloodBar() {}
    void HideBloodBar();

    // The trail behind a projectile.
    engine::Color GetBulletTailColor(Transform* bullet) const;
    void ResetBulletTailColor(Transform* bullet, engine::Color color) const;
    void TweenAlphaBulletTail(Transform* bullet, float alpha, float time, float delay) const;

    // Parts of the model. Where the model has no such part, the unit itself.
    Transform* GetSignalPoint() const { return m_signal_point.Get(); }
    Transform* GetShadowTrans() const { return m_shadow_trans.Get(); }
    Transform* GetHandTrans() const { return m_hand_trans.Get(); }
    Transform* GetStomachTrans() const { return m_stomach_trans.Get(); }
    Transform* GetAttackHitEffectPoint() const { return m_attack_hit_effect_point.Get(); }

  protected:
    // Where a projectile comes down.
    struct Impact {
        Ref<AICharacterBase> target;
        Ref<Transform> hit_point;
        Vector3 offset;  // from the hit point
        Vector3 place;   // in the world
        EnumAttackType attack_type = EnumAttackType::None;
    };

    const RTSBattleConfig& Config() const;
    bool MayAct() const;  // the battle runs, and the unit isn't paused
    // For what a unit looks at only now and then. Never without a battle.
    bool IsNthFrame(int n) const;
    // Sets the new state when the condition of a change holds.
    bool Change(bool condition, State state);
    // Drops the target when another one is better now. The next search finds it.
    bool DropTargetForNearerOne();

    virtual void InitGunMuzzle();
    // Or the unit itself.
    Transform* FindPart(std::string_view name, bool inactive = true) const;
    std::vector<Ref<Transform>> FindParts(std::string_view name) const;
    static Transform* FindNearest(const std::vector<Ref<Transform>>& points, const Transform* place);
    // Where on the target this unit aims.
    Transform* AimPointOf(const AICharacterBase& target) const;
    static float TurnTime(float angle, float speed) { return speed > 0 ? angle / speed : 0; }
    float GetAnimatorClipLength(std::string_view clip_name) const;  // the last of that name; 0 without one

    // Damages the target or, with splash damage, all units around the place. Calls `struck` for each of them,
    // with whether the blow has killed it.
    void StrikeAt(const Impact& impact, AICharacterBase* attacker,
                  const std::function<void(AICharacterBase&, bool)>& struck);
    // Its tail fades, then it goes back to where effects come from.
    void RetireBullet(Transform* bullet) const;
    void FreeBloodBar();

    int m_id = 0;
    EnumAICharacterType m_character_type{};
    bool m_is_attacker = false;
    std::shared_ptr<AStarMap> m_astar_map;

    State m_cur_state = State::Idle;
    bool m_paused = false;
    int m_current_hp = 0;
    bool m_is_taunted = false;

    Ref<AICharacterBase> m_attack_target;
    double m_attack_next_time = 0;
    int m_cur_attack_times = 0;
    bool m_enter_attack_big_interval = false;
    bool m_is_during_attack_anim = false;

    std::vector<Ref<Transform>> m_gun_muzzle;
    Ref<Transform> m_stomach_trans;
    Ref<Transform> m_attack_effect_point;
    Ref<Transform> m_attack_hit_effect_point;
    Ref<Transform> m_wait_attack_target_hitted_point;
    Ref<BloodBar> m_blood_bar;
    Ref<engine::Animator> m_animator_ctl;  // of the model that shows now

  private:
    float Hastened(float seconds) const {
        return seconds * (1 - static_cast<float>(m_attack_speed_buff) / 10000);
    }
    void SetAttackTargetInternal(AICharacterBase* target);
    void CheckTargetDie();
    // Ends the state that it is in at once and begins to look around again, without destination.
    void StartAnew();
    void EndTaunt();
    std::vector<Grid*> SideGridList(const Grid* corner, int x_step, int y_step, int count) const;
    Vector3 RandomAttackPointPosition(const AttackPoint& point) const;
    bool FindHasOnAttackedEffect() const;
    std::string GetOnattackedEffectName(EnumAttackType attack_type) const;
    void UpdateAStarMap();

    Ref<Battle> m_battle;
    int m_attack_speed_buff = 0;
    int m_search_target_repeat_count = 0;
    int m_taunted_id = -1;
    LastingEffect m_taunted_effect;
    int m_onheal_times = 0;
    bool need_show_healed_eff = false;
    std::unique_ptr<AttackerPlaces> m_attacker_places;  // from Init on
    AttackPoint* m_occupied_attack_point = nullptr;     // a ring that is cleared frees the holders first

    std::vector<Ref<Transform>> m_hitted_point;
    Ref<Transform> m_signal_point;
    Ref<Transform> m_blood_mount_point;
    Ref<Transform> m_shadow_trans;
    Ref<Transform> m_hand_trans;
};

}  // namespace game
