/*
 * Answers questions about who is near, who aims at whom and where a tombstone fits, by walking
 * over the unit lists. Distances are compared as squares, and a later unit must be strictly nearer
 * to replace an earlier one, so list order decides ties. Whether the dead count differs from
 * search to search. Of the object's own state, only the cells taken by tombstones and the groups
 * of occupying enemies, with their pool of emptied lists, change here.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "battle/control/battle.h"
#include "battle/control/battle_units.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"

namespace game {

using engine::Vector3;

namespace {

// Cells count from 1, column after column: x 2 and y 3 give Height + 2. A negative result turns
// into a huge number in the cast, which is why the index is compared with the size before use.
size_t TombIndex(const Grid& grid) {
    return static_cast<size_t>((grid.x - 1) * AStarMap::Height + grid.y - 1);
}

// Compares ids, not pointers, so it relies on units on the field having different ids.
bool AimsAt(const AICharacterBase& unit, const AICharacterBase& me) {
    const AICharacterBase* target = unit.GetAttackTarget();
    return target && target->GetID() == me.GetID();
}

// The way from a unit's middle to a corner of its footprint, along both axes together, and a little more for
// rounding.
float HalfSides(const AICharacterBase& unit) {
    // Half the width plus half the height: a footprint of 3 by 3 gives 3.01 times GridUnit.
    return (static_cast<float>(unit.GetWidth() + unit.GetHeight()) / 2 + 0.01f) * AStarMap::GridUnit;
}

}  // namespace

BattleTargets::BattleTargets(const Battle& battle)
    : m_battle(battle), m_tomb_data(AStarMap::Width * AStarMap::Height) {}

// Holds troops only. An attacker that asks gets the defending troops, never the structures.
const UnitList<AICharacterTroop>& BattleTargets::OpponentsOf(const AICharacterBase& unit) const {
    return unit.IsAttacker() ? m_defender_troop_list : m_attacker_troop_list;
}

AICharacterBase* BattleTargets::FindTarget(AICharacterBase& attacker, const TypeSet& excluded) const {
    const UnitList<AICharacterTroop>& opponents = OpponentsOf(attacker);
    AICharacterBase* best = nullptr;
    float least = std::numeric_limits<float>::max();
    float nearest = least;  // square root of least
    const Vector3 place = attacker.GetTransform().Position();
    // Goes by index and reads the size each round, so it keeps working if a call inside the loop
    // adds to the list, where an iterator could go bad.
    for (size_t i = 0; i < opponents.size(); ++i) {
        AICharacterTroop* candidate = opponents[i].Get();
        if (!candidate || candidate->IsDead() || excluded.contains(candidate->GetCharacterType())) continue;
        // Asked of every candidate, near or far: asking rebuilds the attack points of one that has moved.
        if (!candidate->HasAttackPoint(&attacker)) continue;
        // Most are clearly farther than the best so far and need no exact distance.
        const Vector3 way = candidate->GetTransform().Position() - place;
        if (std::fabs(way.x) + std::fabs(way.z) > nearest + HalfSides(attacker) + HalfSides(*candidate))
            continue;
        const float distance = BattleUtil::GetSqrDistanceBetweenAttackerAndTarget(attacker, *candidate);
        if (distance >= least) continue;
        least = distance;
        nearest = std::sqrt(least);
        best = candidate;
    }
    return best;
}

// The last two results are also inputs: the caller must set them first, and only a nearer troop
// replaces them, so a best from an earlier search can be carried in. With a reach of 25 and 16
// passed in, a troop at 20 is skipped and one at 9 is taken. A troop exactly at the reach counts.
void BattleTargets::BuildingFindNearestTarget(AICharacterBase& attacker, int attack_range,
                                              float& min_distance_sqr, AICharacterBase*& min_distance_ai,
                                              const TypeSet& excluded) const {
    const float reach = BattleUtil::GridLengthToSqrWorldLength(attack_range);
    for (const auto& troop : m_attacker_troop_list) {
        if (!troop || troop->IsDead() || excluded.contains(troop->GetCharacterType())) continue;
        const float distance = BattleUtil::GetSqrDistanceBetweenAttackerAndTarget(attacker, *troop);
        if (distance > reach || distance >= min_distance_sqr) continue;
        min_distance_sqr = distance;
        min_distance_ai = troop.Get();
    }
}

AICharacterBase* BattleTargets::FindBushTarget(AICharacterBase& bush) const {
    const Grid* first = bush.GetTopRightGrid();
    const Grid* last = bush.GetBottomLeftGrid();
    if (!first || !last) return nullptr;
    // Coordinates grow from the top right cell to the bottom left one, so the first gives the
    // lower bounds and the second the upper.
    const Vector3 low = first->GetTopRightPosition();
    const Vector3 high = last->GetBottomLeftPosition();
    // The first tank found inside is returned, not the nearest, and attackers are looked through
    // before defenders. The edges count as inside.
    for (const auto* troops : {&m_attacker_troop_list, &m_defender_troop_list}) {
        for (const auto& troop : *troops) {
            if (!troop || !BattleUtil::IsTank(troop->GetCharacterType())) continue;
            const Vector3 at = troop->GetTransform().Position();
            if (at.x >= low.x && at.x <= high.x && at.z >= low.z && at.z <= high.z) return troop.Get();
        }
    }
    return nullptr;
}

AICharacterBase* BattleTargets::FindEnemyBuilding(const Grid& centre, int range) const {
    AICharacterBase* best = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const auto& building : m_defend_building_list) {
        if (!building || building->IsDead() || !building->values.can_be_attacked_target) continue;
        // The circle is tested against the footprint, so a large structure counts when just its
        // edge is reached. Which one is nearest is then decided by the middles.
        if (!BattleUtil::IsCircleIntersectRect(centre.Pos, range, *building)) continue;
        const float distance = BattleUtil::GetSqrDistance(centre.Pos, building->GetTransform().Position());
        if (distance >= least) continue;
        least = distance;
        best = building.Get();
    }
    return best;
}

UnitList<AICharacterBase> BattleTargets::FindRangeTargetList(AICharacterBase& target, int range,
                                                             Vector3 origin) const {
    UnitList<AICharacterBase> reached;
    // The target supplies only the side and the height to match; the circle lies around origin.
    // The target itself is among the results if the circle reaches it.
    const auto add = [&, origin = BattleUtil::IgnoreY(origin)](const auto& units, bool dead_too) {
        for (const auto& unit : units)
            if (unit && (dead_too || !unit->IsDead()) && BattleUtil::IsSameHeight(*unit, target) &&
                BattleUtil::IsCircleIntersectRect(origin, range, *unit))
                reached.push_back(unit);
    };
    // Among attackers only the living are listed, while on the defending side the dead are
    // included, so a caller that minds must test for them.
    if (target.IsAttacker()) {
        add(m_attacker_troop_list, false);
    } else {
        add(m_defend_building_list, true);
        add(m_defender_troop_list, true);
    }
    return reached;
}

// Looks at attackers only. A mine without a centre cell reaches nobody.
UnitList<AICharacterBase> BattleTargets::FindRangeTargetListLandMine(AICharacterBase& mine, int range) const {
    UnitList<AICharacterBase> reached;
    const Grid* centre = mine.GetCenterGrid();
    if (!centre) return reached;
    for (const auto& troop : m_attacker_troop_list)
        if (troop && BattleUtil::IsSameHeight(*troop, mine) &&
            BattleUtil::IsCircleIntersectRect(centre->Pos, range, *troop))
            reached.push_back(troop);
    return reached;
}

// Types of which nobody aims at the unit have no entry in the result.
UnitsByType BattleTargets::FindMovingAttackMeEnemies(AICharacterBase& me) const {
    UnitsByType enemies;
    for (const auto& enemy : OpponentsOf(me))
        if (enemy && !enemy->IsDead() && AimsAt(*enemy, me))
            enemies[enemy->GetCharacterType()].push_back(enemy);
    return enemies;
}

// The result is a reference to one shared map, which the next call empties, whichever unit asks.
// Finish with it before asking again.
UnitsByRange& BattleTargets::FindOccupyingMyAtkPointEnemies(AICharacterBase& me) {
    RecycleOccupyingAtkPointEnemyList();
    for (const auto& enemy : OpponentsOf(me)) {
        if (!enemy || enemy->IsDead() || !enemy->GetOccupiedAttackPoint() || !AimsAt(*enemy, me)) continue;
        // Enemies are grouped by attack range. Ranges 1, 1 and 4 make two groups, and each new
        // group takes over an emptied list from the pool if there is one.
        const auto [group, is_new] = m_occupying_atk_point_enemies.try_emplace(enemy->GetAttackRange());
        if (is_new && !m_ai_list_pool.empty()) {
            group->second = std::move(m_ai_list_pool.back());
            m_ai_list_pool.pop_back();
        }
        group->second.push_back(enemy);
    }
    return m_occupying_atk_point_enemies;
}

void BattleTargets::RecycleOccupyingAtkPointEnemyList() {
    for (auto& [range, units] : m_occupying_atk_point_enemies) {
        // Emptied before it goes to the pool, since the next group simply appends to the list it
        // is given.
        units.clear();
        m_ai_list_pool.push_back(std::move(units));
    }
    m_occupying_atk_point_enemies.clear();
}

bool BattleTargets::IsGridCanPlaceTomb(const Grid& grid) const {
    const size_t index = TombIndex(grid);
    // The index must be compared with the size before the flag is read, because [] on the vector
    // does not check it.
    return !grid.IsObstacle && !grid.IsBuildingRuin() && index < m_tomb_data.size() && !m_tomb_data[index];
}

// Tries range 0 first and then farther out, up to 29, and takes the first cell that fits. Null
// means no centre cell, no map or no free cell that near.
Grid* BattleTargets::FindNearestPlaceTombGrid(AICharacterBase& ai) {
    constexpr int kFarthest = 29;
    const Grid* centre = ai.GetCenterGrid();
    const AStarMap* map = m_battle.NavigateMap().get();
    if (!centre || !map) return nullptr;
    for (int range = 0; range <= kFarthest; ++range) {
        for (Grid* cell : BattleUtil::GenerateGridByRange(range, *map, *centre)) {
            if (!IsGridCanPlaceTomb(*cell)) continue;
            // Marked before it is returned, so two units that fall at the same spot get different
            // cells. Each successful call uses a cell up, even if no tombstone is then placed.
            m_tomb_data[TombIndex(*cell)] = true;
            return cell;
        }
    }
    return nullptr;
}

}  // namespace game
