/*
 * Checks what the player sees and hears of a battle: reused effect models, death and tower sounds,
 * health bars, the vehicles that carry troops and the drawn routes. Effects, bars and routes hang
 * under one root object made for each test, and frames are stepped by hand so that timed ends and
 * fades can be checked at known moments. The tests that call the effect store or the sound
 * managers directly clear or close them at the end.
 */
#include "audio_fx/motion/scale_particles.h"
#include "audio_fx/sound_manager.h"
#include "battle/battle_scene_test.h"
#include "battle/reserve/rts_transport.h"
#include "battle/show/blood_bar.h"
#include "battle/show/command_num.h"
#include "battle/show/rts_battle_path.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/skills/ai_skill.h"
#include "platform/toolkit/ui_slider.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Transform;
using engine::Vector3;

class BattleShowTest : public BattleSceneTest {
  protected:
    BattleShowTest() { m_root = SceneObject::Create("root"); }
    SceneObject* m_root;
};

// A returned model is handed out again for another effect, renamed and with its scale put back.
// The second DestoryEffect must not store it twice, or both skill_2 requests would get the same
// object.
TEST_F(BattleShowTest, ModelsServeAgainUnderOtherNames) {
    m_root->GetTransform().SetPosition({3, 0, 4});
    engine::Ref<SceneObject> first;
    RTSEffectMgr::GetEffect(
        "skill_1", m_root, false, [&](Transform* shown) { first = &shown->Owner(); }, "7");
    ASSERT_TRUE(first);
    EXPECT_EQ(first->name, "effect_skill_1[7]");
    // A skill has made it larger.
    Transform* scaled = &SceneObject::Create("scale_root", &first->GetTransform())->GetTransform();
    ScaleParticles::AddScaleParticleComp(first.Get());
    ScaleParticles::Scale(first.Get(), 5);
    RTSEffectMgr::DestoryEffect(first.Get());
    RTSEffectMgr::DestoryEffect(first.Get());  // once is enough
    EXPECT_FALSE(first->IsActive());

    std::vector<SceneObject*> shown;
    const auto note = [&](Transform* effect) { shown.push_back(&effect->Owner()); };
    // With true the effect ends by itself after a while, with false it stays; the checks after 21
    // frames tell the two apart.
    RTSEffectMgr::GetEffect("skill_2", m_root, true, note);
    RTSEffectMgr::GetEffect("skill_2", m_root, false, note);
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_EQ(shown[0], first.Get());
    EXPECT_EQ(shown[0]->name, "effect_skill_2");
    EXPECT_EQ(shown[0]->GetTransform().Position(), Vector3(3, 0, 4));
    EXPECT_NE(shown[1], shown[0]);
    EXPECT_EQ(scaled->LocalScale(), Vector3::One());
    Frames(21);
    EXPECT_FALSE(first->IsActive());  // its time was over
    EXPECT_TRUE(shown[1]->IsActive());

    engine::LogCapture log;
    RTSEffectMgr::GetEffect("nothing", m_root);
    EXPECT_TRUE(log.Contains("effect not exist!!!your name is nothing"));
    RTSEffectMgr::Instance()->ClearEffects();
    Frames(1);
    EXPECT_FALSE(first);
}

TEST_F(BattleShowTest, DeathsOfAGroupAreHeardNowAndThen) {
    SoundManager::Init();
    RTSBattleSoundMgr::Init();
    // Fifty tries at a half make silence by chance practically impossible, so false means the
    // group is being kept quiet. Stopping the sound first makes sure an earlier one isn't counted.
    const auto heard = [](EnumAICharacterType type) {
        SoundManager::Stop("fall", 0);
        for (int i = 0; i < 50; ++i)  // each has a chance of a half
            RTSBattleSoundMgr::PlayTroopDieSound(type);
        return SoundManager::IsPlaying("fall");
    };
    EXPECT_TRUE(heard(EnumAICharacterType::Solider));
    Frames(15);
    EXPECT_FALSE(heard(EnumAICharacterType::Solider));
    EXPECT_TRUE(heard(EnumAICharacterType::Rider));  // belongs to no group
    // That makes 21 frames since the first sound, but just 6 since the refused tries, which
    // therefore don't start the quiet time afresh.
    Frames(6);
    EXPECT_TRUE(heard(EnumAICharacterType::Solider));

    RTSBattleSoundMgr::PlaySkillDub(EnumAISkillType::Cannon);
    EXPECT_TRUE(RTSBattleSoundMgr::IsDubPlaying());
    // A general tower sounds until it stops, or the battle does.
    RTSBattleSoundMgr::PlayTowerAttackSound(EnumAIBuildingType::GeneralTower1, 7,
                                            EnumRTSBattleAttackSoundType::Shot);
    Frames(100);
    EXPECT_TRUE(SoundManager::IsPlaying("sword"));
    RTSBattleSoundMgr::UnInit();
    EXPECT_FALSE(SoundManager::IsPlaying("sword"));
    EXPECT_FALSE(RTSBattleSoundMgr::IsDubPlaying());
    SoundManager::UnInit();
}

