/*
 * Taps on the battlefield by sending clicks with a collider name and a point, then checks the
 * exact messages and prices that follow. What a tap does depends on what was chosen before it: a
 * troop or a skill is picked by its own message, and the next tap on suitable ground uses it. The
 * troop, floor, key and 45 points that show up in the expectations come from Enter. The last test
 * covers effects that load later than they are asked for or taken back.
 */
#include "battle/battle_scene_test.h"

namespace game {
namespace {

class BattleTapTest : public BattleSceneTest {
  protected:
    // Empties m_told first, so a test can compare the whole list with what this one tap caused.
    // The default point is the first own place.
    void Tap(const std::string& collider, float x = 50, float z = 50) {
        m_told.clear();
        Send("action_click", R"({"position":{"x":)" + std::to_string(x) + R"(,"y":3,"z":)" +
                                 std::to_string(z) + R"(},"name":")" + collider + "\"}");
    }
    static constexpr const char* kClosed = "RpgInvestigateTipsPop:action_close";
};

TEST_F(BattleTapTest, DropsTroopsUntilNoneAreLeft) {
    Enter();
    Send("action_troop_clicked", R"({"troop_id":4})");
    Tap("battle_area_collider");
    // The first drop also starts the battle and reports the entry, with floor 3 from Enter and the
    // key 1234 sent as a1234. Order matters in this comparison.
    EXPECT_EQ(m_told, (std::vector<std::string>{kClosed,
                                                "RpgDispatchTroopsMain:action_confirm_troop {\"troop_id\":4}",
                                                "RTSBattle:action_confirm_dungeon_rpg_enter "
                                                "{\"floor_id\":3,\"battle_key\":\"a1234\"}"}));
    EXPECT_EQ(Now().GetBattleState(), EnumBattleState::Start);
    Tap("battle_area_collider");
    // The battle is already running, so no entry is reported again; the 150 from Enter comes back
    // as alive_num.
    EXPECT_EQ(m_told,
              (std::vector<std::string>{kClosed,
                                        "RpgDispatchTroopsMain:action_update_troop_alive_num "
                                        "{\"troop_id\":4,\"alive_num\":150}",
                                        "RpgDispatchTroopsMain:action_confirm_troop {\"troop_id\":4}"}));
    // Nothing is left to drop, so the area that shows where troops may go is scaled to nothing.
    EXPECT_EQ(m_scene->GetTransform().Find("dispatch_area_root")->LocalScale().x, 0);
    Tap("battle_area_collider");
    EXPECT_EQ(m_told, std::vector<std::string>{kClosed});
    Tap("valid_collider");
    // The tip has an empty text and not a missing one, hence the blank at the end.
    EXPECT_EQ(m_told,
              (std::vector<std::string>{kClosed, "RpgBattleMain:action_add_click_send_troop_area_tip "}));
}

TEST_F(BattleTapTest, SkillsCostTheirNextPrice) {
    SendCommanders({{10, 1000}, {10, 1000}});
    // Each use takes the next price of the list: 10, 20, then 30 for skill 9. Skill 8 costs 100 at
    // first.
    Enter("2", R"({"skill_id":9,"skill_type":2,"skill_value":5,"skill_duration":1,"skill_range":8,
                   "effect_frequency":2,"command_point_list":[10,20,30]},
                  {"skill_id":8,"skill_type":7,"skill_value":2000,"skill_duration":1,
                   "command_point_list":[100,1]})");
    PlaceCommander(1, 1);
    Send("action_skill_clicked", R"({"skill_id":9})");
    EXPECT_EQ(m_battle->Brief().m_command_point, 45);  // waits for the ground

    // Points left after each tap. The wrong collider and the point outside cost nothing, then 45 -
    // 10 = 35 and 35 - 20 = 15. The third use would cost 30, so the points stay at 15.
    struct {
        const char* collider;
        float x;
        int points;
    } taps[] = {
        {"base_collider", 50, 45},  {"valid_collider", -5, 45},  // beside the field
        {"valid_collider", 50, 35}, {"valid_collider", 50, 15}, {"valid_collider", 50, 15},  // too dear
    };
    for (const auto& tap : taps) {
        Tap(tap.collider, tap.x);
        EXPECT_EQ(m_battle->Brief().m_command_point, tap.points) << tap.collider << " " << tap.x;
    }
    EXPECT_EQ(Now().GetBattleState(), EnumBattleState::Start);
    // 15 + 20 = 35 pays the 30 that was too dear before and leaves 5, so the refused tap did not
    // use up a price.
    Send("action_add_command_num", R"({"m_num":20})");
    Tap("valid_collider");
    EXPECT_EQ(m_battle->Brief().m_command_point, 5);
    EXPECT_EQ(Told("RpgDispatchTroopsMain:action_confirm_skill {\"skill_id\":9}"), 1u);

    // 5 + 95 = 100, exactly the price of skill 8, so having just enough is enough.
    Send("action_add_command_num", R"({"m_num":95})");
    Send("action_skill_clicked", R"({"skill_id":8})");  // needs no ground
    EXPECT_EQ(m_battle->Brief().m_command_point, 0);
    // The skill_value of 2000 reaches the own commander without a tap.
    EXPECT_EQ(Own()->GetAttackSpeedBuff(), 2000);
}

TEST_F(BattleTapTest, CirclesComeAndGo) {
    Enter("");
    // Counts by name and active state, since a circle that was taken back may stay below the root
    // switched off.
    const auto circles = [&] {
        int active = 0;
        for (engine::Transform* child : m_battle->EffectRoot()->GetTransform().Children())
            active += child->Name() == "effect_click_circle_guide" && child->Owner().IsActive();
        return active;
    };
    const char* circle = R"({"world_pos":{"x":5,"y":0,"z":6},"repeat_time":2})";
    Send("action_click_send_troop_area_circle_effect", circle);
    // Taken back while still loading, so the first circle must not appear when it arrives; just
    // the second request may show one.
    Send("action_destroy_send_troop_area_circle_effect");  // before it is there
    Send("action_click_send_troop_area_circle_effect", circle);
    ASSERT_TRUE(Until([&] { return m_battle->EffectRoot()->GetTransform().ChildCount() > 0; }));
    EXPECT_TRUE(FramesUntil([&] { return circles() == 1; }, 30));
    Send("action_destroy_send_troop_area_circle_effect");
    // Time for a late circle or a repeat to appear, which must not happen.
    Frames(40);
    EXPECT_EQ(circles(), 0);
}

}  // namespace
}  // namespace game
