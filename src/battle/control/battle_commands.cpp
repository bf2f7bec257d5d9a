/*
 * Maps the scripts' messages to what they do to the scene, its brief and its battle. Each row of
 * kCommands holds either a function that needs only the scene or one that also reads the message
 * as JSON, and BattleCommand::Obey picks between the two. What outlasts a battle goes into the
 * brief, and the commands that enter detection or attack write it there before Prepare supplies
 * the battle they act on. Rows that use Current skip the battle's part when there is none, while
 * those that use BattleOf throw.
 */
#include "battle/control/battle_commands.h"

#include <cmath>

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/command.h"
#include "battle/units/points.h"
#include "platform/engine/camera.h"
#include "platform/system/clock.h"

namespace game {

using engine::Table;
using engine::Vector3;
using Scene = BattleSceneMgr;

namespace {

// Each key is required, so a missing one throws before the caller has stored anything. Speeds come
// in tenths: an a2 of 25 becomes a speed of 2.5, while the range in a4 is taken as it is.
RTSBattleCommanderInfo ReadCommander(const JSONObject& entry) {
    const auto value = [&](const char* key) {
        if (!entry.HasField(key)) throw engine::ArgumentError(std::string("troops without \"") + key + "\"");
        return entry[key];
    };
    RTSBattleCommanderInfo info;
    info.real_attack = value("a0").AsInt();
    info.real_hp = value("a1").AsInt();
    info.speed = value("a2").AsFloat() / 10;
    info.attack_speed = value("a3").AsFloat() / 10;
    info.attack_range = value("a4").AsFloat();
    info.show_attack = value("a5").AsInt();
    info.show_hp = value("a6").AsInt();
    info.commander_type = static_cast<EnumCommanderType>(value("a7").AsInt());
    info.force = value("a8").AsInt();
    info.walk_speed = value("a9").AsFloat() / 10;
    return info;
}

SpawnPlaces ReadPlaces(const JSONObject& json) {
    const auto read = [](const JSONObject& list) {
        // Entry 0 is a blank, so that places are numbered from 1. The enemy ids get a -1 in front
        // for the same reason, and index 1 is the first enemy in both lists.
        std::vector<SpawnPlaces::Place> places(1);
        for (int i = 0; i < list.list_count(); ++i) {
            // Direction 1 is straight ahead; each next one turns by 45 degrees.
            const int direction = list[i]["direction"].AsInt();
            // Direction 3 gives 3 * 45 - 45 = 90 degrees, and 9 gives 360, which is 0 again. The
            // product is taken in 64 bits, so a large direction cannot overflow before the
            // remainder.
            const float angle = static_cast<float>((int64_t{direction} * 45 - 45) % 360);
            places.push_back({ReadVector(list[i]["pos"]), engine::Quaternion::Euler(0, angle, 0)});
        }
        return places;
    };
    SpawnPlaces places{read(json["enemy_pos"]), read(json["self_pos"]), {-1}};
    for (int i = 0; i < json["enemy_id"].list_count(); ++i)
        places.enemy_ids.push_back(json["enemy_id"][i].AsInt());
    return places;
}

template <class Entry>
std::vector<Entry> ReadEntries(const JSONObject& list) {
    std::vector<Entry> entries;
    for (int i = 0; i < list.list_count(); ++i)
        entries.push_back(Entry::Read(list[i]));
    return entries;
}

// The presence of "difficulty" decides whether the floor counts as a sea island one. Without it
// the old level and field id stay in the brief, but FloorLevel returns 0 because the flag is
// cleared.
void ReadDifficulty(BattleBrief& brief, const JSONObject& entry) {
    const bool has_difficulty = entry.HasField("difficulty");
    if (has_difficulty) {
        const int level = entry["difficulty"].AsInt();
        brief.m_field_id = entry["field_id"].AsInt();
        brief.m_sea_island_building_lv = level;
    }
    brief.m_is_sea_island_floor = has_difficulty;
}

Battle& BattleOf(const Scene& scene) {
    if (Battle* battle = scene.Current()) return *battle;
    throw engine::ArgumentError("there is no battle");
}

void CloseInvestigation(Scene& scene) {
    if (Battle* battle = scene.Current()) battle->taps.CloseInvestigateEffect();
}

// Serves both action_quit and the end of the closing countdown. Quit leaves a decided battle as it
// is, so a countdown that runs out after a victory does not turn it into a loss.
void GiveUp(Scene& scene) {
    if (Battle* battle = scene.Current()) battle->Quit();
}

// In the order in which the listeners are added. A command that comes after its battle has ended does
// nothing.
const BattleCommand kCommands[] = {
    {"action_on_scene_loaded", "OnSceneLoaded",
     [](Scene& scene, const JSONObject& json, const Table&) {
         scene.InitScene(json["map_id"].AsInt());
         // Only the simulator goes straight to sending troops; elsewhere the state stays as
         // InitScene left it.
         Battle* battle = Scene::IsSimulator ? scene.Current() : nullptr;
         if (battle) battle->SetSceneState(EnumSceneState::SendTroop);
     }},
    {"action_click", "OnSceneClicked",
     [](Scene& scene, const JSONObject& json, const Table& message) {
         Battle* battle = scene.Current();
         if (!battle || battle->IsHellFireMissleGoing || battle->IsDecided() || !json.HasField("position"))
             return;
         Vector3 point = ReadVector(json["position"]);
         point.y = 0;
         battle->taps.Tap(point, json.GetString("name"), message["trans"].Or<engine::Transform*>(nullptr));
     }},
    {"action_enter_detect", "action_enter_detect",
     [](Scene& scene, const JSONObject& json, const Table&) {
         ReadDifficulty(scene.Brief(), json);
         if (Battle* battle = scene.Prepare()) battle->SetSceneState(EnumSceneState::Detect);
     }},
    {"action_enter_attack", "action_enter_attack",
     [](Scene& scene, const JSONObject& json, const Table&) {
         // enter_param is a string that holds JSON of its own, so it is parsed separately. Floor,
         // points, troops and skills come from it, the battle key and the difficulty from the
         // outer message.
         const JSONObject attack(json["enter_param"].AsString());
         const std::string battle_key = json["battle_key"].AsString();
         const int floor_id = attack["floor_id"].AsInt();
         const int points = attack["honor_point"].AsInt();
         const auto troops = ReadEntries<RTSTroopInfo>(attack["troop"]);
         const auto skills = ReadEntries<RTSSkillInfo>(attack["skill"]);
         // From here on the brief changes. What enter_param has to supply was read into locals
         // above, so a failure there leaves the brief as the last battle knew it.
         ReadDifficulty(scene.Brief(), json);

         scene.Brief().m_floor_id = floor_id;
         scene.Brief().m_battle_key = battle_key;
         scene.Brief().m_command_point = points;
         if (Battle* battle = scene.Prepare()) battle->EnterAttack(troops, skills);
     }},
    {"action_troop_clicked", "action_troop_clicked",
     [](Scene& scene, const JSONObject& json, const Table&) {
         const int troop_id = json["troop_id"].AsInt();
         Battle& battle = BattleOf(scene);
         // An id is stored only once the battle is known to have such troops. The brief outlives
         // the battle, so a wrong one would last into the next.
         if (!battle.spawning.GetTroopInfo(troop_id))
             throw engine::ArgumentError("no troops " + std::to_string(troop_id));
         scene.Brief().m_select_troop_id = troop_id;
         battle.SetSceneState(EnumSceneState::SendTroop);
     }},
    {"action_skill_clicked", "action_skill_clicked",
     [](Scene& scene, const JSONObject& json, const Table&) {
         BattleOf(scene).skills.Select(json["skill_id"].AsInt());
     }},
    {"action_quit", "action_quit", GiveUp},
    {"action_battle_start_countdown_end", "action_battle_start_countdown_end",
     [](Scene& scene) {
         Battle* battle = scene.Current();
         if (!battle) return;
         battle->Start();
         battle->ConfirmEnter();
     }},
    {"action_battle_end_countdown_end", "action_battle_end_countdown_end", GiveUp},
    {"action_add_command_num", "action_add_command_num",
     [](Scene& scene, const JSONObject& json, const Table&) {
         // The points belong to the brief, so they can be added while there is no battle; a later
         // action_enter_attack replaces the sum.
         int& points = scene.Brief().m_command_point;
         points = AddPoints(points, json["m_num"].AsInt());
     }},
    {"on_scale_start", "on_scale_start", CloseInvestigation},
    {"on_drag_start", "on_drag_start", CloseInvestigation},
    {"action_investigate_close", "action_investigate_close", CloseInvestigation},
    {"action_pause_game", "action_pause_game",
     [](Scene& scene) {
         if (Battle* battle = scene.Current()) battle->PauseGame();
     }},
    {"action_resume_game", "action_resume_game",
     [](Scene& scene) {
         if (Battle* battle = scene.Current()) battle->ResumeGame();
         engine::Time::SetScale(1);  // also when it was a script that stopped the time
     }},
    {"action_guide_circle_clicked", "action_guide_circle_effect",
     [](Scene& scene, const JSONObject& json, const Table&) {
         const Vector3 screen = ReadVector(json["screen_pos"]);
         if (scene.Current() && scene.Camera())
             scene.Current()->taps.ShowClickCircle("click_circle_guide",
                                                   scene.Camera()->ScreenToWorld(screen));
     }},
    {"action_click_send_troop_area_circle_effect", "action_click_send_troop_area_circle_effect",
     [](Scene& scene, const JSONObject& json, const Table&) {
         const Vector3 place = ReadVector(json["world_pos"]);
         const float period = json["repeat_time"].AsFloat();
         if (!(period > 0) || !std::isfinite(period)) throw engine::ArgumentError("no time between circles");
         if (Battle* battle = scene.Current()) battle->taps.ShowRepeatingCircle(place, period);
     }},
    {"action_destroy_send_troop_area_circle_effect", "action_destroy_send_troop_area_circle_effect",
     [](Scene& scene) {
         if (Battle* battle = scene.Current()) battle->taps.RemoveRepeatingCircle();
     }},
    {"action_init_troop_pos", "action_init_troop_pos",
     [](Scene& scene, const JSONObject& json, const Table&) {
         // Read in full before Prepare is called, so a message that cannot be read adds no places
         // at all.
         const SpawnPlaces places = ReadPlaces(json);
         if (Battle* battle = scene.Prepare()) battle->spawning.AddPlaces(places);
     }},
    // For tests: one more of the player's troops.
    {"action_send_troop_btn", "action_send_troop_btn",
     [](Scene& scene) {
         if (Battle* battle = scene.Current()) battle->spawning.SendTestTroop();
     }},
    {"action_quit_scene", "action_quit_scene", [](Scene& scene) { scene.Uninit(); }},
    {"action_parse_commander_info", nullptr,
     [](Scene& scene, const JSONObject& json, const Table&) {
         // Built aside and moved in whole, so the commanders known so far stay if an entry fails.
         // The first entry is commander 1, and an empty list still replaces the old one.
         std::vector<RTSBattleCommanderInfo> commanders;
         for (int i = 0; i < json.list_count(); ++i)
             commanders.push_back(ReadCommander(json[i]));
         scene.Brief().m_commander_info_list = std::move(commanders);
     }},
    {"action_create_commander", "action_create_commander",
     [](Scene& scene, const JSONObject& json, const Table&) {
         const int commander_id = json["commander_id"].AsInt();
         BattleOf(scene).spawning.CreateCommander(commander_id, json["pos_index"].AsInt());
     }},
    {"action_battle_begin", "action_battle_begin",
     [](Scene& scene) {
         if (Battle* battle = scene.Current()) battle->BeginFight();
     }},
    {"action_remove_preview_effect", "action_remove_preview_effect",
     [](Scene& scene) {
         if (Battle* battle = scene.Current()) battle->spawning.HideMarkers();
     }},
    {"action_delete_commander", "action_delete_commander",
     [](Scene& scene, const JSONObject& json, const Table&) {
         BattleOf(scene).spawning.DeleteCommander(json["pos_index"].AsInt());
     }},
    {"action_change_commander_pos_index", "action_change_commander_pos_index",
     [](Scene& scene, const JSONObject& json, const Table&) {
         const int from = json["old_pos_index"].AsInt();
         BattleOf(scene).spawning.ChangeCommanderPosIndex(from, json["new_pos_index"].AsInt());
     }},
    // For tests: sets the hit points of all troops on the field.
    {"action_set_test", "action_set_test",
     [](Scene& scene, const JSONObject& json, const Table&) {
         const int self_hp = json["self_hp"].AsInt();
         const int enemy_hp = json["enemy_hp"].AsInt();
         const auto set = [](const UnitList<AICharacterTroop>& troops, int hp) {
             for (const auto& troop : troops) {
                 if (!troop) continue;
                 // The maximum goes first; the other way round, a change from 100 to 500 would for
                 // a moment leave 500 points with a maximum of 100.
                 troop->values.max_hp = hp;
                 troop->TestSetCurHP(hp);
             }
         };
         set(BattleOf(scene).targets.m_attacker_troop_list, self_hp);
         set(BattleOf(scene).targets.m_defender_troop_list, enemy_hp);
     }},
};
// All returns a span of fixed length, so a new row also needs a new kCount; the build stops here
// if the two disagree.
static_assert(std::size(kCommands) == BattleCommand::kCount);

}  // namespace

std::span<const BattleCommand, BattleCommand::kCount> BattleCommand::All() {
    return kCommands;
}

// Rows made from a function of the scene alone have act set and do not look at the message, so its
// contents cannot make them fail. The others get it parsed first.
void BattleCommand::Obey(BattleSceneMgr& scene, const Table& message) const {
    if (act) return act(scene);
    // Qualified because the plain name would find this member function instead of the free one.
    game::Obey(action, message, [&](const JSONObject& json) { read(scene, json, message); });
}

}  // namespace game
