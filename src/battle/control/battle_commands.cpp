#include <cmath>

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/command.h"
#include "battle/units/points.h"
#include "platform/engine/camera.h"

// What the scripts command.
namespace game {

using engine::Table;
using engine::Vector3;

const std::pair<const char*, void (BattleSceneMgr::*)(const Table&)> BattleSceneMgr::kCommands[] = {
    {"RTSBattle:action_on_scene_loaded", &BattleSceneMgr::OnSceneLoaded},
    {"RTSBattle:action_click", &BattleSceneMgr::OnSceneClicked},
    {"RTSBattle:action_enter_detect", &BattleSceneMgr::action_enter_detect},
    {"RTSBattle:action_enter_attack", &BattleSceneMgr::action_enter_attack},
    {"RTSBattle:action_troop_clicked", &BattleSceneMgr::action_troop_clicked},
    {"RTSBattle:action_skill_clicked", &BattleSceneMgr::action_skill_clicked},
    {"RTSBattle:action_quit", &BattleSceneMgr::action_quit},
    {"RTSBattle:action_battle_start_countdown_end", &BattleSceneMgr::action_battle_start_countdown_end},
    {"RTSBattle:action_battle_end_countdown_end", &BattleSceneMgr::action_battle_end_countdown_end},
    {"RTSBattle:action_add_command_num", &BattleSceneMgr::action_add_command_num},
    {"RTSBattle:on_scale_start", &BattleSceneMgr::on_scale_start},
    {"RTSBattle:on_drag_start", &BattleSceneMgr::on_drag_start},
    {"RTSBattle:action_investigate_close", &BattleSceneMgr::action_investigate_close},
    {"RTSBattle:action_pause_game", &BattleSceneMgr::action_pause_game},
    {"RTSBattle:action_resume_game", &BattleSceneMgr::action_resume_game},
    {"RTSBattle:action_guide_circle_clicked", &BattleSceneMgr::action_guide_circle_effect},
    {"RTSBattle:action_click_send_troop_area_circle_effect",
     &BattleSceneMgr::action_click_send_troop_area_circle_effect},
    {"RTSBattle:action_destroy_send_troop_area_circle_effect",
     &BattleSceneMgr::action_destroy_send_troop_area_circle_effect},
    {"RTSBattle:action_init_troop_pos", &BattleSceneMgr::action_init_troop_pos},
    {"RTSBattle:action_send_troop_btn", &BattleSceneMgr::action_send_troop_btn},
    {"RTSBattle:action_quit_scene", &BattleSceneMgr::action_quit_scene},
    {"RTSBattle:action_parse_commander_info", &BattleSceneMgr::action_parse_commander_info},
    {"RTSBattle:action_create_commander", &BattleSceneMgr::action_create_commander},
    {"RTSBattle:action_battle_begin", &BattleSceneMgr::action_battle_begin},
    {"RTSBattle:action_remove_preview_effect", &BattleSceneMgr::action_remove_preview_effect},
    {"RTSBattle:action_delete_commander", &BattleSceneMgr::action_delete_commander},
    {"RTSBattle:action_change_commander_pos_index", &BattleSceneMgr::action_change_commander_pos_index},
    {"RTSBattle:action_set_test", &BattleSceneMgr::action_set_test},
};

namespace {

RTSBattleCommanderInfo ReadCommander(const JSONObject& entry) {
    RTSBattleCommanderInfo info;
    info.real_attack = entry["a0"].AsInt();
    info.real_hp = entry["a1"].AsInt();
    info.speed = entry["a2"].AsFloat() / 10;
    info.attack_speed = entry["a3"].AsFloat() / 10;
    info.attack_range = entry["a4"].AsFloat();
    info.show_attack = entry["a5"].AsInt();
    info.show_hp = entry["a6"].AsInt();
    info.commander_type = static_cast<EnumCommanderType>(entry["a7"].AsInt());
    info.force = entry["a8"].AsInt();
    info.walk_speed = entry["a9"].AsFloat() / 10;
    return info;
}

SpawnPlaces ReadPlaces(const JSONObject& json) {
    const auto read = [](const JSONObject& list) {
        std::vector<SpawnPlaces::Place> places(1);
        for (int i = 0; i < list.list_count(); ++i) {
            // Direction 1 is straight ahead; each next one turns by 45 degrees.
            const int direction = list[i]["direction"].AsInt();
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
void AppendEntries(std::vector<Entry>& entries, const JSONObject& list) {
    for (int i = 0; i < list.list_count(); ++i)
        entries.push_back(Entry::Read(list[i]));
}

}  // namespace

// --- Before the fight ---

void BattleSceneMgr::action_parse_commander_info(const Table& message) {
    Obey("action_parse_commander_info", message, [&](const JSONObject& json) {
        std::vector<RTSBattleCommanderInfo> commanders;
        for (int i = 0; i < json.list_count(); ++i)
            commanders.push_back(ReadCommander(json[i]));
        m_brief->m_commander_info_list = std::move(commanders);
    });
}

void BattleSceneMgr::ReadDifficulty(const JSONObject& entry) {
    const bool has_difficulty = entry.HasField("difficulty");
    if (has_difficulty) {
        const int level = entry["difficulty"].AsInt();
        m_brief->m_field_id = entry["field_id"].AsInt();
        m_brief->m_sea_island_building_lv = level;
    }
    m_brief->m_is_sea_island_floor = has_difficulty;
}

void BattleSceneMgr::action_enter_detect(const Table& message) {
    Obey("action_enter_detect", message, [&](const JSONObject& json) {
        ReadDifficulty(json);
        SetSceneState(EnumSceneState::Detect);
    });
}

void BattleSceneMgr::action_init_troop_pos(const Table& message) {
    Obey("action_init_troop_pos", message,
         [&](const JSONObject& json) { Current().spawning.AddPlaces(ReadPlaces(json)); });
}

void BattleSceneMgr::OnSceneLoaded(const Table& message) {
    if (!message.Has("str")) return;  // a level that names no map
    Obey("action_on_scene_loaded", message, [&](const JSONObject& json) {
        InitScene(json["map_id"].AsInt());
        if (IsSimulator) SetSceneState(EnumSceneState::SendTroop);
    });
}

void BattleSceneMgr::action_enter_attack(const Table& message) {
    Obey("action_enter_attack", message, [&](const JSONObject& json) {
        const JSONObject attack(json["enter_param"].AsString());
        const std::string battle_key = json["battle_key"].AsString();
        const int floor_id = attack["floor_id"].AsInt();
        const int points = attack["honor_point"].AsInt();
        Battle& battle = Current();
        std::vector<RTSTroopInfo> troops = battle.spawning.m_troop_info_list;
        AppendEntries(troops, attack["troop"]);
        std::vector<RTSSkillInfo> skills = battle.skills.m_skill_info_list;
        AppendEntries(skills, attack["skill"]);
        ReadDifficulty(json);

        m_brief->m_floor_id = floor_id;
        m_brief->m_battle_key = battle_key;
        m_brief->m_command_point = points;
        battle.spawning.m_troop_info_list = std::move(troops);
        battle.skills.m_skill_info_list = std::move(skills);
        battle.SetSceneState(EnumSceneState::SendTroop);
        battle.SetBattleState(EnumBattleState::NotStart);
    });
}

void BattleSceneMgr::action_create_commander(const Table& message) {
    Obey("action_create_commander", message, [&](const JSONObject& json) {
        const int commander_id = json["commander_id"].AsInt();
        Current().spawning.CreateCommander(commander_id, json["pos_index"].AsInt());
    });
}

void BattleSceneMgr::action_delete_commander(const Table& message) {
    Obey("action_delete_commander", message,
         [&](const JSONObject& json) { Current().spawning.DeleteCommander(json["pos_index"].AsInt()); });
}

void BattleSceneMgr::action_change_commander_pos_index(const Table& message) {
    Obey("action_change_commander_pos_index", message, [&](const JSONObject& json) {
        const int from = json["old_pos_index"].AsInt();
        Current().spawning.ChangeCommanderPosIndex(from, json["new_pos_index"].AsInt());
    });
}

void BattleSceneMgr::action_remove_preview_effect(const Table&) {
    Current().spawning.HideMarkers();
}

void BattleSceneMgr::action_battle_begin(const Table&) {
    SetBattleState(EnumBattleState::Start);
    const UnitList<AICharacterTroop> attackers = GetMyAttackerTroop();
    const UnitList<AICharacterTroop> defenders = GetDefendTroop();
    for (const auto& troop : attackers)
        if (troop) troop->StartUpdate();
    for (const auto& troop : attackers)
        if (troop) troop->ResetClickColliderScale();
    for (const auto& troop : defenders)
        if (troop) troop->StartUpdate();
}

void BattleSceneMgr::action_battle_start_countdown_end(const Table&) {
    Battle& battle = Current();
    battle.SetBattleState(EnumBattleState::Start);
    battle.ConfirmEnter();
}

// --- During the fight ---

void BattleSceneMgr::OnSceneClicked(const Table& message) {
    Obey("action_click", message, [&](const JSONObject& json) {
        Battle& battle = Current();
        const EnumBattleState state = battle.GetBattleState();
        const bool is_over = state != EnumBattleState::NotStart && state != EnumBattleState::Start;
        if (battle.IsHellFireMissleGoing || is_over || !json.HasField("position")) return;
        Vector3 point = ReadVector(json["position"]);
        point.y = 0;
        battle.taps.Tap(point, json.GetString("name"), message["trans"].Or<engine::Transform*>(nullptr));
    });
}

void BattleSceneMgr::action_troop_clicked(const Table& message) {
    Obey("action_troop_clicked", message, [&](const JSONObject& json) {
        const int troop_id = json["troop_id"].AsInt();
        if (!Current().spawning.GetTroopInfo(troop_id))
            throw engine::ArgumentError("no troops " + std::to_string(troop_id));
        m_brief->m_select_troop_id = troop_id;
        SetSceneState(EnumSceneState::SendTroop);
    });
}

void BattleSceneMgr::action_skill_clicked(const Table& message) {
    Obey("action_skill_clicked", message,
         [&](const JSONObject& json) { Current().skills.Select(json["skill_id"].AsInt()); });
}

void BattleSceneMgr::action_add_command_num(const Table& message) {
    Obey("action_add_command_num", message, [&](const JSONObject& json) {
        m_brief->m_command_point = AddPoints(m_brief->m_command_point, json["m_num"].AsInt());
    });
}

void BattleSceneMgr::on_scale_start(const Table&) {
    CloseInvestigateEffect();
}

void BattleSceneMgr::on_drag_start(const Table&) {
    CloseInvestigateEffect();
}

void BattleSceneMgr::action_investigate_close(const Table&) {
    CloseInvestigateEffect();
}

void BattleSceneMgr::action_guide_circle_effect(const Table& message) {
    Obey("action_guide_circle_clicked", message, [&](const JSONObject& json) {
        const Vector3 screen = ReadVector(json["screen_pos"]);
        if (m_camera) Current().taps.ShowClickCircle("click_circle_guide", m_camera->ScreenToWorld(screen));
    });
}

void BattleSceneMgr::action_click_send_troop_area_circle_effect(const Table& message) {
    Obey("action_click_send_troop_area_circle_effect", message, [&](const JSONObject& json) {
        const Vector3 place = ReadVector(json["world_pos"]);
        const float period = json["repeat_time"].AsFloat();
        if (!(period > 0) || !std::isfinite(period)) throw engine::ArgumentError("no time between circles");
        Current().taps.ShowRepeatingCircle(place, period);
    });
}

void BattleSceneMgr::action_destroy_send_troop_area_circle_effect(const Table&) {
    Current().taps.RemoveRepeatingCircle();
}

void BattleSceneMgr::action_pause_game(const Table&) {
    Current().PauseGame();
}

void BattleSceneMgr::action_resume_game(const Table&) {
    Current().ResumeGame();
}

// --- The end ---

void BattleSceneMgr::action_quit(const Table&) {
    Current().Quit();
}

void BattleSceneMgr::action_battle_end_countdown_end(const Table&) {
    Current().Quit();
}

void BattleSceneMgr::action_quit_scene(const Table&) {
    Uninit();
}

// --- Tests ---

void BattleSceneMgr::action_send_troop_btn(const Table&) {
    Current().spawning.SendTestTroop();
}

void BattleSceneMgr::action_set_test(const Table& message) {
    Obey("action_set_test", message, [&](const JSONObject& json) {
        const int self_hp = json["self_hp"].AsInt();
        const int enemy_hp = json["enemy_hp"].AsInt();
        const auto set = [](const UnitList<AICharacterTroop>& troops, int hp) {
            for (const auto& troop : troops) {
                if (!troop) continue;
                troop->values.max_hp = hp;
                troop->TestSetCurHP(hp);
            }
        };
        set(GetMyAttackerTroop(), self_hp);
        set(GetDefendTroop(), enemy_hp);
    });
}

}  // namespace game
