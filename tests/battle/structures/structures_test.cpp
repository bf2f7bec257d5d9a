/*
 * Sets towers, mines, oil drums, trees and a tank against one standing soldier, and for those that
 * shoot or explode looks at what he loses. He has 100000 health and strength 0, so he outlasts the
 * shots, and at 100 a hit the loss tells the number of hits. A test opens the battle, makes and
 * configures a structure, calls Init and then steps frames.
 */
#include "battle/fighting_test.h"
#include "battle/structures/ai_character_bush.h"
#include "battle/structures/ai_character_land_mine.h"
#include "battle/structures/ai_character_oil_drum.h"
#include "battle/structures/ai_character_tower.h"
#include "battle/units/ai_character_tank.h"
#include "battle/units/ai_character_tank_kanone.h"
#include "platform/drawing/renderer.h"

namespace game {
namespace {

using State = EnumAICharacterState;
using Kind = EnumAICharacterType;

class StructuresTest : public FightingTest {
  protected:
    // One soldier that stands where it is, and far away one more, so that the battle goes on.
    void OpenBefore(float x, float z) {
        Open({{0, 100000, EnumCommanderType::Fighter, 1, 1000, 0}}, {{1, x, z}}, {{1, 95, 95}});
        m_battle->SetSceneState(EnumSceneState::SendTroop);
        m_battle->SetBattleState(EnumBattleState::Start);
    }
    // Counts from the health given in OpenBefore; the two numbers must stay equal.
    int Lost() const { return 100000 - Own()->GetCurrentHP(); }
};

TEST_F(StructuresTest, TowerFiresInBurstsOneHitAVolley) {
    OpenBefore(20, 20);
    auto& tower = NewUnit<AICharacterTower>(Kind::Tower, false, 25, 20);
    for (int i = 0; i < 3; ++i)
        engine::SceneObject::Create("Gun_muzzle", &tower.GetTransform());
    tower.SetTowerType(EnumAIBuildingType::TankTower);
    tower.SetAttackRange(10);
    // Two volleys half a second apart, then a pause of five seconds. The tower has three muzzles,
    // yet a volley costs the soldier 100 and not 300.
    tower.SetAttackInterval(5);
    tower.SetAttackContinueInterval(0.5f);
    tower.SetAttackContinueTimes(2);
    tower.Init();
    ASSERT_TRUE(FramesUntil([&] { return Lost() > 0; }));
    EXPECT_EQ(Lost(), 100);
    Frames(10);
    EXPECT_EQ(Lost(), 200);
    // The palsy is counted: two in and one out leave the tower silent for 100 frames, and the
    // second out lets it fire almost at once, its pause being long over.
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
    mine.SetScopeDamageRange(3);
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
    EXPECT_EQ(drum.GetCurState(), State::Idle);
    // Nothing is moved; the change of kind alone sets the drum off.
    Own()->SetCharacterType(Kind::Tank);
    Frames(5);
    EXPECT_TRUE(drum.IsDead());
}

TEST_F(StructuresTest, TreesSwayAwayFromExplosions) {
    OpenBefore(20, 20);
    m_battle->BattleConfig->tree_shake_range = 5;
    m_battle->BattleConfig->tree_shake_curve_y_ratio = 0.5f;
    auto& tree = NewUnit<AICharacterBush>(Kind::Bush, false, 50, 50);
    auto* renderer = tree.Owner().Add<engine::MeshRenderer>();
    renderer->SetMaterial(engine::Material::Create(nullptr));
    engine::AnimationCurve two;
    // Flat curves, so a value read doesn't depend on the moment: 2 times the ratio 0.5 gives the 1
    // expected below, and the later change of sign is the tree's own doing.
    two.AddKey({0, 2});
    two.AddKey({1, 2});
    tree.SetCurve(two, two);
    tree.SetType(EnumAIBuildingType::Tree1);
    tree.Init();
    const auto sway = [&] { return renderer->GetMaterial()->Get<engine::Vector4>("_vector"); };
    tree.ExplodeShake(Cells(70, 70), 1);
    Frames(2);
    EXPECT_EQ(sway(), (engine::Vector4{}));
    tree.ExplodeShake(Cells(49, 52), 1);
    tree.ExplodeShake(Cells(51, 52), 1);  // it sways already
    Frames(2);
    EXPECT_EQ(sway(), (engine::Vector4{0, -1, 0, 0}));
    Frames(12);
    EXPECT_EQ(sway(), (engine::Vector4{0, 1, 0, 0}));
}

TEST_F(StructuresTest, TurretFiresWhileTheTankDrives) {
    OpenBefore(20, 20);
    m_battle->BattleConfig->tank_kanone_rotate_speed = 360;
    auto& tank = NewUnit<AICharacterTank>(Kind::Tank, false, 20, 50);
    // Made before Init; the test doesn't add the turret itself but finds it on this head
    // afterwards.
    auto* head = engine::SceneObject::Create("head", &tank.GetTransform());
    tank.SetMoveSpeed(5);
    tank.SetAttackRange(15);
    tank.Init();
    auto* turret = head->Get<AICharacterTankKanone>();
    ASSERT_TRUE(turret);
    ASSERT_TRUE(FramesUntil([&] { return tank.GetCurState() == State::Move; }));
    EXPECT_EQ(turret->GetCurState(), State::Idle);
    ASSERT_TRUE(FramesUntil([&] { return Lost() > 0; }));
    const engine::Vector3 way =
        (Own()->GetTransform().Position() - head->GetTransform().Position()).Normalized();
    // A cosine above 0.99 means the turret points within about 8 degrees of the soldier.
    EXPECT_GT(engine::Vector3::Dot(way, head->GetTransform().Forward()), 0.99f);
    EXPECT_EQ(turret->GetCurState(), State::Attack);
}

}  // namespace
}  // namespace game
