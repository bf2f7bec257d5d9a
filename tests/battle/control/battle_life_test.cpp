/*
 * Plays whole battles and checks how they begin, end, pause and follow one another in one scene.
 * Most tests send the commanders, enter, place some of them, begin, run frames and then read the
 * unit lists or count the told results. Many of them leave a battle at an awkward moment, such as
 * while it is paused, hidden, still loading or in the middle of a message, and check that the next
 * one starts fresh. Results are told some frames after the battle state changes, so the tests tell
 * the state and the news apart. Time scale, BattleSceneMgr::Instance and the pools outlive a
 * single battle and are checked for leftovers.
 */
#include "battle/battle_scene_test.h"
#include "core/bus/session.h"
#include "platform/engine/animator.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"

namespace game {
namespace {

// Both results come without text, so the bare key is the whole entry that Told compares.
constexpr const char* kWon = "RTSBattle:action_battle_success";
constexpr const char* kLost = "RTSBattle:action_battle_lose";

class BattleLifeTest : public BattleSceneTest {
  protected:
    // The whole battle, and everything that happened in it.
    std::vector<std::string> Fight(uint64_t seed, const std::vector<Commander>& commanders) {
        // Seeded before the units are made, so anything random in setting them up repeats too.
        engine::Random::Seed(seed);
        SendCommanders(commanders);
        Enter("2,2");
        // Forgets the result of an earlier fight, which would otherwise end the loop below before
        // its first frame.
        m_told.clear();
        PlaceCommander(1, 1);
        PlaceCommander(1, 2);
        Send("action_battle_begin");
        std::vector<std::string> events;
        // Gives up after 3000 frames of 0.05 seconds, 150 seconds of battle, so a fight that
        // nobody wins fails the test instead of hanging it.
        for (int frame = 0; frame < 3000 && !Told(kWon) && !Told(kLost); ++frame) {
            Frames(1, 0.05);
            std::string state;
            // One string per frame with hit points and position of each unit. An empty entry is
            // written as a dash, so the frame in which a unit vanishes is part of the comparison
            // as well.
            for (const auto* list :
                 {&Now().targets.m_attacker_troop_list, &Now().targets.m_defender_troop_list})
                for (const auto& unit : *list)
                    state += unit ? std::to_string(unit->GetCurrentHP()) + "@" +
                                        std::to_string(unit->GetTransform().Position().x) + "," +
                                        std::to_string(unit->GetTransform().Position().z) + " "
                                  : "- ";
            events.push_back(state);
        }
        // m_told is copied and not moved, since the caller still counts the results in it.
        events.insert(events.end(), m_told.begin(), m_told.end());
        return events;
    }
};

// The stronger side wins by its own blows, and a second battle in the same scene plays as the first one did.
TEST_F(BattleLifeTest, UnitsDecideAndTheSameSeedReplays) {
    // Two units of 300 attack and 3000 hit points meet two of 50 and 1000, so one blow of the
    // first takes about a third of an enemy if nothing else changes it.
    const std::vector<Commander> strong{{300, 3000, 2}, {50, 1000}};
    const std::vector<std::string> first = Fight(5, strong);
    EXPECT_EQ(Told(kWon), 1u);
    EXPECT_EQ(Told(kLost), 0u);
    // A dead enemy may already have been removed, which leaves an empty entry in the list.
    for (const auto& enemy : Now().targets.m_defender_troop_list)
        EXPECT_TRUE(!enemy || enemy->IsDead());
    Send("action_quit_scene");
    // Gives objects that are removed or returned with a delay the time to leave the roots.
    Frames(7);
    for (const char* root : {"ai_root", "skill_root", "effect_root", "bullet_root", "tombstone_root"})
        EXPECT_EQ(m_scene->GetTransform().Find(std::string("battle_root/") + root)->ChildCount(), 0) << root;

    // Compares every frame of both fights, so a random draw, a unit or a timer left over from the
    // first battle shows up as a difference.
    EXPECT_EQ(Fight(5, strong), first);
    Send("action_quit_scene");
    Frames(2);

    // The same stats with the sides exchanged, so the result depends on the units and not on the
    // side.
    Fight(5, {{50, 1000}, {300, 3000}});
    EXPECT_EQ(Told(kLost), 1u);
    EXPECT_EQ(Told(kWon), 0u);
}

TEST_F(BattleLifeTest, EndsAsItIsTold) {
    // One point of attack against 100000 hit points: nobody can fall in the few frames of a case,
    // so each end comes from the case itself. The list is sent once and has to serve all the
    // cases, although the scene is quit after each.
    SendCommanders({{1, 100000}, {1, 100000}});
    struct {
        const char* name;
        std::function<void()> end;
        // How often the defeat must have been told once the scene has been left.
        size_t lost;
    } cases[] = {
        {"quit", [&] { Send("action_quit"); }, 1},
        {"time over", [&] { Send("action_battle_end_countdown_end"); }, 1},
        {"quit twice",
         [&] {
             // The second end finds the battle already lost and must not tell it again.
             Send("action_quit");
             Send("action_battle_end_countdown_end");
         },
         1},
        {"retreat",
         [&] {
             // A retreat counts as a defeat, but is told later than a quit; hence the frames
             // before the scene is left.
             Now().SetBattleState(EnumBattleState::Retreat);
             EXPECT_EQ(Own()->GetCurState(), EnumAICharacterState::Retreat);
             Frames(10);
         },
         1},
        {"left while it is won",
         [&] {
             // 200000 is twice the enemy's hit points. One frame later the state is Win, but the
             // news is still waiting, and quitting the scene now has to drop it: neither result is
             // told.
             Enemy()->OnAttacked(200000, EnumAttackType::None, nullptr, {}, Own());
             Frames(1);
             EXPECT_EQ(Now().GetBattleState(), EnumBattleState::Win);
         },
         0},
        {"left while it pauses", [&] { Send("action_pause_game"); }, 0},
        {"left by a script that hears of its end",
         [&] {
             // The scene is quit from inside the message that tells the defeat, so the battle goes
             // away while its own code is still on the call stack.
             m_on_told = [&](const std::string& key) {
                 if (key == kLost) Send("action_quit_scene");
             };
             Send("action_quit");
             m_on_told = nullptr;
         },
         1},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        m_told.clear();
        Enter();
        PlaceCommander(1, 1);
        Send("action_battle_begin");
        Frames(5);
        one.end();
        Send("action_quit_scene");
        // The second quit finds no battle and must do no harm.
        Send("action_quit_scene");
        // Matters most for the case that pauses: a battle that is left must give the time back.
        EXPECT_EQ(engine::Time::Scale(), 1);
        EXPECT_FALSE(m_battle->Current());
        Frames(20);
        EXPECT_EQ(Told(kLost), one.lost);
        EXPECT_EQ(Told(kWon), 0u);  // nothing of the old battle arrives later
    }
}

TEST_F(BattleLifeTest, PauseHoldsTheNewsOfVictory) {
    SendCommanders({{1, 100}, {1, 100}});
    // Without enemies the battle is won in its first frame, so the test needs no fighting.
    Enter("");
    PlaceCommander(1, 1);
    Send("action_battle_begin");
    Frames(1);
    EXPECT_EQ(Now().GetBattleState(), EnumBattleState::Win);
    Frames(5);
    Send("action_pause_game");
    // Fifty frames would be more than enough for the news if the wait went on during the pause.
    // After resuming, six frames suffice.
    Frames(50);
    EXPECT_EQ(Told(kWon), 0u);
    Send("action_resume_game");
    Frames(6);
    EXPECT_EQ(Told(kWon), 1u);
}

TEST_F(BattleLifeTest, ASceneThatEndsInTheMiddleLeavesNothing) {
    SendCommanders({{10, 1000}, {10, 1000}});
    Enter();
    PlaceCommander(1, 1);
    Send("action_battle_begin");
    Send("action_pause_game");
    // Destroyed without quitting first, and while paused, so the scene itself has to restore the
    // time scale and give up Instance.
    engine::Scene::Destroy(m_scene);
    Frames(1);
    EXPECT_EQ(engine::Time::Scale(), 1);
    EXPECT_FALSE(BattleSceneMgr::Instance);
    Send("action_battle_begin");  // nobody is left to hear it

    NewScene();
    // Whatever the destroyed battle said must not count as the result of the new one.
    m_told.clear();
    SendCommanders({{300, 3000}, {50, 500}});
    Enter();
    PlaceCommander(1, 1);
    Send("action_battle_begin");
    EXPECT_TRUE(FramesUntil([&] { return Told(kWon) > 0; }, 2000, 0.05));
}

// Whichever way a battle is left, none of it is there in the next one.
TEST_F(BattleLifeTest, WhatEndsEndsWhole) {
    const auto tombs = [&] {
        return m_scene->GetTransform().Find("battle_root/tombstone_root")->ChildCount();
    };
    const std::function<void()> ways[] = {
        [&] { Send("action_quit_scene"); }, [&] { NewScene(); },  // the old one is still there
        [&] {                                                     // what a reload does
            Session::End();
            EXPECT_FALSE(BattleSceneMgr::Instance);
            NewScene();
        },
        [] {},  // the next battle is entered at once
    };
    // Four ways, each running and paused, make eight rounds in a row; each round also starts from
    // what the one before left behind.
    for (const bool is_paused : {false, true}) {
        for (size_t way = 0; way < std::size(ways); ++way) {
            SCOPED_TRACE(std::to_string(way) + (is_paused ? " paused" : ""));
            SendCommanders({{10, 1000}, {10, 1000}});
            Enter("1,2");
            PlaceCommander(1, 1);
            PlaceCommander(2, 2);
            Send("action_battle_begin");
            Frames(3);
            // Its tombstone is still loading when the battle ends.
            Own()->OnAttacked(5000, EnumAttackType::None, nullptr, {}, nullptr);
            if (is_paused) Send("action_pause_game");
            // A Ref turns false when its object is gone, so the old unit can be checked later
            // without touching freed memory.
            const engine::Ref<AICharacterTroop> old = Own(1);
            ways[way]();
            // Leaving the old battle may tell a defeat, which is not to be counted against the new
            // one.
            m_told.clear();

            SendCommanders({{300, 3000}, {50, 500}});
            Enter("2");
            // No frame has passed since the old battle was left, so its units must be gone at once
            // and not at the end of a frame.
            EXPECT_FALSE(old);
            EXPECT_EQ(engine::Time::Scale(), 1);
            // The old battle had two enemies and this one has one; more would mean the lists were
            // carried over.
            EXPECT_EQ(Now().targets.m_defender_troop_list.size(), 1u);
            EXPECT_TRUE(Now().targets.m_attacker_troop_list.empty());
            PlaceCommander(1, 1);
            Send("action_battle_begin");
            ASSERT_TRUE(FramesUntil([&] { return Told(kWon) > 0; }, 2000, 0.05));
            // The tombstone that was loading belongs to the battle that ended, and has had a whole
            // fight's time to turn up here.
            EXPECT_EQ(tombs(), 0);
            EXPECT_EQ(Told(kLost), 0u);
            Send("action_quit_scene");
        }
    }
}

TEST_F(BattleLifeTest, WhatComesLateBeginsNoBattle) {
    SendCommanders({{10, 1000}, {10, 1000}});
    Enter();
    Send("action_quit_scene");
    m_told.clear();
    // All of these act on a battle. With none running they must neither make one nor answer the
    // scripts.
    for (const char* action : {"action_pause_game", "action_quit", "action_battle_begin",
                               "action_battle_start_countdown_end", "action_click", "on_drag_start"})
        Send(action);
    EXPECT_FALSE(m_battle->Current());
    EXPECT_TRUE(m_told.empty());
    Send("action_on_scene_loaded", R"({"map_id":7})");
    EXPECT_EQ(engine::Time::Scale(), 1);
}

// As behind a full screen, also while they wait, strike or are on their way.
TEST_F(BattleLifeTest, AFightThatIsHiddenNowAndThenIsFoughtOut) {
    for (const int seed : {1, 2, 3}) {
        SCOPED_TRACE(seed);
        engine::Random::Seed(static_cast<uint64_t>(seed));
        m_told.clear();
        SendCommanders({{300, 3000}, {50, 500}, {300, 3000, 1, 5}});
        // The first seed enters with the scene shown, the other two with it hidden, so units are
        // also created under an inactive root.
        m_scene->SetActive(seed == 1);
        Enter("2,2");
        // Entering again replaces the battle just set up: two units are expected below ai_root,
        // not four.
        Enter("2,2");
        EXPECT_EQ(m_scene->GetTransform().Find("battle_root/ai_root")->ChildCount(), 2);
        m_scene->SetActive(true);
        PlaceCommander(1, 1);
        PlaceCommander(3, 2);
        Send("action_battle_begin");
        const bool is_over = FramesUntil(
            [&] {
                // The draws come from the seeded generator, so each seed hides the scene at the
                // same moments on every run. The frames inside run while it is hidden; only then
                // is the result looked for.
                if (engine::Random::Range(0, 20) == 0) {
                    m_scene->SetActive(false);
                    Frames(engine::Random::Range(1, 10), 0.05);
                    m_scene->SetActive(true);
                }
                return Told(kWon) > 0;
            },
            3000, 0.05);
        EXPECT_TRUE(is_over);
        // Switching off and on once more after the end: the dead enemy must stay in Die and not
        // begin with its first animation again.
        m_scene->SetActive(false);
        m_scene->SetActive(true);
        EXPECT_EQ(Enemy()->GetTransform().Find("skin")->Owner().Get<engine::Animator>()->StateName(), "Die");
        Send("action_quit_scene");
    }
}

TEST_F(BattleLifeTest, ACommanderStartsWhereHeWasMovedAndRetreatsFromAHiddenField) {
    SendCommanders({{1, 1000}, {1, 1000}});
    Enter();
    PlaceCommander(1, 1);
    Frames(2);
    engine::Transform& commander = Own()->GetTransform();
    // Far from his place at x 50, z 50, as if he had been dragged there before the start.
    commander.SetPosition({20, 0, 20});
    Send("action_battle_begin");
    ASSERT_TRUE(FramesUntil([&] { return commander.Position().x != 20; }, 100, 0.05));
    // At the first frame that moves him he is still within a step of x 20. Had the start put him
    // back on his place, x would be near 50.
    EXPECT_LT(commander.Position().x, 21);

    Frames(3, 0.05);
    m_scene->SetActive(false);
    Now().SetBattleState(EnumBattleState::Retreat);
    // Half a second while the scene is hidden: the defeat is told on time although nobody sees the
    // retreat.
    Frames(10, 0.05);
    EXPECT_EQ(Told(kLost), 1u);
    m_scene->SetActive(true);
    // The way out is finished once the scene is shown again. The unit is switched off at its end
    // and not destroyed, so the reference stays good.
    EXPECT_TRUE(FramesUntil([&] { return !commander.Owner().IsActive(); }, 1000, 0.05));
}

// The scripts load the scene a second time, after they have said what comes to it.
TEST_F(BattleLifeTest, WhatNoFightHasUsedIsThereInTheNextBattle) {
    SendCommanders({{10, 1000}, {10, 1000}});
    Enter("2,2", R"({"skill_id":1,"skill_type":2})");
    PlaceCommander(1, 2);
    // Loads the scene again and looks at what belongs to the attack: troop, skill, scene state and
    // the commander on place 2. The two enemies are expected in either case, since they belong to
    // the map.
    const auto check = [&](bool is_attack_there) {
        Send("action_on_scene_loaded", R"({"map_id":7})");
        EXPECT_EQ(Now().targets.m_defender_troop_list.size(), 2u);
        EXPECT_EQ(Now().spawning.GetTroopInfo(4) != nullptr, is_attack_there);
        EXPECT_EQ(Now().skills.GetSkillInfo(1) != nullptr, is_attack_there);
        EXPECT_EQ(Now().GetSceneState(),
                  is_attack_there ? EnumSceneState::SendTroop : EnumSceneState::Detect);
        EXPECT_EQ(Now().spawning.GetCommanderTransByPosIndex(2) != nullptr, is_attack_there);
    };
    check(true);
    // The second load must find the same things as the first, so loading may not use them up.
    check(true);
    // As in a fresh battle: a free place gets one more commander, and a taken one is refused.
    PlaceCommander(1, 1);
    // Place 2 is taken by commander 1, so this one is refused. The list then holds commander 1
    // twice, on places 2 and 1.
    PlaceCommander(2, 2);
    Frames(1);
    ASSERT_EQ(Now().targets.m_attacker_troop_list.size(), 2u);
    EXPECT_EQ(Now().spawning.GetCommanderTransByPosIndex(2), &Own()->GetTransform());
    EXPECT_EQ(Own()->GetTroopId(), 1);
    Send("action_battle_begin");
    // Once a battle has begun, its attack is used up: the next load goes back to Detect without
    // troop, skill or commander.
    check(false);
}

TEST_F(BattleLifeTest, TheWorldIsThereAfterTheBattle) {
    auto* world = engine::SceneObject::Create("world");
    // The effect hangs below an object outside the battle scene. Quitting clears the battle's
    // effects but must leave this one, even while its parent is hidden.
    ResMgr::LoadEffect("ui_effect/curve_move_cuver", {}, {}, world);
    ASSERT_EQ(world->GetTransform().ChildCount(), 1);
    world->SetActive(false);
    Enter();
    Send("action_quit_scene");
    Frames(1);
    EXPECT_EQ(world->GetTransform().ChildCount(), 1);
}

TEST_F(BattleLifeTest, AResultIsToldOnce) {
    SendCommanders({{1, 100}, {1, 100}});
    Enter("");
    PlaceCommander(1, 1);
    Send("action_battle_begin");
    Frames(1);
    ASSERT_EQ(Now().GetBattleState(), EnumBattleState::Win);
    // The countdown and the sending below both start a battle that waits. On one already won they
    // must change nothing, or the victory would be found and told again.
    Send("action_battle_start_countdown_end");
    Frames(5);
    Now().StartBySending();  // by a skill
    Frames(40);
    EXPECT_EQ(Told(kWon), 1u);
    EXPECT_EQ(Told(kLost), 0u);
}

TEST_F(BattleLifeTest, AFightBeginsAnewOnCommandAndNotByALaterSkill) {
    SendCommanders({{10, 1000}, {10, 1000}});
    Enter();
    Now().StartBySending();
    EXPECT_EQ(Now().GetBattleState(), EnumBattleState::Start);
    Now().SetBattleState(EnumBattleState::NotStart);
    // Sending starts a battle once. After the state has been set back, a second sending leaves it
    // at NotStart, while the command below starts it again even after a quit.
    Now().StartBySending();
    EXPECT_EQ(Now().GetBattleState(), EnumBattleState::NotStart);
    Send("action_quit");
    PlaceCommander(1, 1);
    Send("action_battle_begin");
    Frames(2);
    EXPECT_EQ(Now().GetBattleState(), EnumBattleState::Start);
}

TEST_F(BattleLifeTest, PlacesAddUpUntilTheSetUpTakesThem) {
    SendCommanders({{10, 1000}, {10, 1000}});
    const std::string places = R"({"self_pos":[],"enemy_pos":[)" + Place(50, 56, 5) + "," + Place(50, 56, 5) +
                               R"(],"enemy_id":[2,2]})";
    Send("action_init_troop_pos", places);
    // Two messages with two enemies each, and the load takes all four. It also empties the store,
    // so the next single message gives two and not six.
    Send("action_init_troop_pos", places);
    Send("action_on_scene_loaded", R"({"map_id":7})");
    EXPECT_EQ(Now().targets.m_defender_troop_list.size(), 4u);
    Send("action_init_troop_pos", places);
    Send("action_on_scene_loaded", R"({"map_id":7})");
    EXPECT_EQ(Now().targets.m_defender_troop_list.size(), 2u);
}

TEST_F(BattleLifeTest, ASceneMayEndWhileItsBattleBegins) {
    const auto destroy_when_told = [&](const std::string& asked) {
        // The key is copied into the hook because the argument is a temporary that is gone when
        // the message arrives.
        m_on_told = [=](const std::string& key) {
            if (key == asked) engine::Scene::DestroyNow(&BattleSceneMgr::Instance->Owner());
        };
    };
    // In this mode loading the scene asks the scripts for the commanders, and the hook destroys
    // the scene in the middle of that question.
    BattleSceneMgr::IsSimulator = true;
    destroy_when_told("RTSBattle:action_get_commander_info");
    Send("action_on_scene_loaded", R"({"map_id":7})");
    EXPECT_FALSE(BattleSceneMgr::Instance);

    // Kept in a variable because RemoveListener needs the same callback that was added.
    const Messenger::TableCallback destroy(
        [](const engine::Table&) { engine::Scene::DestroyNow(&BattleSceneMgr::Instance->Owner()); });
    MsgManager::AddListener("RTSBattle:action_load_scene", destroy);
    NewScene();
    // m_scene and m_battle may already point to a destroyed scene here, so the test asks Instance
    // instead.
    EXPECT_TRUE(FramesUntil([] { return !BattleSceneMgr::Instance; }));
    MsgManager::RemoveListener("RTSBattle:action_load_scene", destroy);
    // The flag is static and would otherwise carry over into whatever runs next.
    Session::End();
    EXPECT_FALSE(BattleSceneMgr::IsSimulator);  // the next scripts play real battles
}

TEST_F(BattleLifeTest, AnythingMayBeAskedOfASceneThatWasNeverSwitchedOn) {
    auto* hidden = engine::SceneObject::Create("hidden");
    hidden->SetActive(false);
    // Added to an inactive object, so the manager has not gone through its start and has no battle
    // when the calls arrive.
    auto* battle = hidden->Add<BattleSceneMgr>();
    for (const char* key : {"Init", "action_battle_begin", "action_pause_game", "action_send_troop_btn",
                            "action_quit", "NotifyGeneralTower3Open", "CloseInvestigateEffect"})
        EXPECT_TRUE(battle->RunNamed(key)) << key;
    battle->AddCommandPoint(1, *hidden);
    EXPECT_FALSE(battle->Prepare());
    engine::Scene::DestroyNow(hidden);
    Frames(1);
    // action_pause_game was among the calls, and must not leave the time standing still.
    EXPECT_EQ(engine::Time::Scale(), 1);
}

// The scene is part of what a pool is loading.
TEST_F(BattleLifeTest, ASceneMaySetThePoolsUpAnew) {
    // Makes the next load set up the pools while the scene itself is being loaded through them.
    ResMgr::m_has_init = false;
    NewScene();
    EXPECT_TRUE(ResMgr::m_has_init);
    Frames(2);
    NewScene();
}

TEST_F(BattleLifeTest, CommandersArePlacedMovedAndTaken) {
    SendCommanders({{10, 1000}, {20, 2000, 2}});
    Enter("2");
    // Enemy ids begin at 101, so they stay apart from own units, whose id is the number of their
    // place.
    EXPECT_EQ(Enemy()->GetID(), 101);
    EXPECT_EQ(Enemy()->Name(), "[101]troop_Rider");
    PlaceCommander(1, 2);
    EXPECT_EQ(m_told.back(),
              "RTSBattle:action_set_self_pos_commander_dict {\"pos_index\":2,\"commander_id\":1}");
    PlaceCommander(2, 3);
    EXPECT_EQ(Own(0)->Name(), "[2]troop_Solider");
    // Place 3 has direction 3 in Enter, which turns the unit to 90 degrees.
    EXPECT_EQ(Own(1)->GetTransform().Angles().y, 90);

    // Moving to a free place changes name and id with the place, but not the position in the list.
    Send("action_change_commander_pos_index", R"({"old_pos_index":2,"new_pos_index":1})");
    EXPECT_EQ(Own(0)->Name(), "[1]troop_Solider");
    EXPECT_EQ(Own(0)->GetID(), 1);
    EXPECT_FALSE(Now().spawning.GetCommanderTransByPosIndex(2));
    // Place 3 is taken, so the two commanders swap: the first goes from 1 to 3 and the rider from
    // 3 to 1.
    Send("action_change_commander_pos_index", R"({"old_pos_index":1,"new_pos_index":3})");
    EXPECT_EQ(Own(0)->Name(), "[3]troop_Solider");
    EXPECT_EQ(Own(1)->Name(), "[1]troop_Rider");

    const engine::Ref<AICharacterTroop> taken = Own(1);
    Send("action_delete_commander", R"({"pos_index":1})");
    Frames(1);
    EXPECT_FALSE(taken);
    EXPECT_EQ(Now().targets.m_attacker_troop_list.size(), 1u);
}

TEST_F(BattleLifeTest, CommandsThatMakeNoSenseAreLogged) {
    SendCommanders({{10, 1000}, {20, 2000}});
    Enter();
    PlaceCommander(1, 1);
    // Each entry breaks one rule: a taken place, commander 9 of two, place 99 of three, a missing
    // or wrongly typed field, an empty place to move from, a number too large to hold, or text
    // that is no JSON.
    const std::pair<const char*, const char*> cases[] = {
        {"action_create_commander", R"({"commander_id":1,"pos_index":1})"},
        {"action_create_commander", R"({"commander_id":9,"pos_index":2})"},
        {"action_create_commander", R"({"commander_id":1,"pos_index":99})"},
        {"action_create_commander", R"({"commander_id":1})"},
        {"action_change_commander_pos_index", R"({"old_pos_index":3,"new_pos_index":1})"},
        {"action_enter_attack", R"({"enter_param":"{}","battle_key":"1"})"},
        {"action_enter_attack", "no json"},
        {"action_init_troop_pos", R"({"enemy_pos":[{"pos":{"x":1e999,"y":0,"z":0},"direction":1}]})"},
        {"action_skill_clicked", R"({"skill_id":5})"},
        {"action_troop_clicked", R"({"troop_id":99})"},
        {"action_click", R"({"position":{"x":"a"},"name":"valid_collider"})"},
        {"action_click", R"({"position":{"x":1,"y":0,"z":1},"name":"block_collider"})"},
        {"action_add_command_num", R"({"m_num":{}})"},
        {"action_parse_commander_info", R"([{"a0":1}])"},
        {"action_click_send_troop_area_circle_effect",
         R"({"world_pos":{"x":1,"y":0,"z":1},"repeat_time":0})"},
        {"action_load_scene", "[]"},
        {"action_set_test", "{}"},
    };
    Now().SetSceneState(EnumSceneState::Detect);
    for (const auto& [action, json] : cases) {
        // A fresh capture for each case, so the log of one cannot pass for that of the next.
        engine::LogCapture log;
        Send(action, json);
        EXPECT_NE(log.Text(), "") << action << " " << json;
        EXPECT_EQ(Now().targets.m_attacker_troop_list.size(), 1u);
        EXPECT_EQ(m_battle->Brief().m_command_point, 45);
    }
    // After all the refused commands a proper one still works.
    PlaceCommander(2, 2);
    EXPECT_EQ(Now().targets.m_attacker_troop_list.size(), 2u);
}

TEST_F(BattleLifeTest, ScriptsLeaveOutKindsOfTargets) {
    SendCommanders({{10, 1000}, {20, 2000}});
    Enter("2");
    PlaceCommander(1, 1);
    Frames(2);
    engine::ScriptState script({[](const std::string&) { return std::nullopt; }, nullptr});
    script.BindClasses();
    // The enemy is of kind 1. Numbers in a list are kinds to leave out, so {2, 8} finds it
    // although the table has a key 1. With true or false as values the keys are the kinds, and
    // even false leaves its kind out.
    const std::pair<const char*, bool> cases[] = {
        {"nil", true},
        {"{2, 8}", true},
        {"{8, 1}", false},
        {"{[2] = true}", true},
        {"{[1] = false}", false},
        {"{[1] = true, [2] = true}", false},
        {"{[8] = true, [1] = true}", false},
    };
    for (const auto& [kinds, finds] : cases) {
        const engine::List found =
            script.RunText(std::string("local battle = BattleSceneMgr.Instance "
                                       "return battle:FindTarget(battle:GetMyAttackerTroop()[1], ") +
                               kinds + ") ~= nil",
                           "test");
        EXPECT_EQ(found.at(0).As<bool>(), finds) << kinds;
    }
}

TEST_F(BattleLifeTest, ScriptsHearWhoAimsAtAUnit) {
    SendCommanders({{10, 1000}, {20, 2000, 2}});
    Enter("2");
    PlaceCommander(1, 1);
    // Aimed by hand, so the test need not wait for the enemy to choose. That enemy has type 2 and
    // is looked up below at [2][1].
    Enemy()->SetAttackTarget(Own());
    engine::ScriptState script({[](const std::string&) { return std::nullopt; }, nullptr});
    script.BindClasses();
    // The units stand six cells apart, well within 50. The limit of 1e9 lets the nearest be found,
    // while a limit of 0 leaves nobody and a distance of 0.
    const engine::List found = script.RunText(R"(
        local battle = BattleSceneMgr.Instance
        local own, enemy = battle:GetMyAttackerTroop()[1], battle:GetDefendTroop()[1]
        local least, nearest = battle:BuildingFindNearestTarget(enemy, 50, 1e9, nil)
        local far, nobody = battle:BuildingFindNearestTarget(enemy, 50, 0, nil)
        return battle:FindMovingAttackMeEnemies(own)[2][1] == enemy, nearest == own and least > 0,
               nobody == nil and far == 0)",
                                              "test");
    EXPECT_EQ(found, (engine::List{true, true, true}));
}

TEST_F(BattleLifeTest, BarsGrowWithTheView) {
    Enter("");
    auto* camera = m_scene->GetBelow<engine::Camera>();
    auto* bar = engine::SceneObject::Create("bar", m_scene->GetTransform().Find("blood_root"));
    // The scale is 1 at size 140 and 2 at size 68, and even between them: 104 is halfway and gives
    // 1.5. A size below 68, such as 10, stays at 2.
    for (const auto& [size, scale] :
         {std::pair{140.0f, 1.0f}, {68.0f, 2.0f}, {10.0f, 2.0f}, {104.0f, 1.5f}}) {
        camera->orthographicSize = size;
        Frames(1);
        EXPECT_FLOAT_EQ(bar->GetTransform().LocalScale().x, scale);
    }
}

}  // namespace
}  // namespace game
