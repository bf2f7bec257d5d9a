#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "battle/field/field_unit.h"
#include "platform/engine/math.h"
#include "platform/engine/reference.h"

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

// Something for each attack range that a target's attackers have, the shortest first. There are few, and all
// units look them up whenever they search for a target: side by side in memory they are found fastest.
template <class T>
class ByRange {
  public:
    using Items = std::vector<std::pair<int, T>>;

    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }
    bool empty() const { return m_items.empty(); }
    auto find(int range) const { return std::find_if(begin(), end(), Is(range)); }
    auto find(int range) { return std::find_if(m_items.begin(), m_items.end(), Is(range)); }
    bool contains(int range) const { return find(range) != end(); }
    T& operator[](int range) {
        const auto place = std::find_if(m_items.begin(), m_items.end(),
                                        [range](const auto& item) { return item.first >= range; });
        if (place != m_items.end() && place->first == range) return place->second;
        return m_items.emplace(place, range, T())->second;
    }
    void erase(int range) { std::erase_if(m_items, Is(range)); }

  private:
    static auto Is(int range) {
        return [range](const auto& item) { return item.first == range; };
    }

    Items m_items;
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

    void SetAttachedAI(FieldUnit* target) { m_attached_ai = target; }

    const ByRange<Ring>& GetAttackPointDic() const { return m_atk_range_grid_dic; }

    // How many attackers of a range are on their way or there.
    void ReserveAttackPoint(int range);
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

    // A slot was free for attackers of that range and mask, and none has been taken or promised since. Slots
    // that are given back, and cells that open, change nothing about that.
    bool IsKnownToBeOpen(int range, int32_t tags) const {
        return tags == m_open_tags && range >= 0 && range < 32 && (m_open_ranges >> range & 1);
    }
    void KnowToBeOpen(int range, int32_t tags);

    uint32_t m_open_ranges = 0;  // one bit for each range
    int32_t m_open_tags = 0;
    engine::Ref<FieldUnit> m_attached_ai;
    ByRange<Ring> m_atk_range_grid_dic;
    ByRange<int> m_using_atk_point_count;
    ByRange<engine::Vector3> m_last_gen_point_pos_dict;
};

}  // namespace game
