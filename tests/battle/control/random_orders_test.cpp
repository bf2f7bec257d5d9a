/*
 * Sends random messages, unit spawns, clicks and object destruction into a battle, then checks
 * that a fixed battle still plays out identically. The test records KnownBattle once; each round
 * then seeds the generators, runs one Order per step with a few frames between, and compares a
 * fresh KnownBattle with the recording. Small helpers build the JSON text that the message orders
 * send, while orders acting on units first look for a running scene and a troop. Orders are also
 * started from the m_on_told callback, so one can run in the middle of another, and m_nested
 * bounds how deep this goes.
 */
#include <array>
#include <cstdlib>
#include <functional>
#include <random>
#include <string>

#include "battle/fighting_test.h"
#include "battle/reserve/ai_character_building.h"
#include "battle/reserve/ai_character_land_mine.h"
#include "battle/reserve/ai_character_oil_drum.h"
#include "battle/reserve/ai_character_plane.h"
#include "battle/reserve/ai_character_rocket.h"
#include "battle/reserve/ai_character_tank.h"
#include "battle/reserve/ai_character_tower.h"
#include "battle/skills/ai_skill.h"

namespace game {
namespace {

constexpr double kFrame = 1.0 / 30;

// The scripts and the player do anything at any time, also in the middle of what they are told and of a blow.
// The sanitizers watch; afterwards a known battle must still play as it did at first. For a long search:
// BATTLE_ROUNDS=100000 BATTLE_SEED=7.
class RandomOrdersTest : public FightingTest {
  protected:
    // The variable is read through atoi, so text that is not a number counts as 0; for
    // BATTLE_ROUNDS that means no round is run.
    static int Setting(const char* name, int usual) {
        const char* value = std::getenv(name);
        return value ? std::atoi(value) : usual;
    }

    // The distribution includes both ends, hence limit - 1: Below(4) gives 0 to 3. The limit must
    // be at least 1, so callers check that a list is not empty before they draw an index from it.
    int Below(int limit) { return std::uniform_int_distribution(0, limit - 1)(m_random); }
    bool Seldom() { return Below(20) == 0; }
    // Draws 0 to 999 and divides by ten, which gives places from 0 to 99.9 in steps of a tenth.
    float Cell() { return static_cast<float>(Below(1000)) / 10; }

    // A small number, and now and then what no script should send.
    std::string Number(int limit) {
        // Each entry is valid JSON by itself, so the message around it still parses and the odd
        // value gets as far as the code that reads the field. Some have the wrong type, others are
        // negative, fractional or too large: 1e300 does not fit a float.
        static constexpr std::array kNonsense{"-1",    "1e9",  "-2147483648", "1e300", "0.5",
                                              "\"x\"", "null", "{}",          "[]"};
        return Seldom() ? kNonsense[static_cast<size_t>(Below(kNonsense.size()))]
                        : std::to_string(Below(limit));
    }
    std::string Spot() { return R"({"x":)" + Number(100) + R"(,"y":0,"z":)" + Number(100) + "}"; }
    // Counts down from the drawn number to 0, so the list has between one and limit entries and is
    // never empty. The comma depends on i being non-zero: a draw of 2 gives three entries, with
    // commas after the first two.
    std::string List(int limit, const std::function<std::string()>& entry) {
        std::string list;
        for (int i = Below(limit); i >= 0; --i)
            list += entry() + (i ? "," : "");
        return "[" + list + "]";
    }