TEST_F(BattleShowTest, BarsTellHowMuchIsLeft) {
    auto* bar_object = SceneObject::Create("bar", &m_root->GetTransform());
    bar_object->Add<engine::UISlider>();
    for (const char* name : {"right_to_left_bar", "shield_bar"})
        SceneObject::Create(name, &bar_object->GetTransform())->Add<engine::UISlider>();
    auto* color = SceneObject::Create("Overlay", &bar_object->GetTransform())->Add<engine::UISprite>();
    auto* bar = bar_object->Add<BloodBar>();
    // Values on both sides of the two limits: 0.7 is still green and 0.2 still yellow, so a limit
    // belongs to the better colour.
    for (const auto& [value, name] :
         {std::pair{0.7f, "green"}, {0.69f, "yellow"}, {0.2f, "yellow"}, {0.19f, "red"}}) {
        bar->SetValue(value);
        EXPECT_EQ(color->spriteName, std::string("bg_tib_battle_progress_") + name);
        EXPECT_FLOAT_EQ(bar_object->Get<engine::UISlider>()->Value(), value);
    }
}

TEST_F(BattleShowTest, CarriersComeBackForTheirTroops) {
    auto* carrier = SceneObject::Create("carrier")->Add<RTSTransport>();
    carrier->effect_root = m_root;
    carrier->pos = {10, 0, 10};
    int arrived = 0;
    // A returned model may stay under the root, switched off, so being found is not enough.
    const auto is_out = [&] {
        const Transform* model = m_root->GetTransform().Find("effect_lay_troop_effect");
        return model && model->Owner().IsActive();
    };
    carrier->SendTroop([&] { ++arrived; });
    Frames(22);
    EXPECT_EQ(arrived, 1);
    Frames(32);
    EXPECT_FALSE(is_out());

    carrier->SendTroop([&] { ++arrived; });
    Frames(8);
    // Called before arrival: the model leaves early and the callback of this trip is not run, so
    // arrived stays 1.
    carrier->Retreat();  // turns round on its way
    Frames(10);
    EXPECT_FALSE(is_out());
    EXPECT_EQ(arrived, 1);

    carrier->Retreat();
    carrier->Retreat();  // one vehicle comes all the same
    Frames(100);
    EXPECT_TRUE(is_out());
    // Without this the vehicle waits, as it did through the 100 frames above.
    carrier->RetreatOver = true;
    Frames(24);
    EXPECT_FALSE(is_out());
}

TEST_F(BattleShowTest, RoutesCutTheirCornersAndFade) {
    auto* line = m_root->Add<engine::LineRenderer>();
    Transform& end = SceneObject::Create("end_point", &m_root->GetTransform())->GetTransform();
    auto* path = m_root->Add<RTSBattlePath>();
    path->SetStartEndPointVisible(true);
    path->SetWayPoint({{0, 0, 0}, {10, 0, 0}, {10, 0, 10}});
    // The corner at 10, 0, 0 is replaced by a point half a unit before it and one half a unit
    // after it, so three way points give four positions.
    EXPECT_EQ(line->positions, (std::vector<Vector3>{{0, 0, 0}, {9.5f, 0, 0}, {10, 0, 0.5f}, {10, 0, 10}}));
    EXPECT_EQ(end.Position(), Vector3(10, 0, 10));
    path->SetWayPoint({{1, 0, 1}});
    EXPECT_EQ(line->positions.size(), 2u);

    path->FadeIn(1, 1, engine::Ease::Linear);  // is there already
    path->FadeOut(1, 0.3f, engine::Ease::Linear);
    Frames(5);
    // Half of the fade from 1 to 0.3 has passed: 1 - 0.5 * 0.7 = 0.65. The margin allows for about
    // one frame more or less.
    EXPECT_NEAR(line->startColor.a, 0.65f, 0.08f);
    // Has to replace the fade that is running, since the end of a fade-out switches the object
    // off.
    path->FadeIn(1, 1, engine::Ease::Linear);
    Frames(12);
    EXPECT_TRUE(m_root->IsActive());
    EXPECT_FLOAT_EQ(line->startColor.a, 1);
    path->FadeOut(1, 0.3f, engine::Ease::Linear);
    Frames(12);
    EXPECT_FALSE(m_root->IsActive());
}

}  // namespace
}  // namespace game
