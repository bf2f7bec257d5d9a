// Cells and attack points of a unit: see AICharacterBase.

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "battle/control/battle_scene_mgr.h"
#include "battle/field/astar_map.h"
#include "battle/field/attack_point.h"
#include "battle/field/battle_util.h"
#include "battle/units/ai_character_base.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"

namespace game {

Grid* AICharacterBase::GetCenterGrid() const {
    return m_astar_map ? m_astar_map->GetGridByPosition(GetTransform().Position()) : nullptr;
}

// Walks count cells from the corner in steps of (x_step, y_step), the corner itself being the
// first. A null corner gives an empty list. What GetGrid returns is stored as it comes, without a
// check.
std::vector<Grid*> AICharacterBase::SideGridList(const Grid* corner, int x_step, int y_step,
                                                 int count) const {
    std::vector<Grid*> cells;
    for (int i = 0; corner && i < count; ++i)
        cells.push_back(m_astar_map->GetGrid(corner->x + i * x_step, corner->y + i * y_step));
    return cells;
}

// The four side lists share SideGridList and differ only in corner and direction: right goes up in
// y, bottom up in x, left down in y, top down in x. Each takes in the corner it starts from.
std::vector<Grid*> AICharacterBase::GetRightGridList() const {
    return SideGridList(GetTopRightGrid(), 0, 1, m_height);
}
std::vector<Grid*> AICharacterBase::GetTopGridList() const {
    return SideGridList(GetTopLeftGrid(), -1, 0, m_width);
}
std::vector<Grid*> AICharacterBase::GetBottomGridList() const {
    return SideGridList(GetBottomRightGrid(), 1, 0, m_width);
}
std::vector<Grid*> AICharacterBase::GetLeftGridList() const {
    return SideGridList(GetBottomLeftGrid(), 0, -1, m_height);
}

// The top right corner has the lowest x and y of the unit, so both loops count upwards from it.
// With that corner at (5, 7), a width of 2 and a height of 3, the cells run from (5, 7), (6, 7) to
// (5, 9), (6, 9), row by row.
std::vector<Grid*> AICharacterBase::GetOccupiedGridList() const {
    std::vector<Grid*> cells;
    const Grid* corner = GetTopRightGrid();
    for (int y = 0; corner && y < m_height; ++y)
        for (int x = 0; x < m_width; ++x)
            cells.push_back(m_astar_map->GetGrid(corner->x + x, corner->y + y));
    return cells;
}

// Queues the attacker under its attack range and reserves one point of that range. No place is
// given here: HandOutToComers does that from LateUpdate. An attacker added twice is listed twice
// and reserves twice.
void AICharacterBase::AddWillAttackMeAI(AICharacterBase* attacker) {
    if (!attacker) return;
    const int range = attacker->m_attack_range;
    auto same =
        std::find_if(m_will_attack_me_ai_dic_cur_frame.begin(), m_will_attack_me_ai_dic_cur_frame.end(),
                     [&](const Comers& comers) { return comers.attack_range == range; });
    // insert may move the vector's storage, so the iterator it returns replaces the old one.
    if (same == m_will_attack_me_ai_dic_cur_frame.end())
        same = m_will_attack_me_ai_dic_cur_frame.insert(same, {range, {}});
    same->units.push_back(attacker);
    if (m_attack_point_mgr) m_attack_point_mgr->ReserveAttackPoint(range);
}

// Looks only in the group of the attacker's present range and drops one entry. A group left empty
// stays in the list. The attacker must not be null.
void AICharacterBase::RemoveWillAttackMeAI(AICharacterBase* attacker) {
    for (Comers& comers : m_will_attack_me_ai_dic_cur_frame) {
        if (comers.attack_range != attacker->m_attack_range) continue;
        const auto found =
            std::find(comers.units.begin(), comers.units.end(), Ref<AICharacterBase>(attacker));
        if (found != comers.units.end()) comers.units.erase(found);
    }
}

bool AICharacterBase::HasAttackPoint(AICharacterBase* attacker) {
    return attacker && m_attack_point_mgr && m_attack_point_mgr->HasAttackPoint(*attacker);
}

void AICharacterBase::FreeAttackPoint() {
    if (!m_occupied_attack_point) return;
    // The field is emptied before the point is told, so a repeated call finds nothing left to
    // free.
    AttackPoint* point = std::exchange(m_occupied_attack_point, nullptr);
    point->SetOccupied(nullptr);
    // Released at the manager that the point names, not at this unit's own m_attack_point_mgr,
    // which serves those who attack this unit.
    point->Mgr->ReleaseAttackPoint(m_attack_range);
}

// Null leaves the unit without a point and its move target as it was. A point held before is not
// released here; that is up to FreeAttackPoint.
void AICharacterBase::SetOccupiedAttackPoint(AttackPoint* point) {
    m_occupied_attack_point = point;
    if (point) SetMoveToPos(RandomAttackPointPosition(*point));
}

// A spot near the point, so that those who share one don't stand in each other.
engine::Vector3 AICharacterBase::RandomAttackPointPosition(const AttackPoint& point) const {
    constexpr float kHalf = AStarMap::GridUnit / 2;
    const float along = engine::Random::Range(-kHalf, kHalf);
    const float aside = engine::Random::Range(0.0f, kHalf);
    const Vector3 way = point.NormalizedDir;
    // For a level direction, (z, y, -x) is at right angles to it: (0, 0, 1) gives (1, 0, 0). The
    // spot lies up to half a cell forward or back, but sideways to this one side only.
    const Vector3 spot = point.Pos + way * along + Vector3(way.z, way.y, -way.x) * aside;
    return m_astar_map && IsWalkable(m_astar_map->GetGridByPosition(spot)) ? spot : point.Pos;
}

// True when no points were made for this range yet, or when the unit is more than half a cell from
// where they were made. Squares are compared to save the root: 0.6 of a cell gives 0.36 against
// 0.25, so the ring is due.
bool AICharacterBase::IsNeedReGenerateAttackPoint(int attack_range) const {
    constexpr float kFarthest = 0.5f * AStarMap::GridUnit;
    if (!m_attack_point_mgr) return false;
    const Vector3 last = m_attack_point_mgr->GetLastGenPointPos(attack_range);
    return last == InvalidPos || (GetTransform().Position() - last).SquaredLength() > kFarthest * kFarthest;
}

void AICharacterBase::LateUpdate() {
    constexpr double kCheckInterval = 0.1;
    if (!MayAct() || !m_attack_point_mgr) return;
    // Only troops look for rings left behind, at most once per interval. Comers are served on each
    // call, whatever the type.
    if (BattleUtil::IsTroopType(m_character_type) &&
        engine::Time::Now() - m_last_check_time > kCheckInterval) {
        m_last_check_time = engine::Time::Now();
        RenewMovedRings();
    }
    HandOutToComers();
}

// The attackers around a unit that has moved on get new places.
void AICharacterBase::RenewMovedRings() {
    const auto& rings = m_attack_point_mgr->GetAttackPointDic();
    // The controller's search walks all opponents, so it waits until there is a reason. Most rings are only
    // there because somebody asked for a place.
    const auto is_left_behind = [this](const auto& ring) {
        return IsNeedReGenerateAttackPoint(ring.first) &&
               std::any_of(ring.second.begin(), ring.second.end(),
                           [](const auto& point) { return point->IsOccupied(); });
    };
    if (std::none_of(rings.begin(), rings.end(), is_left_behind)) return;
    BattleSceneMgr* mgr = GetBattleSceneMgr();
    // One ring left behind is enough to start the search, but it may also return holders of rings
    // that are still in place; those keep their points.
    for (const auto& [range, holders] : mgr->FindOccupyingMyAtkPointEnemies(*this)) {
        if (!IsNeedReGenerateAttackPoint(range)) continue;
        m_attack_point_mgr->ClearAttackPoint(range);
        AssignAttackPoint(holders);
    }
    // The loop runs over the manager's own list, so it is handed back only after the last use.
    mgr->RecycleOccupyingAtkPointEnemyList();
}

void AICharacterBase::HandOutToComers() {
    if (m_will_attack_me_ai_dic_cur_frame.empty()) return;
    BattleSceneMgr* mgr = GetBattleSceneMgr();
    BattleSceneMgr::UnitsByRange* holders = nullptr;
    // The queue is emptied before the work starts, so whoever is added meanwhile waits for the
    // next call instead of changing the list under the loop.
    for (Comers& comers : std::exchange(m_will_attack_me_ai_dic_cur_frame, {})) {
        if (IsNeedReGenerateAttackPoint(comers.attack_range)) {
            // Searched at most once per call, and only if some ring must be made anew. Its holders
            // join the comers before the ring is cleared, since they lose their places with it.
            if (!holders) holders = &mgr->FindOccupyingMyAtkPointEnemies(*this);
            if (const auto same = holders->find(comers.attack_range); same != holders->end())
                comers.units.insert(comers.units.end(), same->second.begin(), same->second.end());
            m_attack_point_mgr->ClearAttackPoint(comers.attack_range);
        }
        AssignAttackPoint(comers.units);
    }
    if (holders) mgr->RecycleOccupyingAtkPointEnemyList();
}

// Each of the four sides in turn. Of those who come from one side, the one nearest to the far end of its
// group chooses first.
void AICharacterBase::AssignAttackPoint(const UnitList& attackers) {
    struct Side {
        std::vector<AICharacterBase*> units;
        Vector3 sum;
        float farthest = 0;
    };
    std::array<Side, 4> sides;
    const Vector3 own = GetTransform().Position();
    for (const auto& attacker : attackers) {
        if (!attacker) continue;
        const Vector3 way = attacker->GetTransform().Position() - own;
        // Quarters by the signs of z and x: both positive is 0, x negative 1, both negative 2, z
        // negative 3. Zero counts as positive, so an attacker on the unit's own position lands in
        // 0.
        Side& side = sides[way.z >= 0 ? (way.x >= 0 ? 0 : 1) : (way.x < 0 ? 2 : 3)];
        side.units.push_back(attacker.Get());
        side.sum += way;
        side.farthest = std::max(side.farthest, way.SquaredLength());
    }
    for (Side& side : sides) {
        // The group's common direction, as long as its farthest member is away. With offsets (3,
        // 0, 4) and (6, 0, 8) the direction is (0.6, 0, 0.8) and the length 10, so the point is at
        // (6, 0, 8) and the second unit chooses first.
        const Vector3 compare_point = own + side.sum.Normalized() * std::sqrt(side.farthest);
        for (AICharacterBase* unit : side.units)
            unit->m_distance_from_compare_point =
                BattleUtil::GetSqrDistance(unit->GetTransform().Position(), compare_point);
        // Stable, so that units at equal distance keep the order of the list.
        std::stable_sort(side.units.begin(), side.units.end(),
                         [](const AICharacterBase* a, const AICharacterBase* b) {
                             return a->m_distance_from_compare_point < b->m_distance_from_compare_point;
                         });
        for (AICharacterBase* unit : side.units)
            unit->SetOccupiedAttackPoint(m_attack_point_mgr->GetAttackPoint(*unit));
    }
}

}  // namespace game
