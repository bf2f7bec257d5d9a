/*
 * Sets up whole battles for tests by sending the scene the same kind of messages a real one gets:
 * stats, places, then the news that the map is loaded. Open does this for lists of commanders,
 * OpenBefore for one lasting target whose losses Lost reads, and NewUnit adds single units beside
 * them. Places are given in cells and turned into world units by Cells. The field is ready when
 * Open returns, so units are added after it.
 */
#pragma once

#include <nlohmann/json.hpp>
#include <vector>

#include "battle/battle_scene_test.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/units/ai_character_troop.h"
#include "platform/engine/scene.h"

namespace game {

// Commanders on an empty field, each where the test wants it.
class FightingTest : public BattleSceneTest {
  protected:
    using Json = nlohmann::ordered_json;
    // One row of the stats that Open sends. A Spot names it by its place in the list, counted from
    // 1, and several spots may name the same row.
    struct Fighter {
        int attack = 100;
        int hp = 1000;
        EnumCommanderType type = EnumCommanderType::Fighter;
        float range = 1;
        float interval = 1;  // seconds
        float speed = 3;     // cells a second
    };
    struct Spot {
        int commander;  // from 1
        float x, z;     // cells
    };

    // Ends the battle. Another one can begin on a new scene.
    void Close() {
        // The battle gets two frames to act on the message before its scene is destroyed.
        Send("action_quit_scene");
        Frames(2);
        engine::Scene::DestroyNow(m_scene);
        NewScene();
    }
    void Open(const std::vector<Fighter>& fighters, const std::vector<Spot>& own,
              const std::vector<Spot>& enemies) {
        // A full turn in one second, so that turning hardly delays a fight.
        m_battle->BattleConfig->solider_rotate_speed = 360;
        Json stats = Json::array();
        // Speed and interval are scaled on the way: a speed of 3 goes out as a2 = 30 and a9 = 15,
        // an interval of 1 as a3 = 10. Attack, points and range go as they are.
        for (const Fighter& one : fighters)
            stats.push_back({{"a0", one.attack},
                             {"a1", one.hp},
                             {"a2", one.speed * 10},
                             {"a3", one.interval * 10},
                             {"a4", one.range},
                             {"a5", 0},
                             {"a6", 0},
                             {"a7", static_cast<int>(one.type)},
                             {"a8", 0},
                             {"a9", one.speed * 5}});
        Json ids = Json::array();
        // The ids run in the same order as the places in enemy_pos, one for each spot.
        for (const Spot& spot : enemies)
            ids.push_back(spot.commander);
        Send("action_parse_commander_info", stats.dump());
        Send("action_init_troop_pos",
             Json{{"self_pos", Places(own)}, {"enemy_pos", Places(enemies)}, {"enemy_id", ids}}.dump());
        Send("action_on_scene_loaded", R"({"map_id":7})");
        // Enemies are named in the message above, but own commanders are put on their spots one by
        // one. Spots count from 1 in the order of own.
        for (size_t i = 0; i < own.size(); ++i)
            PlaceCommander(own[i].commander, static_cast<int>(i) + 1);
        Frames(2);  // the field is ready
    }

    // One soldier that stands where it is, and far away one more, so that the battle goes on.
    void OpenBefore(float x, float z) {
        // No attack, no speed and an interval of 1000 seconds: neither side changes anything by
        // itself, so each point lost comes from what the test adds. Both soldiers use the same
        // row.
        Open({{0, kPoints, EnumCommanderType::Fighter, 1, 1000, 0}}, {{1, x, z}}, {{1, 95, 95}});
        // The fight starts only now, after Open has run its frames and the field is ready.
        Now().SetSceneState(EnumSceneState::SendTroop);
        Now().SetBattleState(EnumBattleState::Start);
    }
    // Holds for battles opened with OpenBefore, where the soldier starts with kPoints. The count
    // runs over the whole test, so compare it with an earlier one when there are several attacks.
    int Lost() const { return kPoints - Own()->GetCurrentHP(); }

    // A unit that no commander leads. The controller doesn't know it.
    template <class Unit>
    Unit& NewUnit(EnumAICharacterType type, bool is_attacker, float x, float z) {
        // The unit is not initialised here. The caller changes values first and then calls Init.
        auto* unit = engine::SceneObject::Create("unit", &m_scene->GetTransform())->Add<Unit>();
        unit->GetTransform().SetPosition(Cells(x, z));
        Battle* battle = m_battle->Prepare();
        unit->SetBattle(battle);
        unit->SetAStarMap(battle->NavigateMap());
        unit->SetCharacterType(type);
        unit->SetIsAttacker(is_attacker);
        // Numbers start at 500 and go up, so no two of these units share one within a test.
        unit->SetID(500 + m_units++);
        unit->values.max_hp = 1000;
        unit->values.attack = 100;
        unit->values.attack_interval = 1;
        unit->values.attack_range = 1;
        unit->values.width = 1;
        unit->values.height = 1;
        unit->values.onattack_type = EnumOnattackType::Human;
        // Compiled just for troops; other units are built without a troop id.
        if constexpr (std::is_base_of_v<AICharacterTroop, Unit>) unit->SetTroopId(1);
        return *unit;
    }

    // The middle of a cell.
    static engine::Vector3 Cells(float x, float z) {
        return engine::Vector3(x - 0.5f, 0, z - 0.5f) * AStarMap::GridUnit;
    }

  private:
    // Writes the places in world units, in the order of the spots, which ids and spot numbers rely
    // on.
    static Json Places(const std::vector<Spot>& spots) {
        Json places = Json::array();
        for (const Spot& spot : spots) {
            const engine::Vector3 at = Cells(spot.x, spot.z);
            places.push_back({{"pos", {{"x", at.x}, {"y", 0}, {"z", at.z}}}, {"direction", 1}});
        }
        return places;
    }

    // Far more than the attacks of a test take away, so the target outlives them.
    static constexpr int kPoints = 100000;
    int m_units = 0;
};

}  // namespace game
