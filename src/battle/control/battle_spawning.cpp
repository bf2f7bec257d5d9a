#include <algorithm>

#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/command.h"
#include "battle/control/copy_now.h"
#include "battle/data/rts_battle_config.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/field/astar_map.h"
#include "battle/skills/boost_skills.h"
#include "battle/skills/control_skills.h"
#include "core/bus/msg_manager.h"
#include "platform/engine/scene.h"
#include "resources/asset_update_manager.h"
#include "resources/res_mgr.h"

// How a battle begins, and how commanders come to the field and change places there.
namespace game {

using engine::SceneObject;
using engine::Table;
using engine::Transform;
using engine::Vector3;

namespace {

constexpr int kDefenderIds = 100;  // a defender's id is its position index plus this

bool IsOnDevice(std::string path) {
    std::replace(path.begin(), path.end(), '/', '%');
    return AssetUpdateManager::IsAssetDownloaded("ui", LowerCase(path + ".assetbundle"), false, 10);
}

// The name after the last "]", with the number in front.
std::string NumberedName(const std::string& name, int id) {
    return "[" + std::to_string(id) + "]" + name.substr(name.rfind(']') + 1);
}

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

}  // namespace

void BattleSceneMgr::action_parse_commander_info(const Table& message) {
    Obey("action_parse_commander_info", message, [&](const JSONObject& json) {
        std::vector<RTSBattleCommanderInfo> commanders;
        for (int i = 0; i < json.list_count(); ++i)
            commanders.push_back(ReadCommander(json[i]));
        m_commander_info_list = std::move(commanders);
    });
}

void BattleSceneMgr::ReadDifficulty(const JSONObject& entry) {
    const bool has_difficulty = entry.HasField("difficulty");
    if (has_difficulty) {
        const int level = entry["difficulty"].AsInt();
        m_field_id = entry["field_id"].AsInt();
        m_sea_island_building_lv = level;
    }
    m_is_sea_island_floor = has_difficulty;
}

void BattleSceneMgr::action_enter_detect(const Table& message) {
    Obey("action_enter_detect", message, [&](const JSONObject& json) {
        ReadDifficulty(json);
        SetSceneState(EnumSceneState::Detect);
    });
}

void BattleSceneMgr::action_enter_attack(const Table& message) {
    Obey("action_enter_attack", message, [&](const JSONObject& json) {
        const JSONObject attack(json["enter_param"].AsString());
        const std::string battle_key = json["battle_key"].AsString();
        const int floor_id = attack["floor_id"].AsInt();
        const int points = attack["honor_point"].AsInt();
        std::vector<RTSTroopInfo> troops = m_troop_info_list;
        for (int i = 0; i < attack["troop"].list_count(); ++i)
            troops.push_back(RTSTroopInfo::Read(attack["troop"][i]));
        std::vector<RTSSkillInfo> skills = m_skill_info_list;
        for (int i = 0; i < attack["skill"].list_count(); ++i)
            skills.push_back(RTSSkillInfo::Read(attack["skill"][i]));
        ReadDifficulty(json);

        m_floor_id = floor_id;
        m_battle_key = battle_key;
        m_command_point = points;
        m_troop_info_list = std::move(troops);
        m_skill_info_list = std::move(skills);
        SetSceneState(EnumSceneState::SendTroop);
        SetBattleState(EnumBattleState::NotStart);
    });
}

std::vector<BattleSceneMgr::Place> BattleSceneMgr::ReadPlaces(const JSONObject& list) {
    std::vector<Place> places(1);
    for (int i = 0; i < list.list_count(); ++i) {
        // Direction 1 is straight ahead; each next one turns by 45 degrees.
        const int direction = list[i]["direction"].AsInt();
        const float angle = static_cast<float>((int64_t{direction} * 45 - 45) % 360);
        places.push_back({ReadVector(list[i]["pos"]), engine::Quaternion::Euler(0, angle, 0)});
    }
    return places;
}

void BattleSceneMgr::action_init_troop_pos(const Table& message) {
    Obey("action_init_troop_pos", message, [&](const JSONObject& json) {
        const std::vector<Place> enemies = ReadPlaces(json["enemy_pos"]);
        const std::vector<Place> own = ReadPlaces(json["self_pos"]);
        std::vector<int> ids{-1};
        for (int i = 0; i < json["enemy_id"].list_count(); ++i)
            ids.push_back(json["enemy_id"][i].AsInt());

        m_enemy_places.insert(m_enemy_places.end(), enemies.begin(), enemies.end());
        m_self_places.insert(m_self_places.end(), own.begin(), own.end());
        m_enemy_id_list.insert(m_enemy_id_list.end(), ids.begin(), ids.end());
        for (size_t i = 1; i < m_self_places.size(); ++i) {
            Transform* marker = CopyNow(POOL_TYPE::RTSBattleEffect,
                                        "UI/Scene/Expedition/dispatch_troop_area_add", m_effect_root.Get());
            if (!marker) break;
            marker->SetPosition(m_self_places[i].position);
            m_preview_effect_list.emplace_back(marker);
        }
    });
}

void BattleSceneMgr::OnSceneLoaded(const Table& message) {
    if (!message.Has("str")) return;  // a level that names no map
    Obey("action_on_scene_loaded", message, [&](const JSONObject& json) {
        InitScene(json["map_id"].AsInt());
        if (IsSimulator) SetSceneState(EnumSceneState::SendTroop);
    });
}

void BattleSceneMgr::InitScene(int map_id) {
    const int battle = m_battle_number;
    Init();
    if (!StillIn(battle)) return;
    InitAStarMap(map_id);
    for (size_t i = 1; i < m_enemy_id_list.size(); ++i) {
        if (i >= m_enemy_places.size()) {
            engine::Log::Error("no place for the enemy commander at position " + std::to_string(i));
            break;
        }
        SendTroops(m_enemy_places[i].position, m_enemy_id_list[i], 1, false, {}, static_cast<int>(i));
    }
}

void BattleSceneMgr::InitAStarMap(int map_id) {
    RemoveAStarMap();
    m_astar_asset_path = "UI/Scene/RTSBattle/astar_path_" + std::to_string(map_id);
    if (!IsOnDevice(m_astar_asset_path)) m_astar_asset_path = "UI/Scene/RTSBattle/astar_path_20001";
    Transform* root = GetTransform().Find("battle_root");
    Transform* map = CopyNow(POOL_TYPE::Prefab, m_astar_asset_path, root ? &root->Owner() : nullptr);
    if (map) m_astar_go = &map->Owner();
    m_solider_astar_map->Init(AStarMap::NewGridArray(), AStarMap::SoliderGridGraphId,
                              BattleConfig->GetAstarmapErode(EnumAICharacterType::Solider));
}

void BattleSceneMgr::RemoveAStarMap() {
    if (m_astar_go) {
        m_astar_go->SetActive(false);
        engine::Scene::Destroy(m_astar_go.Get());
        m_astar_go = nullptr;
    }
    if (!m_astar_asset_path.empty() && ResMgr::m_has_init)
        ResMgr::UnLoad(POOL_TYPE::Prefab, LowerCase(m_astar_asset_path));
    m_astar_asset_path.clear();
}

const RTSBattleCommanderInfo* BattleSceneMgr::GetCommanderInfo(int troop_id) const {
    if (!m_commander_info_list || troop_id < 1 ||
        static_cast<size_t>(troop_id) > m_commander_info_list->size())
        return nullptr;
    return &(*m_commander_info_list)[static_cast<size_t>(troop_id) - 1];
}

Transform* BattleSceneMgr::SendTroops(Vector3 pos, int troop_id, int, bool is_attacker, Vector3 meeting_point,
                                      int pos_index) {
    const std::vector<Place>& places = is_attacker ? m_self_places : m_enemy_places;
    const bool has_place = pos_index >= 0 && static_cast<size_t>(pos_index) < places.size();
    if (!has_place || !GetCommanderInfo(troop_id) || !m_solider_astar_map) {
        engine::Log::Error("commander " + std::to_string(troop_id) + " can't come to position " +
                           std::to_string(pos_index) + ": " +
                           (!m_solider_astar_map ? "no map"
                            : has_place          ? "no values"
                                                 : "no such position"));
        return nullptr;
    }
    return LoadTroop({pos, places[static_cast<size_t>(pos_index)].rotation}, troop_id, is_attacker,
                     meeting_point, pos_index);
}

Transform* BattleSceneMgr::LoadTroop(const Place& place, int troop_id, bool is_attacker,
                                     Vector3 meeting_point, int pos_index) {
    const bool is_rider = GetCommanderInfo(troop_id)->commander_type == EnumCommanderType::Rider;
    std::string name = "commander3d-" + std::to_string(troop_id);
    if (!IsOnDevice(Commander3DPath + name)) name = is_rider ? "commander3d-3" : "commander3d-1";

    Transform* root = GetTransform().Find("battle_root/ai_root");
    Transform* model = CopyNow(POOL_TYPE::Commander3D, Commander3DPath + name,
                               root ? &root->Owner() : nullptr, is_attacker ? name : name + "-red");
    if (!model) {
        engine::Log::Error("no model for commander " + std::to_string(troop_id));
        return nullptr;
    }
    model->SetPosition(place.position);
    model->SetRotation(place.rotation);
    InitTroopAI(model->Owner(), troop_id, is_attacker, place.position, meeting_point, pos_index);
    return model;
}

void BattleSceneMgr::InitTroopAI(SceneObject& go, int troop_id, bool is_attacker, Vector3 initial,
                                 Vector3 meeting_point, int pos_index) {
    const RTSBattleGameData::FakeRpg row = RTSBattleGameData::GetTroopFakeRPGById(troop_id);
    const RTSBattleCommanderInfo stats = *GetCommanderInfo(troop_id);
    const EnumAICharacterType type = RTSBattleGameData::GetTroopTypeByCommanderType(stats.commander_type);
    const bool is_solider = type == EnumAICharacterType::Solider;
    AICharacterTroop* troop = is_solider ? static_cast<AICharacterTroop*>(go.Add<AICharacterSolider>())
                                         : go.Add<AICharacterRider>();
    const auto part = [](int value) { return static_cast<float>(value) / 10000; };

    troop->SetLevel(row.a[8]);
    troop->SetBattleSceneMgr(this);
    troop->SetAStarMap(m_solider_astar_map);
    troop->SetIsAttacker(is_attacker);
    troop->SetCharacterType(type);
    troop->SetCommanderType(stats.commander_type);
    troop->SetID(GetCommanderAiID(pos_index, is_attacker));
    troop->SetRetreatLocation(initial);
    troop->SetMaxHP(stats.real_hp);
    troop->SetAttackInterval(stats.attack_speed);
    troop->SetAttackContinueInterval(part(row.a[11]));
    troop->SetAttackContinueTimes(row.a[12]);
    troop->SetMoveSpeed(stats.speed);
    troop->SetWalkSpeed(stats.walk_speed);
    troop->SetAttackRange(static_cast<int>(stats.attack_range));
    troop->SetSearchRange(static_cast<int>(part(row.a[7])));
    troop->SetDamageType(EnumDamageType::Single);
    troop->SetCanBeAttackedTarget(true);
    troop->SetAttackPointSparse(BattleConfig->GetTroopSparse(type));
    troop->SetWidth(1);
    troop->SetHeight(1);
    troop->SetAttackFlyTime(BattleConfig->GetTroopBulletFlyTime(type));
    troop->SetAtk(stats.real_attack);
    troop->SetDef(0);
    troop->SetTroopCounter(row.troop_counter);
    troop->SetBuildingCounter(row.building_counter);
    troop->SetTroopId(troop_id);
    troop->SetOnattackedType(static_cast<EnumOnattackType>(row.a[9]));
    troop->SetAttackDelayTime(BattleConfig->GetCommanderAttackDelayTime(troop_id));
    go.name = NumberedName(is_solider ? "troop_Solider" : "troop_Rider", troop->GetID());
    if (is_solider) {
        troop->MeetingPoint = meeting_point;
        troop->AttackIgnoreWall = row.a[13] == 1;
        troop->BulletNeedCurve = row.a[14] == 1;
    }
    troop->SetHittedPointRange(row.a.size() > 15 ? row.a[15] : 0);
    troop->Init();

    if (m_current_signal) m_current_signal->NotifySignalSingle(*troop);
    if (is_attacker) {
        m_attacker_troop_list.push_back(troop);
        BoostSkill::BoostNewcomer(*troop);
    } else {
        m_defender_troop_list.push_back(troop);
    }
}

int BattleSceneMgr::GetCommanderAiID(int pos_index, bool is_attacker) {
    return is_attacker ? pos_index : pos_index + kDefenderIds;
}

Transform* BattleSceneMgr::GetCommanderTransByPosIndex(int pos_index) const {
    const auto found = m_self_pos_index_commander_dict.find(pos_index);
    return found == m_self_pos_index_commander_dict.end() ? nullptr : found->second.Get();
}

void BattleSceneMgr::action_create_commander(const Table& message) {
    Obey("action_create_commander", message, [&](const JSONObject& json) {
        const int commander_id = json["commander_id"].AsInt();
        const int pos_index = json["pos_index"].AsInt();
        if (GetCommanderTransByPosIndex(pos_index))
            throw engine::ArgumentError("position " + std::to_string(pos_index) + " is taken");
        if (pos_index < 1 || static_cast<size_t>(pos_index) >= m_self_places.size())
            throw engine::ArgumentError("no position " + std::to_string(pos_index));
        Transform* model = SendTroops(m_self_places[static_cast<size_t>(pos_index)].position, commander_id, 1,
                                      true, {}, pos_index);
        if (!model) return;
        m_self_pos_index_commander_dict[pos_index] = model;
        JSONObject placed(JSONObject::Type::OBJECT);
        placed.AddField("pos_index", pos_index);
        placed.AddField("commander_id", commander_id);
        MsgManager::BroadcastToLua("RTSBattle:action_set_self_pos_commander_dict", placed.ToString());
    });
}

void BattleSceneMgr::action_delete_commander(const Table& message) {
    Obey("action_delete_commander", message, [&](const JSONObject& json) {
        const int pos_index = json["pos_index"].AsInt();
        Transform* model = GetCommanderTransByPosIndex(pos_index);
        auto* commander = model ? model->Owner().Get<AICharacterTroop>() : nullptr;
        if (!commander) return;
        const auto last = std::find(m_attacker_troop_list.rbegin(), m_attacker_troop_list.rend(), commander);
        if (last == m_attacker_troop_list.rend()) return;
        m_attacker_troop_list.erase(std::next(last).base());
        m_self_pos_index_commander_dict.erase(pos_index);
        engine::Scene::Destroy(&model->Owner());
    });
}

void BattleSceneMgr::PlaceCommander(int pos_index, engine::Ref<Transform> model) {
    if (!model) {
        m_self_pos_index_commander_dict.erase(pos_index);
        return;
    }
    m_self_pos_index_commander_dict[pos_index] = model;
    model->Owner().name = NumberedName(model->Owner().name, pos_index);
    if (auto* commander = model->Owner().Get<AICharacterTroop>()) commander->SetID(pos_index);
}

void BattleSceneMgr::action_change_commander_pos_index(const Table& message) {
    Obey("action_change_commander_pos_index", message, [&](const JSONObject& json) {
        const int from = json["old_pos_index"].AsInt();
        const int to = json["new_pos_index"].AsInt();
        const engine::Ref<Transform> moving = GetCommanderTransByPosIndex(from);
        const engine::Ref<Transform> other = GetCommanderTransByPosIndex(to);
        if (!moving) throw engine::ArgumentError("nobody at position " + std::to_string(from));
        if (from == to) return;
        PlaceCommander(to, moving);
        PlaceCommander(from, other);
    });
}

void BattleSceneMgr::action_battle_begin(const Table&) {
    SetBattleState(EnumBattleState::Start);
    const UnitList<AICharacterTroop> attackers = m_attacker_troop_list;
    const UnitList<AICharacterTroop> defenders = m_defender_troop_list;
    for (const auto& troop : attackers)
        if (troop) troop->StartUpdate();
    for (const auto& troop : attackers)
        if (troop) troop->ResetClickColliderScale();
    for (const auto& troop : defenders)
        if (troop) troop->StartUpdate();
}

void BattleSceneMgr::action_remove_preview_effect(const Table&) {
    for (const auto& marker : m_preview_effect_list)
        if (marker) marker->Owner().SetActive(false);
}

}  // namespace game
