/*
 * Checks the field of 100 by 100 cells and the slots around a target from which attackers strike.
 * The Field tests turn places into cells and back, and follow obstacles from the cells into the
 * path graph, which takes them over when a frame runs. The AttackPoints tests let units reserve,
 * take and give back slots through Take and the units' FreeAttackPoint. A changed obstacle needs a
 * frame before IsWalkable is asked again, and a ring of slots is built when somebody first asks
 * for it.
 */
#include <bit>
#include <cmath>

#include "battle/data/rts_battle_util.h"
#include "field_test.h"
#include "platform/paths/grid_graph.h"

namespace game {
namespace {

using engine::Vector3;

class Field : public FieldTest {};

TEST_F(Field, FindsTheCellUnderAPlace) {
    const auto map = NewField();
    // The bits are compared because even the smallest change of the unit would move the edges of
    // cells. The value is about 0.992, so 100 cells measure about 99.2.
    EXPECT_EQ(std::bit_cast<uint32_t>(AStarMap::GridUnit), 0x3F7DF3B7u);
    // An id is 1000 times x plus y, both counted from 1. For (50, 20), 50 / 0.992 = 50.4 and 20 /
    // 0.992 = 20.2 round up to 51 and 21, hence 51021. Rounding up gives a cell its far edge
    // (0.992 is still in 1001) and leaves 0 outside the field.
    const struct {
        float x, z;
        int id;  // 0: no cell
    } cases[] = {
        {0.5f, 0.5f, 1001}, {50, 20, 51021},        {0.992f, 0.992f, 1001},    {0, 5, 0},     {1, 1, 2002},
        {99.3f, 1, 0},      {99.2f, 99.2f, 100100}, {31.248f, 15.376f, 32016}, {5, -0.1f, 0}, {5, -1e30f, 0},
        {NAN, 5, 0},        {5, INFINITY, 0},
    };
    for (const auto& [x, z, id] : cases) {
        EXPECT_EQ(RTSBattleUtil::GetPositionId({x, 3, z}), id) << x << " " << z;
        // The map has to agree with the static helper: null where the id is 0. The height of 3
        // plays no part in either.
        const Grid* cell = map->GetGridByPosition({x, 3, z});
        EXPECT_EQ(cell ? cell->grid_id : 0, id) << x << " " << z;
    }
    // ASSERT ends the test at the first cell that fails the round trip, instead of reporting up to
    // 10000 of them.
    for (int x = 1; x <= 100; ++x)
        for (int y = 1; y <= 100; ++y)
            ASSERT_EQ(map->GetGridByPosition(map->GetGrid(x, y)->Pos), map->GetGrid(x, y));
    for (auto [x, y] : {std::pair(0, 5), {5, 0}, {101, 1}, {1, 101}, {-1, -1}})
        EXPECT_EQ(map->GetGrid(x, y), nullptr);
    // 3205 splits into x = 3 and y = 205, which is past the last row. The answer is the zero
    // vector, a place that belongs to no cell.
    EXPECT_EQ(RTSBattleUtil::GetPosition(3205), Vector3());
    // Coord2Id takes coordinates counted in cells and cuts off the fraction: 32.9 and 16.7 become
    // 32 and 16.
    EXPECT_EQ(RTSBattleUtil::Coord2Id(32.9f, 16.7f), 32016);
    // Neither number fits an int, and C++ leaves such a conversion undefined, so they must be
    // turned away before it.
    EXPECT_EQ(RTSBattleUtil::Coord2Id(1e30f, NAN), 0);
}

TEST_F(Field, ObstaclesReachTheGraphWithTheNextSearch) {
    // NewField shifts a graph of 103 by (103 - 100) / 2 = 1 cell, so the first string lies outside
    // the field and the second under y = 1.
    const auto map = NewField(103, {std::string(103, '.'), std::string(103, '#')});  // cell row 1 is blocked
    Grid &wall = *map->GetGrid(3, 3), &drum = *map->GetGrid(100, 100);
    wall.IsObstacle = drum.IsObstacle = drum.IsOilDrum = true;
    // The flags on the cell don't block by themselves; the graph still holds the old state until
    // the next frame.
    EXPECT_TRUE(map->IsWalkable(&wall, 1));
    Frames(1);
    const struct {
        const Grid* cell;
        // Mask 5 contains the bit of mask 1 and one more, which opens cells with an oil drum. An
        // obstacle without a drum stops both.
        bool on_foot, in_tank;
    } cases[] = {
        {&wall, false, false},
        {&drum, false, true},
        {map->GetGrid(4, 3), true, true},
        {nullptr, false, false},
        {map->GetGrid(4, 1), false, false},
    };
    for (const auto& [cell, on_foot, in_tank] : cases) {
        EXPECT_EQ(map->IsWalkable(cell, 1), on_foot);
        EXPECT_EQ(map->IsWalkable(cell, 5), in_tank);
    }
    // The null entry is passed over. IsObstacle falls at once, while IsDirty marks the cell until
    // a frame has carried the change into the graph.
    map->SetGridWalkable({&wall, nullptr, &drum});
    EXPECT_FALSE(wall.IsObstacle);
    EXPECT_TRUE(wall.IsDirty);
    EXPECT_FALSE(map->IsWalkable(&wall, 1));
    Frames(1);
    EXPECT_FALSE(wall.IsDirty);
    EXPECT_TRUE(map->IsWalkable(&wall, 1));
    EXPECT_TRUE(map->IsWalkable(&drum, 1));
}

TEST_F(Field, WithoutAGraphThatHoldsItNobodyWalks) {
    const engine::LogCapture log;
    AStarMap map;
    // No graph exists yet, so Init fails. The cells are kept all the same, and GetGrid answers
    // below.
    EXPECT_FALSE(map.Init(AStarMap::NewGridArray(), 0, 0));
    // A graph of 60 can't cover 100 cells. NewField hands out the map although its Init fails.
    const auto small = NewField(60);
    for (const AStarMap* field : {&map, small.get()}) {
        ASSERT_NE(field->GetGrid(1, 1), nullptr);
        // Mask -1 has every bit set, so a missing bit can't be the reason for the refusal.
        EXPECT_FALSE(field->IsWalkable(field->GetGrid(1, 1), -1));
        EXPECT_EQ(field->OffsetWidth(), 0);
    }
    Frames(1);
    // One message for each of the two maps; the frame adds none.
    EXPECT_EQ(log.Count("no unit can walk"), 2);
    EXPECT_FALSE(AStarMap().Init({}, 0, 0));
}

class AttackPoints : public FieldTest {
  protected:
    // Rings are kept by attack range. One that hasn't been built counts as 0, and asking here
    // doesn't build it.
    size_t RingSize(const StandingUnit& target, int range) {
        const auto ring = target.points->GetAttackPointDic().find(range);
        return ring == target.points->GetAttackPointDic().end() ? 0 : ring->second.size();
    }
    // Reserving comes first and counts the attacker as on its way. The slot is kept in held
    // because FreeAttackPoint needs it to give both slot and reservation back.
    AttackPoint* Take(StandingUnit& target, StandingUnit& attacker) {
        target.points->ReserveAttackPoint(attacker.range);
        return attacker.held = target.points->GetAttackPoint(attacker);
    }
};

TEST_F(AttackPoints, LieAroundTheTarget) {
    const auto map = NewField();
    // Range 0 gets as many slots as range 1, which fits the max(1, range) in the check of the
    // distance below.
    const struct {
        float x, z;
        int range;
        size_t slots;
    } cases[] = {{50, 50, 1, 10}, {50, 50, 0, 10}, {50, 50, 2, 15}};
    for (const auto& [x, z, range, slots] : cases) {
        StandingUnit &target = NewUnit(map, x, z), &attacker = NewUnit(map, 40, 40);
        attacker.range = range;
        EXPECT_TRUE(target.points->HasAttackPoint(attacker));
        EXPECT_EQ(RingSize(target, range), slots) << range;
        for (const auto& point : target.points->GetAttackPointDic().find(range)->second) {
            const Vector3 away = point->Pos - target.GetTransform().Position();
            // The larger of the two axes counts, so a ring is square. For range 2 a slot lies more
            // than 0.5 and at most 2.5 cells from the middle, with 0.001 to spare for rounding.
            const float cells = std::max(std::fabs(away.x), std::fabs(away.z)) / AStarMap::GridUnit;
            EXPECT_LE(cells, static_cast<float>(std::max(1, range)) + 0.501f);
            EXPECT_GT(cells, 0.5f);
        }
    }
    // On the edge the ring has a gap; absurd ranges have none.
    StandingUnit &cornered = NewUnit(map, 1, 1), &attacker = NewUnit(map, 40, 40);
    attacker.range = 2;
    cornered.points->HasAttackPoint(attacker);
    EXPECT_GT(RingSize(cornered, 2), 0u);
    EXPECT_LT(RingSize(cornered, 2), 15u);
    for (int range : {2'000'000'000, 5000}) {
        attacker.range = range;
        EXPECT_EQ(cornered.points->GetAttackPoint(attacker), nullptr);
    }
}

TEST_F(AttackPoints, ComeWithTheTargetThatEntersTheField) {
    const auto map = NewField();
    StandingUnit &target = NewUnit(map, -10, 50), &attacker = NewUnit(map, 40, 50);
    EXPECT_FALSE(target.points->HasAttackPoint(attacker));
    EXPECT_EQ(Take(target, attacker), nullptr);
    // This place is in world units, not cells. The move is longer than half a unit, so the unit
    // asks for a new ring.
    target.GetTransform().SetPosition({20, 0, 50});
    EXPECT_TRUE(target.points->HasAttackPoint(attacker));
    EXPECT_EQ(RingSize(target, 1), 10u);
}

TEST_F(AttackPoints, AreGivenOutNearestFirstAndSharedWhenAllAreTaken) {
    const auto map = NewField();
    StandingUnit& target = NewUnit(map, 50, 50);
    std::vector<StandingUnit*> attackers;
    float last = 0;
    for (int i = 0; i < 10; ++i) {
        // All attackers stand on one spot, so the distances can be compared: each slot must be at
        // least as far away as the one before.
        attackers.push_back(&NewUnit(map, 30, 47));
        ASSERT_TRUE(target.points->HasAttackPoint(*attackers[0]));
        const float distance =
            (Take(target, *attackers.back())->Pos - attackers.back()->GetTransform().Position()).Length();
        EXPECT_GE(distance, last);
        last = distance;
    }
    StandingUnit& late = NewUnit(map, 30, 47);
    EXPECT_FALSE(target.points->HasAttackPoint(late));
    // With all 10 slots taken the late one shares the nearest place. It gets a point of its own
    // there, which is why the ring grows to 11.
    EXPECT_EQ(Take(target, late)->Pos, attackers[0]->held->Pos);
    EXPECT_EQ(RingSize(target, 1), 11u);

    // Moved: the ring is laid out anew, and everybody has given back.
    target.GetTransform().SetPosition({20, 0, 20});
    EXPECT_FALSE(target.points->HasAttackPoint(late));  // as many are on their way as there are slots
    target.points->ClearAttackPoint(1);
    EXPECT_EQ(late.held, nullptr);
    EXPECT_EQ(attackers[3]->held, nullptr);
    EXPECT_EQ(target.points->GetLastGenPointPos(1), FieldUnit::InvalidPos);
    EXPECT_TRUE(target.points->HasAttackPoint(late));
    EXPECT_EQ(RingSize(target, 1), 10u);

    // A slot whose holder is gone is free; a target that is gone leaves nobody with a slot.
    Take(target, *attackers[0]);
    // The place is copied before the holder is destroyed, since held goes with it. The late unit
    // stands where the holder stood, so the same slot is its nearest.
    const Vector3 place = attackers[0]->held->Pos;
    engine::Scene::DestroyNow(&attackers[0]->Owner());
    EXPECT_EQ(Take(target, late)->Pos, place);
    engine::Scene::DestroyNow(&target.Owner());
    Frames(1);
    EXPECT_EQ(late.held, nullptr);
}

TEST_F(AttackPoints, LieWhereTheAttackerCanStand) {
    const auto map = NewField();
    // The block reaches 10 cells to each side of the target, far beyond a ring of range 1, so each
    // slot lies on a drum. The mask of the attacker then decides whether there is a slot at all.
    for (int x = 40; x <= 60; ++x)
        for (int y = 40; y <= 60; ++y)
            map->GetGrid(x, y)->IsObstacle = map->GetGrid(x, y)->IsOilDrum = true;
    Frames(1);
    StandingUnit &target = NewUnit(map, 50, 50), &soldier = NewUnit(map, 30, 50),
                 &tank = NewUnit(map, 30, 50);
    tank.mask = 5;
    EXPECT_FALSE(target.points->HasAttackPoint(soldier));
    EXPECT_EQ(target.points->GetAttackPoint(soldier), nullptr);
    EXPECT_TRUE(target.points->HasAttackPoint(tank));
}

}  // namespace
}  // namespace game
