/*
 * Checks single rules of the units by calling their methods directly instead of playing a battle.
 * The fixture opens a field with one unmoving unit per side in far corners and sets the battle to
 * its Start state. Each test then adds units of its own, gives them values and reads the result
 * right after the call. Only the test of spreading attackers steps frames; the others rely on
 * nothing happening between two calls.
 */
#include "battle/field/attack_point.h"
#include "battle/fighting_test.h"
#include "battle/reserve/ai_character_tower.h"
#include "battle/skills/troop_shield.h"
#include "battle/units/ai_character_solider.h"

namespace game {
namespace {

using State = EnumAICharacterState;
using Kind = EnumAICharacterType;

class UnitRulesTest : public FightingTest {
  protected:
    UnitRulesTest() {
        // Far from what the tests look at, so that the battle goes on.
        Open({{0, 100000, EnumCommanderType::Fighter, 1, 1, 0}}, {{1, 95, 95}}, {{1, 5, 95}});
        Now().SetBattleState(EnumBattleState::Start);
    }
    // Stands and only does what the test says.
    AICharacterSolider& Soldier(bool is_attacker, float x, float z, float speed = 3) {
        auto& unit = NewUnit<AICharacterSolider>(Kind::Solider, is_attacker, x, z);
        // Set before Init(), so that Init() already finds the speed.
        unit.values.move_speed = speed;
        unit.Init();
        return unit;
    }
};

// Every name is followed by a space, the last one too, so the expected texts end with one. A
// missing cell would show as "-" instead of being left out.
std::string Names(const std::vector<Grid*>& cells) {
    std::string names;
    for (const Grid* cell : cells)
        names += cell ? std::to_string(cell->x) + "," + std::to_string(cell->y) + " " : "- ";
    return names;
}

TEST_F(UnitRulesTest, FootprintsListTheirCells) {
    // An odd size has its middle on a cell and an even one between two: 3 wide at 10 covers 9 to
    // 11, 2 wide at 10.5 covers 10 and 11. The full list goes row by row. The border starts at the
    // lowest corner, goes up, across and back down. On a strip one cell wide it returns over the
    // same cells, so 10,10 and 10,9 come twice, and users of the border can't count on distinct
    // cells.
    const struct {
        int width, height;
        float x, z;
        const char *all, *border;
    } cases[] = {
        {1, 1, 10, 10, "10,10 ", "10,10 "},
        {1, 3, 10, 10, "10,9 10,10 10,11 ", "10,9 10,10 10,11 10,10 10,9 "},
        {2, 2, 10.5f, 10.5f, "10,10 11,10 10,11 11,11 ", "10,10 10,11 11,11 11,10 "},
        {3, 2, 10, 10.5f, "9,10 10,10 11,10 9,11 10,11 11,11 ", "9,10 9,11 10,11 11,11 11,10 10,10 "},
    };
    for (const auto& one : cases) {
        auto& unit = NewUnit<AICharacterBase>(Kind::Building, false, one.x, one.z);
        unit.values.width = one.width;
        unit.values.height = one.height;
        EXPECT_EQ(Names(unit.GetOccupiedGridList()), one.all);
        EXPECT_EQ(Names(unit.GetOuterGridList()), one.border);
    }
}

TEST_F(UnitRulesTest, DamageDependsOnTheKindOfTarget) {
    auto& attacker = Soldier(true, 10, 10);
    // Counters are in ten-thousandths, and 101 shows that fractions are dropped, not rounded:
    // against a tank 101 * 5000 / 10000 = 50.5 gives 50, against a rocket 90.9 gives 90.
    attacker.values.attack = 101;
    attacker.values.troop_counter = {10000, 5000, 20000, 9000};
    attacker.values.building_counter = {7000, 8000, 3000, 15000};
    // Armoured vehicles share the counter of tanks. Walls and plain buildings take the full 101,
    // so the building counters matter only for the towers below.
    const std::pair<Kind, int> cases[] = {
        {Kind::Solider, 101}, {Kind::Rider, 101},    {Kind::Tank, 50},
        {Kind::Plane, 202},   {Kind::Rocket, 90},    {Kind::ArmoredVehicle, 50},
        {Kind::Wall, 101},    {Kind::Building, 101}, {Kind{}, 101}};
    for (const auto& [kind, damage] : cases)
        EXPECT_EQ(attacker.DamageCalculation(&NewUnit<AICharacterBase>(kind, false, 12, 10)), damage)
            << static_cast<int>(kind);
    auto& tower = NewUnit<AICharacterTower>(Kind::Tower, false, 12, 10);
    // For a tower its own type picks the counter, so one tower is enough and is merely given a new
    // type: 70.7, 80.8, 30.3 and 151.5, each cut to a whole number.
    for (const auto& [type, damage] : {std::pair(EnumAIBuildingType::SoliderTower, 70),
                                       {EnumAIBuildingType::TankTower, 80},
                                       {EnumAIBuildingType::PlaneTower, 30},
                                       {EnumAIBuildingType::GeneralTower2, 151}}) {
        tower.SetTowerType(type);
        EXPECT_EQ(attacker.DamageCalculation(&tower), damage);
    }
}

TEST_F(UnitRulesTest, HitsHealsAndShieldsChangeThePoints) {
    auto& unit = Soldier(false, 10, 10);
    auto& enemy = Soldier(true, 12, 10);
    const auto hit = [&](int damage) {
        unit.OnAttacked(damage, EnumAttackType::None, nullptr, {}, &enemy);
        return unit.GetCurrentHP();
    };
    EXPECT_EQ(hit(300), 700);
    unit.OnHeal(200);
    EXPECT_EQ(unit.GetCurrentHP(), 900);
    // The unit began with 1000 points, and healing stops there: 900 + 200 doesn't become 1100.
    unit.OnHeal(200);
    EXPECT_EQ(unit.GetCurrentHP(), 1000);

    // The shield swallows the hit of 30 and has 20 left. A hit of 20 only equals the rest, yet it
    // already breaks the shield.
    const auto shield = std::make_shared<RTSTroopShiled>(50);
    unit.AddShield(shield);
    EXPECT_EQ(hit(30), 1000);
    // An equal shield isn't the same shield: only the very object that was added can be taken off
    // again.
    unit.RemoveShield(std::make_shared<RTSTroopShiled>(50));  // somebody else's
    EXPECT_EQ(unit.GetShield(), shield);
    EXPECT_EQ(hit(20), 980);  // the breaking hit goes through whole
    EXPECT_FALSE(unit.GetShield());

    // Blows in return take the strength, not the life.
    unit.OnCounterAttack(5000, EnumAttackType::Bullet);
    EXPECT_EQ(unit.GetCurrentHP(), 0);
    EXPECT_EQ(unit.values.attack, 0);
    EXPECT_FALSE(unit.IsDead());
    // A blow without damage is enough to notice that no points are left. From then on the unit
    // stays dead, and setting another state doesn't bring it back.
    hit(0);
    EXPECT_TRUE(unit.IsDead());
    unit.SetCurState(State::Idle);
    EXPECT_TRUE(unit.IsDead());

    enemy.IsInvincible = true;
    enemy.OnAttacked(5000, EnumAttackType::Bullet, nullptr, {}, &unit);
    EXPECT_EQ(enemy.GetCurrentHP(), 1000);
}

TEST_F(UnitRulesTest, TargetsSpreadTheirAttackers) {
    auto& target = Soldier(false, 50, 50);
    // The last two come from nearly the same direction, so they would want the same place if the
    // target didn't keep them apart.
    AICharacterSolider* attackers[] = {&Soldier(true, 55, 55), &Soldier(true, 45, 55),
                                       &Soldier(true, 46, 56)};
    for (AICharacterSolider* attacker : attackers)
        attacker->SetAttackTarget(&target);
    Frames(1);
    std::set<AttackPoint*> points;
    for (const AICharacterSolider* attacker : attackers) {
        ASSERT_TRUE(attacker->GetOccupiedAttackPoint());
        points.insert(attacker->GetOccupiedAttackPoint());
        EXPECT_LT((attacker->GetMoveToPos() - attacker->GetOccupiedAttackPoint()->Pos).Length(),
                  AStarMap::GridUnit);
        EXPECT_LT((attacker->GetMoveToPos() - target.GetTransform().Position()).Length(),
                  3 * AStarMap::GridUnit);
    }
    EXPECT_EQ(points.size(), 3U);

    // Half a cell is too little for new places; more is not. A newcomer shares the new ring with the others.
    const engine::Vector3 first = attackers[0]->GetOccupiedAttackPoint()->Pos;
    target.GetTransform().SetPosition(Cells(50.4f, 50));
    // This one asks for a place while the target is only 0.4 cells off, which must not move the
    // places already given out.
    Soldier(true, 55, 45).SetAttackTarget(&target);
    Frames(1);
    EXPECT_EQ(attackers[0]->GetOccupiedAttackPoint()->Pos, first);
    target.GetTransform().SetPosition(Cells(60, 50));
    // After a jump of ten cells the places have to lie around the new position, or the newcomer
    // would walk to where the target used to be.
    auto& newcomer = Soldier(true, 62, 62);
    newcomer.SetAttackTarget(&target);
    Frames(1);
    EXPECT_LT((newcomer.GetOccupiedAttackPoint()->Pos - Cells(60, 50)).Length(), 3 * AStarMap::GridUnit);

    // Who dies frees the places around it, and is forgotten at the next look.
    target.TestSetCurHP(0);
    target.CheckDie(nullptr);
    // No frame runs between the death and these checks, so the places have to be free at once.
    for (AICharacterSolider* attacker : attackers) {
        EXPECT_FALSE(attacker->GetOccupiedAttackPoint());
        EXPECT_FALSE(attacker->HasAttackTarget());
        EXPECT_FALSE(attacker->HasForceMoveTarget());
    }
}

TEST_F(UnitRulesTest, TargetOutOfReachIsGivenUpAtTheFifthLook) {
    auto& unit = Soldier(true, 10, 10);
    auto& target = Soldier(false, 40, 40);
    unit.SetAttackTarget(&target);
    for (int i = 0; i < 4; ++i)
        unit.SearchTarget();
    EXPECT_EQ(unit.GetAttackTarget(), &target);
    unit.SetCurState(State::Move);  // begins the count anew
    unit.SetCurState(State::Idle);
    // Together with the first four these make eight looks, and the target is still kept. That
    // shows the count began again, as only five in a row give it up.
    for (int i = 0; i < 4; ++i)
        unit.SearchTarget();
    EXPECT_EQ(unit.GetAttackTarget(), &target);
    unit.SearchTarget();
    EXPECT_EQ(unit.GetAttackTarget(), nullptr);
}

TEST_F(UnitRulesTest, TauntedUnitsFollowTheLastTaunter) {
    auto& unit = Soldier(false, 10, 10);
    auto& first = Soldier(true, 12, 10);
    auto& second = Soldier(true, 12, 12);
    unit.Taunted(&first);
    unit.Taunted(&second);
    // The first taunter has been replaced, so its cancelling must not release the unit from the
    // second.
    unit.CancelTaunted(&first);
    EXPECT_EQ(unit.GetAttackTarget(), &second);
    unit.CancelTaunted(&second);
    EXPECT_EQ(unit.GetAttackTarget(), nullptr);
    EXPECT_EQ(unit.GetCurState(), State::Idle);
}

}  // namespace
}  // namespace game
