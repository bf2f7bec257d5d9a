/*
 * Holds the units on the field in public lists, which other code fills directly, as BattleSpawning
 * does with troops, and offers searches over them. The lists contain Refs that may be empty, so
 * each one is tested before use. Most searches leave the object as it is; finding a tombstone cell
 * and grouping occupying enemies change its private state.
 */
#pragma once

#include <vector>

#include "battle/control/unit_lists.h"
#include "platform/engine/math.h"

namespace game {

class AICharacterBuilding;
class AICharacterBush;
class AICharacterLandMine;
class AICharacterOilDrum;
class AICharacterTower;
class AICharacterTroop;
class AICharacterWall;
class Battle;
class Grid;

// Who is on the field, and who can be reached from where. Units ask this many times a second.
class BattleTargets {
  public:
    // Kept by reference, so the battle must outlive this object.
    explicit BattleTargets(const Battle& battle);

    // BattleSpawning adds a troop after its Init, and DeleteCommander takes it out again before
    // its model is destroyed.
    UnitList<AICharacterTroop> m_attacker_troop_list;
    UnitList<AICharacterTroop> m_defender_troop_list;
    UnitList<AICharacterBase> m_defend_building_list;  // all structures; the others are parts of it
    UnitList<AICharacterTower> m_defender_tower_list;
    UnitList<AICharacterBuilding> m_defender_building_list;
    UnitList<AICharacterWall> m_defender_wall_list;
    UnitList<AICharacterLandMine> m_defender_landmine_list;
    UnitList<AICharacterOilDrum> m_defender_oildrum_list;
    UnitList<AICharacterBush> m_defender_bush_list;
    engine::Ref<AICharacterBase> m_main_base_building;

    // Structures, attackers, defenders.
    template <class Work>
    void ForAllUnits(Work work) const {
        // Works on a copy, so the work may add or remove units without upsetting the loop. Units
        // added meanwhile are not visited.
        UnitList<AICharacterBase> units = m_defend_building_list;
        units.insert(units.end(), m_attacker_troop_list.begin(), m_attacker_troop_list.end());
        units.insert(units.end(), m_defender_troop_list.begin(), m_defender_troop_list.end());
        for (const auto& unit : units)
            if (unit) work(*unit);
    }

    // Null when nobody fits. The attacker is not const because it is handed on to the candidates'
    // attack points.
    AICharacterBase* FindTarget(AICharacterBase& attacker, const TypeSet& excluded) const;
    void BuildingFindNearestTarget(AICharacterBase& attacker, int attack_range, float& min_distance_sqr,
                                   AICharacterBase*& min_distance_ai, const TypeSet& excluded) const;
    AICharacterBase* FindBushTarget(AICharacterBase& bush) const;
    AICharacterBase* FindEnemyBuilding(const Grid& centre, int range) const;
    UnitList<AICharacterBase> FindRangeTargetList(AICharacterBase& target, int range,
                                                  engine::Vector3 origin) const;
    UnitList<AICharacterBase> FindRangeTargetListLandMine(AICharacterBase& mine, int range) const;
    UnitsByType FindMovingAttackMeEnemies(AICharacterBase& me) const;
    UnitsByRange& FindOccupyingMyAtkPointEnemies(AICharacterBase& me);
    void RecycleOccupyingAtkPointEnemyList();

    bool IsGridCanPlaceTomb(const Grid& grid) const;
    Grid* FindNearestPlaceTombGrid(AICharacterBase& ai);

  private:
    const UnitList<AICharacterTroop>& OpponentsOf(const AICharacterBase& unit) const;

    const Battle& m_battle;
    // Set when a cell is given out for a tombstone; these methods never clear it.
    std::vector<bool> m_tomb_data;  // by cell: carries a tombstone
    // The answer to the last call of FindOccupyingMyAtkPointEnemies, valid until the next call or
    // a recycle.
    UnitsByRange m_occupying_atk_point_enemies;
    // Emptied lists from earlier answers, waiting to be filled again.
    std::vector<UnitList<AICharacterBase>> m_ai_list_pool;
};

}  // namespace game
