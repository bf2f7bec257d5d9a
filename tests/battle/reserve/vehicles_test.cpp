/*
 * Puts tanks, armoured vehicles, planes and rocket infantry into a small battle and watches them
 * gather, strike, retreat, turn and take blows. Most tests open the battle first, since the turn
 * speeds live in that battle's config, then make a unit, set its values, call Init and step frames
 * until damage or a state shows. The last one opens no battle and checks how a bullet's tail is
 * faded and restored.
 */
#include "battle/fighting_test.h"
#include "battle/reserve/ai_character_plane.h"
#include "battle/reserve/ai_character_rocket.h"
#include "battle/reserve/ai_character_tank.h"
#include "battle/reserve/ai_character_tank_kanone.h"
#include "platform/drawing/renderer.h"

namespace game {
namespace {

using State = EnumAICharacterState;
using Kind = EnumAICharacterType;
constexpr double kFrame = 1.0 / 30;

// Tanks, planes and rocket infantry. No commander leads them, so the tests put them on the field.
class VehiclesTest : public FightingTest {
  protected:
    // Tank and ArmoredVehicle share the default branch. Their head is made here, before the
    // caller's Init, because the turret sits on a child of that name.
    AICharacterTroop& NewTroop(Kind kind, bool is_attacker, float x, float z) {
        switch (kind) {
            case Kind::Plane:
                return NewUnit<AICharacterPlane>(kind, is_attacker, x, z);
            case Kind::Rocket:
                return NewUnit<AICharacterRocket>(kind, is_attacker, x, z);
            default: {
                auto& tank = NewUnit<AICharacterTank>(kind, is_attacker, x, z);
                engine::SceneObject::Create("head", &tank.GetTransform());
                return tank;
            }
        }
    }
    // Gives the five turning speeds one value. They belong to the current battle's config, so this
    // has to follow Open or OpenBefore and be called again after a reopening.
    void SetTurnSpeeds(float speed) const {
        RTSBattleConfig& config = *m_battle->BattleConfig;
        config.tank_kanone_rotate_speed = config.armored_kanone_rotate_speed = speed;
        config.helicopter_rotate_speed = config.rocket_rotate_speed = config.armored_move_rotate_speed =
            speed;
    }
};

TEST_F(VehiclesTest, AllGatherThenStrikeAgainAndAgain) {
    // What a soldier of strength 10 takes from each.
    constexpr std::pair<Kind, int> kBlows[] = {
        {Kind::Tank, 5}, {Kind::ArmoredVehicle, 5}, {Kind::Plane, 20}, {Kind::Rocket, 10}};
    for (const auto& [kind, blow] : kBlows) {
        SCOPED_TRACE(static_cast<int>(kind));
        Close();
        Open({{10, 1000, EnumCommanderType::Fighter, 1, 1000, 0}}, {{1, 5, 5}}, {{1, 70, 40}});
        Now().SetBattleState(EnumBattleState::Start);
        SetTurnSpeeds(360);
        auto& unit = NewTroop(kind, true, 20, 20);
        unit.values.move_speed = 8;
        unit.values.attack_range = 2;
        unit.MeetingPoint = Cells(20, 60);
        unit.Init();
        EXPECT_EQ(unit.GetCurState(), kind == Kind::Plane ? State::Idle : State::Gather);
        // From 1000 down to 700 takes three strikes of 100. Three blows come back, so a plane ends
        // at 1000 - 3 * 20 = 940 and a tank at 985.
        ASSERT_TRUE(FramesUntil([&] { return Enemy()->GetCurrentHP() <= 700; }, 1500, kFrame));
        EXPECT_EQ(unit.GetCurrentHP(), 1000 - 3 * blow);  // each strike brings one back

        // As the controller sends units home.
        unit.PreForceChangeState();
        unit.SetCurState(State::Retreat);
        unit.SetMoveToPos(Cells(20, 20));
        unit.SetMoveDistance(0);
        unit.SetAttackTarget(nullptr);
        unit.PreRetreat();
        EXPECT_TRUE(FramesUntil([&] { return unit.RetreatSuccess; }, 900, kFrame));
        EXPECT_LT((unit.GetTransform().Position() - Cells(20, 20)).Length(), 0.5f);
        // A unit that is home is switched off, not destroyed, so it can still be read here.
        EXPECT_FALSE(unit.Owner().IsActive());
    }
}

// The tank starts too far off to fire and has to drive, while the turret on its head aims and
// fires by a state of its own.
TEST_F(VehiclesTest, TurretFiresWhileTheTankDrives) {
    OpenBefore(20, 20);
    SetTurnSpeeds(360);
    auto& tank = NewTroop(Kind::Tank, false, 20, 50);
    tank.values.move_speed = 5;
    tank.values.attack_range = 15;
    tank.Init();
    const engine::Transform* head = tank.GetTransform().Find("head");
    const auto* turret = head->Owner().Get<AICharacterTankKanone>();
    ASSERT_TRUE(turret);
    ASSERT_TRUE(FramesUntil([&] { return tank.GetCurState() == State::Move; }));
    EXPECT_EQ(turret->GetCurState(), State::Idle);
    ASSERT_TRUE(FramesUntil([&] { return Lost() > 0; }));
    const engine::Vector3 way = (Own()->GetTransform().Position() - head->Position()).Normalized();
    EXPECT_GT(engine::Vector3::Dot(way, head->Forward()), 0.99f);
    EXPECT_EQ(turret->GetCurState(), State::Attack);
}

TEST_F(VehiclesTest, ArmouredVehiclesBackUpToTurnRound) {
    for (const float angle : {0.0f, 90.0f}) {  // 0: none is set
        SCOPED_TRACE(angle);
        Close();
        OpenBefore(50, 20);
        SetTurnSpeeds(180);
        RTSBattleConfig& config = *m_battle->BattleConfig;
        config.armord_back_car_angle = angle;
        config.armord_back_car_min_distance = 3;
        config.armord_back_car_max_distance = 6;
        auto& vehicle = NewTroop(Kind::ArmoredVehicle, false, 50, 50);
        vehicle.values.move_speed = 5;
        vehicle.values.attack_range = 2;
        vehicle.Init();
        vehicle.GetTransform().SetRotation(engine::Quaternion::Euler(0, 10, 0));  // away from the target
        float farthest = 0;
        EXPECT_TRUE(FramesUntil(
            [&] {
                // Updated inside the condition, so the farthest point on the way counts and not
                // where the vehicle is when it hits.
                farthest = std::max(farthest, vehicle.GetTransform().Position().z - Cells(50, 50).z);
                return Lost() > 0;
            },
            900, kFrame));
        // With the angle at 90 the vehicle must have gone more than the minimum distance of 3 away
        // from the target before it came round; with 0 it must turn without that detour.
        EXPECT_EQ(farthest > 3, angle > 0) << farthest;
    }
}

TEST_F(VehiclesTest, HitsThrowRocketTroopsBack) {
    OpenBefore(20, 20);
    float farthest = 0;
    // Throws may differ in length, so no single one has to be long: over 20 units the farthest
    // must lie above 1 and none above 10.
    for (int i = 0; i < 20; ++i) {
        auto& unit = NewTroop(Kind::Rocket, false, 50, 50);
        unit.Init();
        unit.OnAttacked(5000, EnumAttackType::Bullet, nullptr, {}, Own());
        Frames(2);
        const engine::Vector3 way = unit.GetTransform().Position() - Cells(50, 50);
        EXPECT_EQ(way.x, 0);
        EXPECT_LE(way.z, 0);
        farthest = std::max(farthest, -way.z);
    }
    EXPECT_GT(farthest, 1);
    EXPECT_LE(farthest, 10);
}

TEST_F(VehiclesTest, BattleMayBeGoneBeforeThem) {
    OpenBefore(20, 20);
    SetTurnSpeeds(360);
    for (const Kind kind : {Kind::Tank, Kind::ArmoredVehicle, Kind::Plane, Kind::Rocket}) {
        auto& unit = NewTroop(kind, false, 22, 20);
        unit.values.move_speed = 3;
        unit.Init();
    }
    ASSERT_TRUE(FramesUntil([&] { return Lost() >= 400; }));
    // By now the soldier has lost 400 and the fight is under way. Nothing is asserted after the
    // battle is destroyed; the 40 frames must simply run without the units needing it.
    engine::Scene::DestroyNow(m_battle);
    Frames(40);
}

TEST_F(VehiclesTest, FadingTailsDontReachTheNextShot) {
    auto& unit = NewUnit<AICharacterBase>(Kind::Building, false, 10, 10);
    engine::Transform& bullet = engine::SceneObject::Create("shot")->GetTransform();
    engine::Transform& part = engine::SceneObject::Create("bullet", &bullet)->GetTransform();
    engine::SceneObject::Create("Particle System", &part)
        ->Add<engine::MeshRenderer>()
        ->SetMaterial(engine::Material::Create(nullptr));
    const engine::Color red(1, 0, 0, 1);
    unit.ResetBulletTailColor(&bullet, red);
    unit.TweenAlphaBulletTail(&bullet, 0, 1, 0);
    Frames(5);
    EXPECT_LT(unit.GetBulletTailColor(&bullet).a, 1);
    // The reset has to end the running fade as well as set the colour; otherwise the next ten
    // frames would lower the alpha again.
    unit.ResetBulletTailColor(&bullet, red);
    Frames(10);
    EXPECT_EQ(unit.GetBulletTailColor(&bullet).a, 1);
}

}  // namespace
}  // namespace game