    std::string Commanders() {
        return List(4, [this] {
            return R"({"a0":)" + Number(300) + R"(,"a1":)" + Number(900) + R"(,"a2":)" + Number(60) +
                   R"(,"a3":)" + Number(20) + R"(,"a4":)" + Number(6) + R"(,"a5":1,"a6":1,"a7":)" +
                   Number(4) + R"(,"a8":1,"a9":)" + Number(30) + "}";
        });
    }
    // The three lists are drawn separately, so there can be more positions than enemy ids or
    // fewer.
    std::string Places() {
        const auto place = [this] { return R"({"pos":)" + Spot() + R"(,"direction":)" + Number(9) + "}"; };
        return R"({"enemy_pos":)" + List(6, place) + R"(,"self_pos":)" + List(6, place) + R"(,"enemy_id":)" +
               List(6, [this] { return Number(4); }) + "}";
    }
    std::string Attack() {
        const std::string troops =
            List(3, [this] { return R"({"m_id":)" + Number(4) + R"(,"m_save_num":)" + Number(3) + "}"; });
        const std::string skills = List(10, [this] {
            return R"({"skill_id":)" + Number(10) + R"(,"skill_type":)" + Number(10) + R"(,"skill_value":)" +
                   Number(500) + R"(,"skill_duration":)" + Number(5) + R"(,"skill_range":)" + Number(30) +
                   R"(,"effect_frequency":)" + Number(5) + R"(,"associate_skill_frequency":)" + Number(5) +
                   R"(,"associate_skill_value":)" + Number(50) + R"(,"effect_scale":10000,"counter_list":)" +
                   List(6, [this] { return Number(20000); }) + R"(,"command_point_list":)" +
                   List(3, [this] { return Number(3); }) + "}";
        });
        // The value of enter_param is JSON text inside a JSON string, so dump escapes it and the
        // receiver has to parse twice. The inner text is joined by hand because Number returns raw
        // fragments, which need not be numbers.
        Json attack{{"enter_param", R"({"troop":)" + troops + R"(,"skill":)" + skills +
                                        R"(,"floor_id":1,"honor_point":)" + Number(1000) + "}"},
                    {"battle_key", "1"}};
        return attack.dump();
    }

    // Gives an empty reference when there is no scene, no current battle or no troop on the side
    // drawn, so callers test the result before using it. Two calls in a row may return the same
    // troop.
    engine::Ref<AICharacterTroop> AnyTroop() {
        if (!BattleSceneMgr::Instance || !m_battle->Current()) return {};
        const BattleTargets& targets = Now().targets;
        const auto& troops = Below(2) ? targets.m_attacker_troop_list : targets.m_defender_troop_list;
        return troops.empty() ? engine::Ref<AICharacterTroop>()
                              : troops[static_cast<size_t>(Below(static_cast<int>(troops.size())))];
    }

    template <class Unit>
    void AddUnit(EnumAICharacterType type) {
        // Orders come in no sensible sequence, so a unit may be asked for before there is a battle
        // or a map to put it on; nothing is added then.
        if (!BattleSceneMgr::Instance || !m_battle->Current() || !Now().NavigateMap()) return;
        Unit& unit = NewUnit<Unit>(type, Below(2) == 0, Cell(), Cell());
        unit.values.attack_range = Below(30);
        unit.values.scope_damage_range = Below(5);
        unit.values.damage_type = static_cast<EnumDamageType>(Below(2));
        unit.values.bonus = Below(2);
        // Only troops have a move speed and only towers the two settings below. The branch is
        // discarded at compile time for other units, which lets one template serve them all.
        if constexpr (std::is_base_of_v<AICharacterTroop, Unit>)
            unit.values.move_speed = static_cast<float>(Below(5));
        if constexpr (std::is_same_v<AICharacterTower, Unit>) {
            // Covers the building types numbered 8 to 11.
            unit.SetTowerType(static_cast<EnumAIBuildingType>(8 + Below(4)));
            unit.BulletNeedCurve = Below(2) == 0;
        }
        // Comes last, when the drawn values are already in place.
        unit.Init();
    }

    void AddAnyUnit() {
        using enum EnumAICharacterType;
        const std::function<void()> kinds[] = {
            [&] { AddUnit<AICharacterTower>(Tower); },     [&] { AddUnit<AICharacterLandMine>(LandMine); },
            [&] { AddUnit<AICharacterOilDrum>(OilDrum); }, [&] { AddUnit<AICharacterBuilding>(Building); },
            [&] { AddUnit<AICharacterTank>(Tank); },       [&] { AddUnit<AICharacterTank>(ArmoredVehicle); },
            [&] { AddUnit<AICharacterPlane>(Plane); },     [&] { AddUnit<AICharacterRocket>(Rocket); },
        };
        // The index follows the size of the array, so a new kind needs no more than its own entry
        // above.
        kinds[static_cast<size_t>(Below(std::size(kinds)))]();
    }

    void Click() {
        // The name listed twice is drawn twice as often, in two of six clicks.
        static constexpr std::array kColliders{"battle_area_collider", "valid_collider", "valid_collider",
                                               "base_collider",        "block_collider", "none"};
        Send("action_click", R"({"position":)" + Spot() + R"(,"name":")" +
                                 kColliders[static_cast<size_t>(Below(kColliders.size()))] + "\"}");
    }

