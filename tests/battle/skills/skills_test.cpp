/*
 * Releases skills into a running battle and follows them frame by frame through healing, shields,
 * boosts, shots, decoys and flares. The fixture puts two soldiers on the field; Release then
 * writes a script entry, makes the battle know it as skill 1 and starts a skill object from it
 * under skill_root. The reference it returns turns false once the skill is destroyed, which is how
 * the tests see a skill end. Much of the care goes to endings, whether by time, by destruction or
 * by leaving the battle, and to what they leave on units.
 */
#include "battle/battle_scene_test.h"
#include "battle/control/battle.h"
#include "battle/skills/ai_skill.h"
#include "battle/skills/boost_skills.h"
#include "battle/skills/control_skills.h"
#include "platform/engine/animator.h"

namespace game {
namespace {

using engine::Table;
using engine::Vector3;

class SkillsTest : public BattleSceneTest {
  protected:
    SkillsTest() {
        SendCommanders({{10, 1000}, {10, 1000}});
        Enter("2,2");
        PlaceCommander(1, 1);
        PlaceCommander(1, 2);
    }

    // Tests fill these by position, and what they leave out keeps its default: {Cannon, 200, 2} is
    // value 200 and range 2, for 2 seconds.
    struct Entry {
        EnumAISkillType type;
        int value = 0;
        int range = 5;
        int seconds = 2;
        int frequency = 0;
    };
    // As an entry of the scripts, at a place on the field.
    engine::Ref<AISkillBase> Release(const Entry& entry, Vector3 place) {
        const auto number = [](int value) { return std::to_string(value); };
        const std::string skill =
            R"({"skill_id":1,"skill_type":)" + number(static_cast<int>(entry.type)) + R"(,"skill_value":)" +
            number(entry.value) + R"(,"skill_range":)" + number(entry.range) + R"(,"skill_duration":)" +
            number(entry.seconds) + R"(,"effect_frequency":)" + number(entry.frequency) +
            R"(,"effect_scale":20000,"counter_list":[15000,10000],"command_point_list":[0]})";
        JSONObject attack(JSONObject::Type::OBJECT);
        attack.AddField(
            "enter_param",
            JSONObject::StringJson(R"({"troop":[],"floor_id":1,"honor_point":0,"skill":[)" + skill + "]}"));
        attack.AddField("battle_key", JSONObject::StringJson("1"));
        // The first release enters the attack with the entry in its list. Later ones overwrite the
        // stored skill 1 in place, so the running battle isn't entered a second time. The cast to
        // void gives both branches one type.
        Now().skills.GetSkillInfo(1)
            ? void(*Now().skills.GetSkillInfo(1) = RTSSkillInfo::Read(JSONObject(skill)))
            : Send("action_enter_attack", attack.ToString());
        engine::SceneObject* go =
            engine::SceneObject::Create("skill", m_scene->GetTransform().Find("battle_root/skill_root"));
        // Placed before InitSkill, since a skill may pick its targets from where it stands as it
        // starts.
        go->GetTransform().SetPosition(place);
        Now().skills.InitSkill(*go, static_cast<int>(entry.type), 1);
        return go->Get<AISkillBase>();
    }

    static constexpr Vector3 (*At)(const AICharacterBase&) = [](const AICharacterBase& unit) {
        return unit.GetTransform().Position();
    };
};

TEST_F(SkillsTest, HealsThoseWhoStoodThere) {
    Own(0)->TestSetCurHP(100);
    Own(1)->TestSetCurHP(100);
    const auto skill = Release({EnumAISkillType::Heal, 30, 3, 2, 2}, At(*Own(0)));
    EXPECT_EQ(Own(0)->GetCurrentHP(), 100);  // not at once
    // The soldier is moved off after the skill has begun, and is healed all the same.
    Own(0)->GetTransform().SetPosition({10, 0, 10});
    Frames(30);
    EXPECT_FALSE(skill);
    // Four heals of 30, two a second for two seconds: 100 + 4 * 30 = 220.
    EXPECT_EQ(Own(0)->GetCurrentHP(), 220);  // twice a second, to the last moment
    EXPECT_EQ(Own(1)->GetCurrentHP(), 100);
}

TEST_F(SkillsTest, ShieldsTakeDamageUntilTheyBreakOrEnd) {
    const auto hit = [&](int damage) {
        Own()->OnAttacked(damage, EnumAttackType::None, &Own()->GetTransform(), {}, nullptr);
        return Own()->GetCurrentHP();
    };
    Release({EnumAISkillType::Shield, 200, 3, 2}, At(*Own()));
    // 150 of the 200 is used up, which leaves 50. The next hit of 60 is more than that, so it
    // breaks the shield and costs the full 60 instead of 10.
    EXPECT_EQ(hit(150), 1000);
    EXPECT_EQ(hit(60), 940);  // the hit that breaks it goes through whole
    EXPECT_EQ(hit(10), 930);
    Release({EnumAISkillType::Shield, 200, 3, 1}, At(*Own()));
    Frames(12);
    EXPECT_EQ(hit(10), 920);
}

TEST_F(SkillsTest, ANewBoostTakesThePlaceOfTheLast) {
    Release({EnumAISkillType::SoliderAddAtkSpeed, 2000}, {});
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 2000);
    PlaceCommander(2, 3);
    EXPECT_EQ(Own(2)->GetAttackSpeedBuff(), 2000);  // who comes later has it too
    Frames(10);
    Release({EnumAISkillType::SoliderAddAtkSpeed, 3000}, {});
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 3000);
    // 25 frames after the first boost its two seconds are over, but its end must not take away the
    // 3000 that replaced it.
    Frames(15);
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 3000);
    Frames(10);
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 0);
    EXPECT_EQ(Own(2)->GetAttackSpeedBuff(), 0);
}

