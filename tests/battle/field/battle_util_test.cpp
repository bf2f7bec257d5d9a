/*
 * Checks the geometry of fights: distances from a place to the rectangle a unit covers, circles
 * and segments that meet, rings of cells, and the sorting of units into kinds. Places are given in
 * cells, with whole numbers for the middle of a cell, and turned into world units by NewUnit or by
 * the test itself. The fixture makes one open field that the units of a test share.
 */
#include "battle/field/battle_util.h"

#include <cmath>

#include "field_test.h"

namespace game {
namespace {

using engine::Vector3;
using enum EnumAICharacterType;

class Geometry : public FieldTest {
  protected:
    std::shared_ptr<AStarMap> map = NewField();
};

TEST_F(Geometry, DistancesRunFromThePlaceToTheFootprint) {
    StandingUnit& target = NewUnit(map, 50, 50);
    // The distance is the sum of both axes, each less half the footprint. From (53, 54) to a
    // target of 4 by 2 at (50, 50) that is 3 - 2 = 1 and 4 - 1 = 3, together 4. Inside the
    // footprint it is 0.
    const struct {
        float x, z;
        int width, height;
        float cells;
    } cases[] = {
        {50, 50, 1, 1, 0},       {50.5f, 49.6f, 1, 1, 0},  {48, 50, 1, 1, 1.5f},
        {51.5f, 48.5f, 1, 1, 2}, {53, 54, 4, 2, 1 + 3.0f}, {50, 45, 4, 2, 4},
    };
    for (const auto& at : cases) {
        StandingUnit& attacker = NewUnit(map, at.x, at.z);
        target.width = at.width;
        target.height = at.height;
        EXPECT_NEAR(BattleUtil::GetAttackPointGridDistance(attacker, target), at.cells, 1e-4f) << at.x;
        // The range is tried just above and just below the distance. At distance 0 the lower one
        // is negative and must reach nothing.
        EXPECT_TRUE(BattleUtil::IsTargetInRange(attacker, target, at.cells + 0.01f));
        EXPECT_FALSE(BattleUtil::IsTargetInRange(attacker, target, at.cells - 0.01f));
    }
    // A tower measures to its own walls.
    StandingUnit& tower = NewUnit(map, 40, 50);
    // The middles are 10 cells apart and half of the tower's width is 4.5, which leaves 5.5. The
    // half cell of the target is not taken off.
    tower.type = Tower;
    tower.width = 9;
    target.width = target.height = 1;
    EXPECT_NEAR(BattleUtil::GetSqrDistanceBetweenAttackerAndTarget(tower, target),
                std::pow(5.5f * AStarMap::GridUnit, 2), 1e-3f);
}

TEST_F(Geometry, CirclesTouchFootprints) {
    StandingUnit& unit = NewUnit(map, 50, 50);
    unit.width = 3;
    // The footprint reaches 1.5 cells along x and 0.5 along z. At 53.4 the gap is 3.4 - 1.5 = 1.9,
    // within range 2; at 53.6 it is 2.1. Off the corner, gaps of 0.7 and 0.7 make 0.99, and 0.8
    // and 0.8 make 1.13.
    const struct {
        float x, z;
        int range;
        bool touches;
    } cases[] = {
        {50, 50, 0, true},       {53.4f, 50, 2, true},     {53.6f, 50, 2, false},
        {52.2f, 51.2f, 1, true}, {52.3f, 51.3f, 1, false},  // off the corner the way is straight
        {50, 50, -1, false},     {NAN, 50, 5, false},
    };
    for (const auto& [x, z, range, touches] : cases) {
        // The centre hangs at height 7 to show that height doesn't count.
        const Vector3 center = Vector3(x - 0.5f, 7, z - 0.5f) * AStarMap::GridUnit;
        EXPECT_EQ(BattleUtil::IsCircleIntersectRect(center, range, unit), touches) << x << " " << range;
    }
}

TEST_F(Geometry, RingsOfCellsBeginAboveAndGoRound) {
    // Writes the ids in the order of the list, so the checks below hold the order as well as the
    // cells.
    auto ring = [&](int range, int x, int y) {
        std::string cells;
        for (const Grid* cell : BattleUtil::GenerateGridByRange(range, *map, *map->GetGrid(x, y)))
            cells += std::to_string(cell->grid_id) + " ";
        return cells;
    };
    EXPECT_EQ(ring(0, 10, 10), "10010 ");
    // A ring holds the cells whose steps along x and y add up to the range, 4 for range 1 and 8
    // for range 2. It begins at the smaller y and goes on towards the smaller x.
    EXPECT_EQ(ring(1, 10, 10), "10009 9010 10011 11010 ");
    EXPECT_EQ(ring(2, 10, 10), "10008 9009 8010 9011 10012 11011 12010 11009 ");
    // Cells outside the field are left out, so a ring in the corner is shorter and holds no null.
    EXPECT_EQ(ring(1, 1, 1), "1002 2001 ");
    EXPECT_EQ(ring(-1, 10, 10), "");
    // No cell of so wide a ring is on the field, and the call has to return without walking round
    // it.
    EXPECT_EQ(ring(2'000'000'000, 10, 10), "");

    StandingUnit& building = NewUnit(map, 20, 20);
    building.width = building.height = 3;
    // Steps to the nearest cell of the 3 by 3 footprint: 5 - 1 = 4 along x and 2 - 1 = 1 along y.
    EXPECT_EQ(BattleUtil::GetGridDistance(map->GetGrid(25, 18), building), 5);
    // Without a cell the answer is a large number, so the unit simply counts as far away.
    EXPECT_EQ(BattleUtil::GetGridDistance(nullptr, building), 10000);
    building.width = 1;
    std::string border;
    // A border one cell wide names its cells more than once, so whoever uses the list can't count
    // on distinct cells.
    for (const Grid* cell : building.GetFootprint().OuterGridList(map.get()))
        border += std::to_string(cell->y) + " ";
    EXPECT_EQ(border, "19 20 21 20 19 ");  // down and back
}

TEST_F(Geometry, KnowsTheKindsOfUnits) {
    const engine::LogCapture log;
    EXPECT_EQ(BattleUtil::GetAICharacterTypeByBuildingType(2), LandMine);
    // An unknown number becomes a tower and leaves a message in the log.
    EXPECT_EQ(BattleUtil::GetAICharacterTypeByBuildingType(9), Tower);
    EXPECT_EQ(BattleUtil::GetAICharacterTypeByBuildingType(-1), Tower);
    EXPECT_TRUE(log.Contains("erro building type: 9"));
    // TroopEnd closes the range of troops and is not one itself. The value 0 is neither troop nor
    // structure.
    for (auto [type, troop, structure] : {std::tuple(Solider, true, false),
                                          {ArmoredVehicle, true, false},
                                          {TroopEnd, false, false},
                                          {Tower, false, true},
                                          {LandMine, false, true},
                                          {EnumAICharacterType(0), false, false}}) {
        EXPECT_EQ(BattleUtil::IsTroopType(type), troop);
        EXPECT_EQ(BattleUtil::IsBuildingType(type), structure);
    }
    using enum EnumTreeExplodeShakeDirection;
    // The signs of x and z pick the direction. A difference of 0 in both falls to Left, so equal
    // places get an answer too.
    for (auto [x, z, direction] : {std::tuple(0, 0, Left), {1, -1, Down}, {-1, -1, Right}, {-1, 1, Up}})
        EXPECT_EQ(BattleUtil::GetDiretion({}, Vector3(static_cast<float>(x), 0, static_cast<float>(z))),
                  direction);
}

TEST_F(Geometry, SegmentsMeetCircles) {
    // The circle has radius 2 around the origin. The segment from 3 to 9 misses it although its
    // line runs through the middle; one end inside is enough, and so is a segment of no length
    // that lies inside.
    const struct {
        Vector3 start, end;
        bool meets;
    } cases[] = {
        {{-5, 0, 1}, {5, 0, 1}, true}, {{-5, 0, 3}, {5, 0, 3}, false}, {{3, 0, 0}, {9, 0, 0}, false},
        {{1, 0, 0}, {9, 0, 0}, true},  {{9, 0, 0}, {1, 0, 0}, true},   {{1, 0, 0}, {1, 0, 0}, true},
    };
    for (const auto& [start, end, meets] : cases)
        EXPECT_EQ(BattleUtil::IntersectCircle({}, 2, start, end), meets) << start.x << " " << end.x;
}

}  // namespace
}  // namespace game