    void ChangeScene() {
        if (!Seldom()) return;
        if (BattleSceneMgr::Instance) engine::Scene::DestroyNow(m_scene);
        // Only an order at the outermost level builds the new scene at once. A nested one leaves
        // the battle without a scene while the outer order is still running, and the test loop
        // makes a new one afterwards.
        if (m_nested == 0) NewScene();
    }

    // Runs one of forty entries with equal chance, so an entry written twice comes twice as often:
    // two resumes stand against one pause. Those that also ask Seldom come about once in 800
    // orders, which leaves battles time to develop. An order may start while another is still
    // being handled, so entries look up the scene and troops afresh.
    void Order() {
        const std::function<void()> orders[] = {
            [&] { Send("action_parse_commander_info", Commanders()); },
            [&] { Send("action_init_troop_pos", Places()); },
            [&] { Send("action_enter_detect", Seldom() ? R"({"difficulty":2,"field_id":1})" : "{}"); },
            [&] { Send("action_on_scene_loaded", R"({"map_id":)" + Number(9) + "}"); },
            [&] { Send("action_enter_attack", Attack()); },
            [&] { PlaceCommander(1 + Below(3), 1 + Below(7)); },
            [&] { PlaceCommander(1 + Below(3), 1 + Below(7)); },
            [&] { Send("action_battle_begin"); },
            [&] { Send("action_battle_begin"); },
            [&] { Send("action_battle_start_countdown_end"); },
            [&] { Send("action_delete_commander", R"({"pos_index":)" + Number(7) + "}"); },
            [&] {
                Send("action_change_commander_pos_index",
                     R"({"old_pos_index":)" + Number(7) + R"(,"new_pos_index":)" + Number(7) + "}");
            },
            [&] { Send("action_troop_clicked", R"({"troop_id":)" + Number(4) + "}"); },
            [&] { Send("action_skill_clicked", R"({"skill_id":)" + Number(10) + "}"); },
            [&] { Send("action_skill_clicked", R"({"skill_id":)" + Number(10) + "}"); },
            [&] { Click(); },
            [&] { Click(); },
            [&] { Send("action_add_command_num", R"({"m_num":)" + Number(100) + "}"); },
            [&] { Send("action_hellfire_missile_aim_end"); },
            [&] {
                // The position travels as an object in an engine::Table here, not as JSON text.
                MsgManager::Broadcast("RTSBattle:action_hellfire_missile_fire",
                                      engine::Table{{"target_position", Cells(Cell(), Cell())}});
            },
            [&] { Send("action_pause_game"); },
            [&] { Send("action_resume_game"); },
            [&] { Send("action_resume_game"); },
            [&] { Send("action_investigate_close"); },
            [&] {
                Send("action_click_send_troop_area_circle_effect",
                     R"({"world_pos":)" + Spot() + R"(,"repeat_time":)" + Number(3) + "}");
            },
            [&] { Send("action_destroy_send_troop_area_circle_effect"); },
            [&] { Send("action_send_troop_btn"); },
            [&] { Send("action_remove_preview_effect"); },
            [&] {
                if (Seldom()) Send("action_quit");
            },
            [&] {
                if (Seldom()) Send("action_quit_scene");
            },
            [&] {
                // Jumps straight to one of the states 0 to 4, whatever state the battle is in.
                if (Seldom() && m_battle->Current())
                    Now().SetBattleState(static_cast<EnumBattleState>(Below(5)));
            },
            [&] {
                // Target and attacker are drawn independently, so a troop may be hit by its own
                // side or by itself, for 0 to 1999.
                if (const auto troop = AnyTroop())
                    troop->OnAttacked(Below(2000), EnumAttackType::Bullet, nullptr, {}, AnyTroop().Get());
            },
            [&] {
                const auto troop = AnyTroop();
                // Removes the troop's scene object outright, without dealing damage first.
                if (Seldom() && troop) engine::Scene::DestroyNow(&troop->Owner());
            },
            [&] {
                // The target may likewise be a friend or the troop itself.
                if (const auto troop = AnyTroop()) troop->SetAttackTarget(AnyTroop().Get());
            },
            [&] { AddAnyUnit(); },
            [&] { AddAnyUnit(); },
            [&] { AddAnyUnit(); },
            [&] { ChangeScene(); },
            [&] {
                if (BattleSceneMgr::Instance) m_scene->SetActive(!m_scene->IsActiveSelf());
            },
            [&] {
                // The components are gathered only in the rare case; otherwise the empty vector
                // means there is nothing to do. The draw is over components, so an object carrying
                // several of them is more likely to go.
                const auto parts = Seldom() && BattleSceneMgr::Instance
                                       ? m_scene->GetAllBelow<engine::Component>(true)
                                       : std::vector<engine::Component*>();
                if (!parts.empty())
                    engine::Scene::DestroyNow(
                        &parts[static_cast<size_t>(Below(static_cast<int>(parts.size())))]->Owner());
            },
        };
        orders[static_cast<size_t>(Below(std::size(orders)))]();
    }

