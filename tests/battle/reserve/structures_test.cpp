/*
 * Plays battles around towers, mines, drums, plants and buildings and checks what they do to
 * troops and what is left of them. Most tests open a battle with one soldier at (20, 20) that
 * neither moves nor strikes, add structures at chosen distances, and read the damage from Lost. A
 * structure gets its values and child objects first and Init after that, then frames run until
 * something happens. The last tests feed in rows and sizes at the limits of int.
 */
#include <algorithm>
#include <limits>

#include "battle/data/rts_battle_game_data.h"
#include "battle/data/rts_battle_level.h"
#include "battle/field/battle_util.h"
#include "battle/fighting_test.h"
#include "battle/reserve/ai_character_building.h"
#include "battle/reserve/ai_character_bush.h"
#include "battle/reserve/ai_character_land_mine.h"
#include "battle/reserve/ai_character_oil_drum.h"
#include "battle/reserve/ai_character_tower.h"
#include "own_process.h"
#include "platform/drawing/renderer.h"
#include "ui/api/zrui.h"

namespace game {
namespace {

using State = EnumAICharacterState;
using Kind = EnumAICharacterType;

class StructuresTest : public FightingTest {
  protected:
    // A defender's tower with one shot every 5 seconds, so that a short test sees a single hit.
    // Init is left to the caller, who may still change values or add muzzles and guns.
    AICharacterTower& Tower(EnumAIBuildingType type, float x, float z, int range = 10) {
        auto& tower = NewUnit<AICharacterTower>(Kind::Tower, false, x, z);
        tower.SetTowerType(type);
        tower.values.attack_range = range;
        tower.values.attack_interval = 5;
        tower.values.attack_continue_times = 1;
        return tower;
    }
    // Counts direct children of a node below battle_root. The node has to exist, since the result
    // of Find is used unchecked.
    size_t Count(const char* name, const char* parent) const {
        const engine::Transform* root = m_scene->GetTransform().Find(std::string("battle_root/") + parent);
        const auto children = root->Children();
        return static_cast<size_t>(std::count_if(children.begin(), children.end(),
                                                 [&](const auto* one) { return one->Owner().name == name; }));
    }
};

TEST_F(StructuresTest, TowerFiresInBurstsOneHitAVolley) {
    OpenBefore(20, 20);
    auto& tower = Tower(EnumAIBuildingType::TankTower, 25, 20);
    // Three muzzles, yet each volley may cost the target 100 and not 300.
    for (int i = 0; i < 3; ++i)
        engine::SceneObject::Create("Gun_muzzle", &tower.GetTransform());
    tower.values.attack_continue_interval = 0.5f;
    // Two volleys half a second apart make a burst, then the 5 seconds of the interval begin.
    // Hence 100, then 200, and no more for now.
    tower.values.attack_continue_times = 2;
    tower.Init();
    ASSERT_TRUE(FramesUntil([&] { return Lost() > 0; }));
    EXPECT_EQ(Lost(), 100);
    Frames(10);
    EXPECT_EQ(Lost(), 200);
    // The palsy is counted: added twice and taken away once it still holds, and the tower stays
    // silent for 100 frames. The second ReduceInPalsy frees it. Its interval has long run out by
    // then, so it fires within 3 frames.
    tower.AddInPalsy();
    tower.AddInPalsy();
    tower.ReduceInPalsy();
    Frames(100);
    EXPECT_EQ(Lost(), 200);
    tower.ReduceInPalsy();
    Frames(3);
    EXPECT_EQ(Lost(), 300);
}

TEST_F(StructuresTest, MinesExplodeUnderTroopsNearBy) {
    OpenBefore(20, 20);
    auto& mine = NewUnit<AICharacterLandMine>(Kind::LandMine, false, 22, 20);
    // The soldier is 2 cells away, inside the 3 cells of the blast. The other mine is 20 cells off
    // and has to stay whole.
    mine.values.scope_damage_range = 3;
    mine.Init();
    auto& far_mine = NewUnit<AICharacterLandMine>(Kind::LandMine, false, 40, 20);
    far_mine.Init();
    Frames(3);
    EXPECT_TRUE(mine.IsDead());
    EXPECT_FALSE(far_mine.IsDead());
    EXPECT_EQ(Lost(), 100);
}

TEST_F(StructuresTest, OilDrumsWaitForTanks) {
    OpenBefore(20, 20);
    auto& drum = NewUnit<AICharacterOilDrum>(Kind::OilDrum, false, 22, 20);
    drum.Init();
    Frames(5);
    // A soldier on foot 2 cells away doesn't set the drum off. The same unit turned into a tank
    // does, so its kind alone makes the difference.
    EXPECT_EQ(drum.GetCurState(), State::Idle);
    Own()->SetCharacterType(Kind::Tank);
    Frames(5);
    EXPECT_TRUE(drum.IsDead());
    // The burnt one takes its name and place.
    const engine::Transform* burnt = ZRUI::FindTrans(&m_scene->GetTransform(), "burnt_drum");
    ASSERT_TRUE(burnt);
    // The burnt model hangs below a new object that carries the name of the drum, so a search by
    // name still finds something there.
    EXPECT_EQ(burnt->Parent()->Owner().name, drum.Owner().name);
    EXPECT_EQ(burnt->Position(), drum.GetTransform().Position());
}

TEST_F(StructuresTest, TreesSwayAwayFromExplosions) {
    OpenBefore(20, 20);
    m_battle->BattleConfig->tree_shake_range = 5;
    // The curves below hold 2 at all times, and 2 * 0.5 = 1 is the size of the sway that the
    // checks expect, whatever the moment.
    m_battle->BattleConfig->tree_shake_curve_y_ratio = 0.5f;
    auto& tree = NewUnit<AICharacterBush>(Kind::Bush, false, 50, 50);
    auto* renderer = tree.Owner().Add<engine::MeshRenderer>();
    renderer->SetMaterial(engine::Material::Create(nullptr));
    engine::AnimationCurve two;
    two.AddKey({0, 2});
    two.AddKey({1, 2});
    tree.SetCurve(two, two);
    tree.SetType(EnumAIBuildingType::Tree1);
    tree.Init();
    const auto sway = [&] { return renderer->GetMaterial()->Get<engine::Vector4>("_vector"); };
    // More than 20 cells away, with a range of 5: the tree must not move.
    tree.ExplodeShake(Cells(70, 70), 1);
    Frames(2);
    EXPECT_EQ(sway(), (engine::Vector4{}));
    tree.ExplodeShake(Cells(49, 52), 1);
    // This one comes from the other side in x. It must not replace the running sway, so x stays 0
    // below.
    tree.ExplodeShake(Cells(51, 52), 1);  // it sways already
    Frames(2);
    EXPECT_EQ(sway(), (engine::Vector4{0, -1, 0, 0}));
    // Later in the same sway the tree has swung over to the other side, with the sign turned.
    Frames(12);
    EXPECT_EQ(sway(), (engine::Vector4{0, 1, 0, 0}));
}

TEST_F(StructuresTest, ShotsLandWhenTheyHaveFlown) {
    const struct {
        EnumAIBuildingType type;
        bool curved;
        bool at_once;  // a beam takes no time
    } cases[] = {
        {EnumAIBuildingType::SoliderTower, false, false}, {EnumAIBuildingType::TankTower, true, false},
        {EnumAIBuildingType::PlaneTower, false, true},    {EnumAIBuildingType::GeneralTower1, false, false},
        {EnumAIBuildingType::GeneralTower2, true, false}, {EnumAIBuildingType::GeneralTower3, false, false}};
    // One battle serves all cases, so each measures its damage from the count it finds at its
    // start.
    OpenBefore(20, 20);
    m_battle->BattleConfig->tank_tower_bullet_fly_curve_radio = 0.5f;
    const engine::Transform* bullets = m_scene->GetTransform().Find("battle_root/bullet_root");
    const auto flying = [&] { return bullets->ChildCount() > 0; };
    for (const auto& one : cases) {
        SCOPED_TRACE(static_cast<int>(one.type));
        const int before = Lost();
        auto& tower = Tower(one.type, 25, 20);
        tower.BulletNeedCurve = one.curved;
        tower.values.attack_fly_time = 1;
        tower.Init();
        // A child below bullet_root means that a shot is under way. The beam shows up there too,
        // but its damage is already done.
        ASSERT_TRUE(FramesUntil(flying));
        EXPECT_EQ(Lost() - before, one.at_once ? 100 : 0);
        // A flight of 1 second is not over 8 frames after the shot was seen, and it is over after
        // 12. The interval of 5 seconds keeps a second shot out of the count.
        Frames(8);
        EXPECT_EQ(Lost() - before, one.at_once ? 100 : 0);
        Frames(4);
        EXPECT_EQ(Lost() - before, 100);
        // The tower is killed so that it can't add to the damage of the next case. Waiting for its
        // last bullet to vanish keeps the next wait from ending on an old one.
        tower.TestSetCurHP(0);
        tower.CheckDie(nullptr);
        EXPECT_TRUE(FramesUntil([&] { return !flying(); }, 30));
    }
}

TEST_F(StructuresTest, PlanesAreAboveMinesButNotAboveTowers) {
    OpenBefore(20, 20);
    Own()->SetCharacterType(Kind::Plane);
    // A negative angle lifts the gun: 30 degrees up makes the y of its forward vector sin 30 =
    // 0.5.
    m_battle->BattleConfig->solider_tower_degree_for_sky = -30;
    // One cell away and well within its blast, so nothing but the kind of the unit keeps the mine
    // quiet.
    auto& mine = NewUnit<AICharacterLandMine>(Kind::LandMine, false, 21, 20);
    mine.values.scope_damage_range = 3;
    mine.Init();
    auto& tower = Tower(EnumAIBuildingType::SoliderTower, 25, 20);
    const auto* gun = engine::SceneObject::Create("gun", &tower.GetTransform());
    const auto* sky = engine::SceneObject::Create("Gun_muzzle_S", &tower.GetTransform());
    tower.Init();
    ASSERT_TRUE(FramesUntil([&] { return Lost() > 0; }));
    // The effect has to appear below the muzzle whose name ends in _S, the one used against planes
    // here.
    EXPECT_TRUE(FramesUntil([&] { return sky->GetTransform().Find("effect_attack_tower_8_S"); }, 10));
    EXPECT_NEAR(gun->GetTransform().Forward().y, 0.5f, 0.01f);  // up
    EXPECT_FALSE(mine.IsDead());
}

TEST_F(StructuresTest, WhatIsNearlyLostBurns) {
    OpenBefore(20, 20);
    m_battle->BattleConfig->low_health_change_percent = 0.25f;
    auto& tower = Tower(EnumAIBuildingType::TankTower, 50, 50);
    auto* renderer = tower.Owner().Add<engine::MeshRenderer>();
    renderer->SetMaterial(engine::Material::Create(nullptr));
    tower.Init();
    // The damage adds up from call to call, so the order of the checks matters. The material is
    // asked for after each hit.
    const auto cover_after = [&](int damage) {
        tower.OnAttacked(damage, EnumAttackType::None, nullptr, {}, nullptr);
        return renderer->GetMaterial()->Get<float>("_cover");
    };
    // 750 of 1000 leaves exactly 25 percent, which doesn't count as low yet. One point more leaves
    // 249 and changes the cover.
    EXPECT_EQ(cover_after(750), 0);
    EXPECT_EQ(cover_after(1), 0.8f);
    EXPECT_TRUE(FramesUntil([&] { return tower.GetTransform().Find("effect_building_fire"); }, 50));
}

TEST_F(StructuresTest, SplashReachesThoseAroundTheTarget) {
    // The tower at 15 aims at the soldier at 20. The one at 22 is 2 cells from it and inside the
    // splash of 3, the one at 26 is 6 cells away and keeps all its points.
    Open({{0, 1000, EnumCommanderType::Fighter, 1, 1000, 0}}, {{1, 20, 20}, {1, 22, 20}, {1, 26, 20}},
         {{1, 95, 95}});
    Now().SetSceneState(EnumSceneState::SendTroop);
    Now().SetBattleState(EnumBattleState::Start);
    auto& tower = Tower(EnumAIBuildingType::TankTower, 15, 20);
    tower.values.damage_type = EnumDamageType::Range;
    tower.values.scope_damage_range = 3;
    tower.Init();
    ASSERT_TRUE(FramesUntil([&] { return Own(0)->GetCurrentHP() < 1000; }));
    EXPECT_EQ(Own(1)->GetCurrentHP(), 900);
    EXPECT_EQ(Own(2)->GetCurrentHP(), 1000);
}

TEST_F(StructuresTest, IdleTowersTurnToTroopsThatComeNear) {
    OpenBefore(20, 20);
    // The soldier is 15 cells away and the range is 5. The gun follows it already, while the state
    // stays Idle because nothing is attacked.
    auto& tower = Tower(EnumAIBuildingType::TankTower, 35, 20, 5);
    const auto* base = engine::SceneObject::Create("gun_base", &tower.GetTransform());
    tower.Init();
    Frames(15);
    EXPECT_EQ(tower.GetCurState(), State::Idle);
    // From x = 35 the soldier at x = 20 lies straight along negative x. The gun may be up to 2
    // degrees off.
    EXPECT_LT(engine::Vector3::Angle(base->GetTransform().Forward(), {-1, 0, 0}), 2);
}

TEST_F(StructuresTest, DefencesAreShownToThePlayerFirst) {
    OpenBefore(20, 20);
    // In this state no fight runs. The gun is expected to turn although no troop is near.
    Now().SetSceneState(EnumSceneState::Detect);
    auto& tower = Tower(EnumAIBuildingType::TankTower, 60, 60);
    const auto* base = engine::SceneObject::Create("gun_base", &tower.GetTransform());
    tower.Init();
    auto& warehouse = NewUnit<AICharacterBuilding>(Kind::Building, false, 40, 40);
    warehouse.BuildingType = EnumAIBuildingType::Warehouse;
    // The goods are found by this name below the warehouse. Init leaves them visible, and
    // WarehhouseStopDrop hides them.
    const auto* goods = engine::SceneObject::Create("rts_building_2_eff", &warehouse.GetTransform());
    warehouse.Init();
    EXPECT_TRUE(goods->IsActive());
    warehouse.WarehhouseStopDrop();
    EXPECT_FALSE(goods->IsActive());
    // Taken before the first frame after Init, so the whole turn counts towards the 1 degree.
    const engine::Vector3 before = base->GetTransform().Forward();
    EXPECT_TRUE(
        FramesUntil([&] { return engine::Vector3::Angle(base->GetTransform().Forward(), before) > 1; }, 60));
}

TEST_F(StructuresTest, TanksBendBushesAgainAndAgain) {
    OpenBefore(20, 20);
    AICharacterBush* plants[2];
    for (AICharacterBush*& plant : plants) {
        plant = &NewUnit<AICharacterBush>(Kind::Bush, false, 20, 20);
        // The loop runs over references to the array, so the address of the first equals plants.
        // That one becomes a bush, the other a tree.
        plant->SetType(&plant == plants ? EnumAIBuildingType::Bush1 : EnumAIBuildingType::Tree1);
        plant->Init();
    }
    const auto is_bent = [&] { return plants[0]->GetCurState() == State::Attack; };
    // The soldier stands in the same cell as the plants, but on foot it bends nothing.
    Frames(10);
    EXPECT_FALSE(is_bent());
    Own()->SetCharacterType(Kind::Tank);
    // The second round shows that a bush comes back up and can be bent again by a tank that never
    // left. It stays down for at least 9 frames and is up within 5 more.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(FramesUntil(is_bent, 10));
        Frames(9);
        EXPECT_TRUE(is_bent());
        ASSERT_TRUE(FramesUntil([&] { return !is_bent(); }, 5));
    }
    // A tree on the same spot takes no notice of the tank, neither in its state nor in its target.
    EXPECT_EQ(plants[1]->GetCurState(), State::Idle);
    EXPECT_EQ(plants[1]->GetAttackTarget(), nullptr);
}

TEST_F(StructuresTest, FallenStructuresLeaveRuins) {
    OpenBefore(20, 20);
    for (const bool is_main_base : {false, true}) {
        auto& building = NewUnit<AICharacterBuilding>(Kind::Building, false, 30, 30);
        building.IsMainBase = is_main_base;
        engine::SceneObject* model = engine::SceneObject::Create("model", &building.GetTransform());
        building.Init();
        // 5000 is far above the 1000 points of the unit, so one hit brings it down. The model is
        // hidden at once, while the ruin may take up to 30 frames.
        building.OnAttacked(5000, EnumAttackType::Cannon, nullptr, {}, Own());
        EXPECT_FALSE(model->IsActive());
        EXPECT_TRUE(FramesUntil(
            [&] {
                return Count(is_main_base ? "effect_rts_building_damage_13" : "effect_rts_building_damage_8",
                             "damage_root") == 1;
            },
            30));
    }
    // Still one after both rounds: the ruin of the first building has stayed, and the main base
    // left its own kind and not this one as well.
    EXPECT_EQ(Count("effect_rts_building_damage_8", "damage_root"), 1U);
}

// Rows as the server sends them: sound ones, an empty one and one that is full of the highest numbers.
TEST_F(StructuresTest, TheTableMakesTheDefences) {
    if (!IsInOwnProcess()) return;  // tables stay for the life of the process
    constexpr int kTower = 9, kEmpty = 50, kAbsurd = 60;
    constexpr int kMost = std::numeric_limits<int>::max();
    game_main::game_building_rpg table;
    // Fills one row of the table. The strength lists get a single entry, which serves level 1, the
    // level that plain asks for below.
    const auto add = [&](int id, const std::vector<int>& own, const std::vector<int>& fight, int strength) {
        auto* row = table.add_list();
        row->set_id(id);
        row->mutable_a()->Add(own.begin(), own.end());
        row->mutable_b()->mutable_a3()->Add(fight.begin(), fight.end());
        for (auto* by_level : {row->mutable_b()->mutable_a0(), row->mutable_b()->mutable_a2()})
            by_level->Add(strength);
    };
    add(kTower, {0, 0, 0, 3, 3, 0, 1, 0, 1, 1, 0, 1, 0}, {10000, 60000, 0, 0, 0, 1}, 100);
    add(kEmpty, {}, {}, 0);
    for (int type = 0; type < 8; ++type)
        add(kAbsurd + type,
            {type, kMost, kMost, kMost, kMost, kMost, kMost, kMost, kMost, kMost, kMost, kMost},
            std::vector<int>(6, kMost), kMost);
    BinDatabase::AddTable("game_building_rpg", 0, table.SerializeAsString(), 1, 0);

    OpenBefore(20, 20);
    RTSBattleBuilding plain;
    plain.level = 1;
    plain.attack = plain.hp = 10;
    // Answers null when the id has no row, because then no unit is added to the object.
    const auto build = [&](int id, float x, float z) {
        auto* place = engine::SceneObject::Create("structure", &m_scene->GetTransform());
        place->GetTransform().SetPosition(Cells(x, z));
        Now().structures.InitBuildingAI(*place, id, plain);
        return place->Get<AICharacterBase>();
    };
    // The tower is 6 cells from the soldier, as far as its range goes.
    const AICharacterBase* tower = build(kTower, 26, 20);
    ASSERT_TRUE(tower);
    // The row gives 100 and the building itself 10 more. The same sum of 110 shows up as damage
    // further down.
    EXPECT_EQ(tower->values.max_hp, 110);
    EXPECT_EQ(tower->GetAttackRange(), 6);
    EXPECT_FALSE(build(12345, 26, 40));  // no such row
    build(kEmpty, 40, 40);
    Now().structures.DivideBuilding();
    // The sound row and the empty one both end up as towers. The absurd ones are built after this
    // count.
    EXPECT_EQ(Now().targets.m_defender_tower_list.size(), 2U);
    ASSERT_TRUE(FramesUntil([&] { return Lost() > 0; }));
    EXPECT_EQ(Lost(), 110);

    // One building for each type from 0 to 7, with the highest int in all other numbers. Sums such
    // as points plus 10 no longer fit an int there.
    for (int type = 0; type < 8; ++type)
        build(kAbsurd + type, 60, 60);
    Frames(20);
    for (AICharacterBase* unit : m_scene->GetAllBelow<AICharacterBase>()) {
        // The list holds the troops as well, which are passed over.
        if (!BattleUtil::IsBuildingType(unit->GetCharacterType())) continue;
        // The highest possible damage has to kill in one hit, so no building may end up with more
        // points than an int can hold.
        unit->OnAttacked(std::numeric_limits<int>::max(), EnumAttackType::Cannon, nullptr, {}, nullptr);
        EXPECT_TRUE(unit->IsDead());
    }
    // Lets what follows the deaths run too, with the absurd sizes still in place.
    Frames(20);
}

TEST_F(StructuresTest, AbsurdSizesEndAtTheField) {
    OpenBefore(20, 20);
    auto& building = NewUnit<AICharacterBuilding>(Kind::Building, false, 50, 50);
    // The highest width and the lowest height are tried together, so a size can be far too big or
    // negative. Init and the death of the building both have to come to an end instead of walking
    // over billions of cells.
    building.values.width = std::numeric_limits<int>::max();
    building.values.height = std::numeric_limits<int>::min();
    building.values.attack_range = std::numeric_limits<int>::max();
    building.Init();
    building.OnAttacked(std::numeric_limits<int>::max(), EnumAttackType::Cannon, nullptr, {}, Own());
    Frames(5);
    EXPECT_TRUE(building.IsDead());
}

}  // namespace
}  // namespace game
