#pragma once

#include <map>
#include <memory>
#include <vector>

#include "battle/field/field_unit.h"
#include "platform/engine/math.h"
#include "platform/engine/object.h"

namespace game {

class AttackPointMgr;
class BattleSceneMgr;

// A place beside a target from which one unit attacks it.
class AttackPoint {
  public:
    AttackPointMgr* Mgr = nullptr;  // whose ring it is in
    engine::Vector3 Pos;
    int CellId = 0;                 // of the cell under it
    engine::Vector3 NormalizedDir;  // along the ring
    bool Linecast = false;

    void SetOccupied(FieldUnit* unit) { m_occupying_character = unit; }
    bool IsOccupied() const { return static_cast<bool>(m_occupying_character); }
    FieldUnit* GetOccupyingCharacter() const { return m_occupying_character.Get(); }
    void Reset() { *this = AttackPoint(); }

  private:
    engine::Ref<FieldUnit> m_occupying_character;
};

// Spreads the attackers of one target around it: a ring of slots for each attack range, laid out when first
// needed. A slot lasts until its ring is cleared, which makes the unit on it give it back first.
class AttackPointMgr {
  public:
    using Ring = std::vector<std::unique_ptr<AttackPoint>>;

    // Slots that no ring needs are kept for the next one.
    static void Init() { InitPool(); }
    static void InitPool();
    static void UnInit() { UnInitPool(); }
    static void UnInitPool();

    AttackPointMgr() = default;
    ~AttackPointMgr();
    AttackPointMgr(const AttackPointMgr&) = delete;
    AttackPointMgr& operator=(const AttackPointMgr&) = delete;

    BattleSceneMgr* BattleMgr = nullptr;
    void SetAttachedAI(FieldUnit* target) { m_attached_ai = target; }

    const std::map<int, Ring>& GetAttackPointDic() const { return m_atk_range_grid_dic; }

    // How many attackers of a range are on their way or there.
    void ReserveAttackPoint(int range) { ++m_using_atk_point_count[range]; }
    void ReleaseAttackPoint(int range);

    // The nearest free slot that the attacker can stand on, now taken by it. When all are taken, one more at
    // the nearest place; none when it can stand on none.
    AttackPoint* GetAttackPoint(FieldUnit& attacker);
    bool HasAttackPoint(FieldUnit& attacker);

    void GenerateAttackPoint(FieldUnit& attacker);
    Ring GenerateAttackPointByAttackRange(float range, float sparse);
    std::unique_ptr<AttackPoint> CloneAttackPoint(const AttackPoint& point);
    void ClearAttackPoint(int range);
    void ClearAllAttackPoint();

    // Where the target stood when the ring was laid out; FieldUnit::InvalidPos when there is none.
    engine::Vector3 GetLastGenPointPos(int range) const;

  private:
    static std::unique_ptr<AttackPoint> Take();
    static void GiveBack(std::unique_ptr<AttackPoint> point);

    engine::Ref<FieldUnit> m_attached_ai;
    std::map<int, Ring> m_atk_range_grid_dic;
    std::map<int, int> m_using_atk_point_count;
    std::map<int, engine::Vector3> m_last_gen_point_pos_dict;
};

}  // namespace game