    // A battle of its own, and what the units did in it.
    std::string KnownBattle() {
        engine::Scene::DestroyNow(m_scene);
        NewScene();
        engine::Time::SetDriver(&clock);  // from the start
        // Each round seeds this shared generator with its own number and draws from it, so the
        // known battle has to set it back before it opens.
        engine::Random::Seed(3);
        Open({{80, 500},
              {60, 400, EnumCommanderType::Ranger, 5},
              {90, 500, EnumCommanderType::Rider, 1, 1, 6}},
             {{1, 40, 40}, {2, 45, 40}, {3, 50, 40}}, {{3, 40, 50}, {1, 45, 50}, {2, 50, 50}});
        Send("action_battle_begin");
        std::string events;
        // Three hundred frames of a thirtieth of a second are ten seconds of battle.
        for (int frame = 0; frame < 300; ++frame) {
            Frames(1, kFrame);
            // Health and place are noted after each frame, so a difference that evens out later
            // still shows, and a troop missing from its list changes the text as well.
            for (const auto* troops :
                 {&Now().targets.m_attacker_troop_list, &Now().targets.m_defender_troop_list})
                for (const auto& troop : *troops)
                    events += std::to_string(troop->GetCurrentHP()) + "@" +
                              std::to_string(troop->GetTransform().Position().x) + " ";
        }
        return events;
    }

    std::mt19937 m_random;  // its own: orders mustn't depend on what the battle draws
    // How many orders started by m_on_told are running inside one another; 0 in the test loop
    // itself.
    int m_nested = 0;
};

TEST_F(RandomOrdersTest, NothingIsLeftOver) {
    // Taken before the first random order, as the measure for the rounds that follow.
    const std::string first = KnownBattle();
    const int seed = Setting("BATTLE_SEED", 1);
    const int rounds = Setting("BATTLE_ROUNDS", 5);
    // The round number is the seed: BATTLE_SEED=7 with the usual five rounds runs seeds 7 to 11.
    // The trace prints the seed of a failing round, so a search can be started again from there.
    for (int round = seed; round < seed + rounds; ++round) {
        SCOPED_TRACE("BATTLE_SEED=" + std::to_string(round));
        m_random.seed(static_cast<unsigned>(round));
        engine::Random::Seed(static_cast<uint64_t>(round));
        // One call in five answers with another order. That order can cause further calls here, so
        // the depth is capped at three; without the cap the recursion would have no fixed bound.
        m_on_told = [this](const std::string&) {
            if (m_nested == 3 || Below(5) != 0) return;
            ++m_nested;
            Order();
            --m_nested;
        };
        // Starts the round with three well-formed commanders, so that the random orders have a
        // proper battle to disturb.
        Send("action_parse_commander_info",
             R"([{"a0":100,"a1":500,"a2":30,"a3":10,"a4":1,"a5":1,"a6":1,"a7":0,"a8":1,"a9":15},
            {"a0":90,"a1":400,"a2":30,"a3":10,"a4":5,"a5":1,"a6":1,"a7":1,"a8":1,"a9":15},
            {"a0":120,"a1":500,"a2":60,"a3":10,"a4":1,"a5":1,"a6":1,"a7":2,"a8":1,"a9":15}])");
        Enter("1,2,3");
        for (int step = 0; step < 400; ++step) {
            Order();
            // A destroyed scene is replaced before the frames run and before the next order.
            if (!BattleSceneMgr::Instance) NewScene();
            // Draws 0 to 5 frames; with 0 the next order falls into the same frame as this one.
            Frames(Below(6), kFrame);
        }
        // Must go before the known battle, which would otherwise be disturbed by random orders of
        // its own.
        m_on_told = nullptr;
        m_told.clear();
        // Comparing inside ASSERT_TRUE keeps a failure from printing both recordings, which hold
        // 300 frames each. The assertion ends the test at the first round that differs.
        ASSERT_TRUE(KnownBattle() == first);
    }
}

}  // namespace
}  // namespace game