TEST_F(SkillsTest, CannonHitsWhatItsCircleTouches) {
    Release({EnumAISkillType::Cannon, 200, 2}, At(*Enemy(0)));
    EXPECT_EQ(Enemy(0)->GetCurrentHP(), 1000);  // its effect is still falling
    Frames(8);
    // 300 lost for a value of 200: one and a half times, as 15000 stands to 10000 in the entry's
    // counter_list.
    EXPECT_EQ(Enemy(0)->GetCurrentHP(), 700);
    EXPECT_EQ(Enemy(1)->GetCurrentHP(), 1000);
    EXPECT_EQ(Told("RTSBattle:action_shake_camera "
                   "{\"duration\":1,\"vibrato\":20,\"strength\":{\"x\":15,\"y\":5,\"z\":0}}"),
              1u);
}

TEST_F(SkillsTest, MissileWaitsForItsAim) {
    const auto fire = [&](engine::Value target) {
        MsgManager::Broadcast("RTSBattle:action_hellfire_missile_fire", Table{{"target_position", target}});
    };
    const auto missile = Release({EnumAISkillType::Missle, 200, 2}, {});
    EXPECT_EQ(Told("MissileControlMain:action_open {\"x\":0,\"y\":0,\"z\":0}"), 1u);
    // The two seconds of the entry don't end the missile while it waits for a target.
    Frames(100);
    EXPECT_TRUE(Now().IsHellFireMissleGoing);
    // A target that is not a position is ignored and doesn't use up the missile, so the proper
    // shot after it still hits.
    fire("here");
    fire(At(*Enemy(1)));
    EXPECT_EQ(Enemy(1)->GetCurrentHP(), 700);
    EXPECT_EQ(Enemy(0)->GetCurrentHP(), 1000);
    Frames(25);
    EXPECT_FALSE(missile);
    EXPECT_FALSE(Now().IsHellFireMissleGoing);

    Release({EnumAISkillType::Missle, 200, 2}, {});
    Send("action_quit_scene");
    // Cleared after the quit, so that what the quit itself tells isn't mistaken for an answer to
    // the shot.
    m_told.clear();
    fire(Vector3());  // in the next battle's scene
    EXPECT_TRUE(m_told.empty());
}

TEST_F(SkillsTest, SkillsGoOnWhileTheBattleIsHidden) {
    Release({EnumAISkillType::Shield, 200, 3, 1}, At(*Own()));
    Release({EnumAISkillType::SoliderAddAtkSpeed, 2000, 0, 1}, {});
    Release({EnumAISkillType::Missle, 200, 2}, {});
    m_scene->SetActive(false);
    Frames(5);
    m_scene->SetActive(true);
    EXPECT_TRUE(Own()->GetShield());
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 2000);
    Frames(10);
    EXPECT_FALSE(Own()->GetShield());
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 0);

    // Two shots, as when an older scene takes aim as well: it is one missile.
    for (int i = 0; i < 2; ++i)
        MsgManager::Broadcast("RTSBattle:action_hellfire_missile_fire",
                              Table{{"target_position", At(*Enemy(1))}});
    EXPECT_EQ(Enemy(1)->GetCurrentHP(), 700);
    Frames(25);
    EXPECT_FALSE(Now().IsHellFireMissleGoing);
}

// A script destroys them before their time.
TEST_F(SkillsTest, SkillsLetGoHoweverTheyEnd) {
    const auto shield = Release({EnumAISkillType::Shield, 200, 3, 9}, At(*Own()));
    const auto missile = Release({EnumAISkillType::Missle, 200, 2}, {});
    for (const auto& skill : {shield, missile})
        engine::Scene::DestroyNow(&skill->Owner());
    // No frame has run since the destruction, so the shield and the flag have to be released in
    // the course of it.
    EXPECT_FALSE(Own()->GetShield());
    EXPECT_FALSE(Now().IsHellFireMissleGoing);
}

TEST_F(SkillsTest, DecoyDrawsDefendersWhileItStands) {
    const auto decoy = Release({EnumAISkillType::TauntEnemy, 0, 2}, At(*Enemy(0)));
    Frames(3);
    AICharacterBase* target = Enemy(0)->GetAttackTarget();
    ASSERT_TRUE(target);
    EXPECT_TRUE(target->IsInvincible);
    EXPECT_NE(target->GetID(), Own()->GetID());
    EXPECT_FALSE(Enemy(1)->GetAttackTarget());
    Frames(25);
    EXPECT_FALSE(decoy);
    EXPECT_FALSE(Enemy(0)->GetAttackTarget());
}

TEST_F(SkillsTest, TheEndOfADecoyWakesNobody) {
    // Range 9 reaches both enemies. One is then killed and the other stopped, and the decoy's end,
    // which otherwise clears their targets, must not put either into another state.
    const auto decoy = Release({EnumAISkillType::TauntEnemy, 0, 9}, At(*Enemy(0)));
    Frames(3);
    ASSERT_TRUE(Enemy(0)->GetAttackTarget() && Enemy(1)->GetAttackTarget());
    Enemy(0)->OnAttacked(5000, EnumAttackType::None, nullptr, {}, Own());
    Send("action_quit");  // all others stop
    Frames(25);
    EXPECT_FALSE(decoy);
    EXPECT_EQ(Enemy(0)->GetTransform().Find("skin")->Owner().Get<engine::Animator>()->StateName(), "Die");
    EXPECT_EQ(Enemy(1)->GetCurState(), EnumAICharacterState::Stop);
}

TEST_F(SkillsTest, ADecoyMayEndBeforeItsEffectIsThere) {
    constexpr const char* kFile = "3dui%high%effects%rtsbattle%decoy.assetbundle";
    AssetUpdateManager::GetAssetInfo("3dui", kFile)->m_is_local = kMustDownload;
    BinDatabase::SetLoginOver(false);  // until then nothing that was waited for is handed over
    const auto decoy = Release({EnumAISkillType::TauntEnemy, 0, 2, 1}, At(*Enemy(0)));
    Frames(20);
    EXPECT_FALSE(decoy);
    // The file has to be there before the login is reported over, so that the effect is handed
    // over when the decoy is already gone.
    ASSERT_TRUE(Until([&] { return !AssetUpdateManager::IsBeingFetched("3dui", kFile); }));
    BinDatabase::SetLoginOver(true);
    Frames(20);
    EXPECT_FALSE(m_battle->EffectRoot()->GetTransform().Find("effect_skill_6"));
}

TEST_F(SkillsTest, TheNewestFlareIsFollowed) {
    const auto first = Release({EnumAISkillType::Signal, 0, 2, 2}, {20, 0, 20});
    Frames(7);
    EXPECT_TRUE(Own()->IsInSignal);
    EXPECT_EQ(Own()->GetCurState(), EnumAICharacterState::Move);
    Release({EnumAISkillType::Signal, 0, 2, 4}, {30, 0, 30});
    // The first flare's two seconds end in here, 23 frames after it began, while the second still
    // has time left.
    Frames(16);
    EXPECT_FALSE(first);
    EXPECT_TRUE(Own()->IsInSignal);  // the end of the old one changes nothing
    PlaceCommander(1, 3);
    EXPECT_TRUE(Own(2)->IsInSignal);
    Frames(25);
    EXPECT_FALSE(Own()->IsInSignal);
    EXPECT_FALSE(Now().orders.m_current_signal);
}

TEST_F(SkillsTest, SkillsOutsideTheSceneDoNothingOnceItIsGone) {
    std::vector<engine::Ref<AISkillBase>> skills;
    for (const auto type : {EnumAISkillType::Cannon, EnumAISkillType::Heal, EnumAISkillType::Signal,
                            EnumAISkillType::TauntEnemy, EnumAISkillType::SoliderAddAtkSpeed}) {
        skills.push_back(Release({type, 10, 3, 2, 2}, {20, 0, 20}));
        // Taken out from under the scene, so destroying the battle doesn't take them along.
        skills.back()->GetTransform().SetParent(nullptr);
    }
    engine::Scene::DestroyNow(m_battle);
    Frames(40);
    // They are still there after their two seconds, because without a battle they don't even run
    // to their own end.
    for (const auto& skill : skills)
        EXPECT_TRUE(skill);
}

TEST_F(SkillsTest, ABattleThatIsLeftStopsItsSkills) {
    for (int type = 0; type < 10; ++type)
        Release({static_cast<EnumAISkillType>(type), 10, 5, 1, 5}, At(*Own()));
    Send("action_quit_scene");
    Frames(30);
    EXPECT_EQ(m_scene->GetTransform().Find("battle_root/skill_root")->ChildCount(), 0);
    Enter("2");
    PlaceCommander(1, 1);
    // A soldier of the next battle must inherit nothing, so boosts and flares have to be gone from
    // the battle's state as well as from skill_root.
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 0);
    EXPECT_FALSE(Own()->IsInSignal);
}

}  // namespace
}  // namespace game
