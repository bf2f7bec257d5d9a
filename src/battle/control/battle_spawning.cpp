/*
 * Puts commanders on the field and keeps the records about them in step. Places must arrive first,
 * through AddPlaces; SendEnemies and CreateCommander then look a position up by index and go
 * through SendTroops, which checks the request, copies a model and has InitTroopAI attach and fill
 * the unit. The player's commanders are also recorded by position, in a map here and in the
 * battle's plan, and creating, deleting and swapping change both. Separately, the troop list
 * counts what the player has left to send and what is alive.
 */
#include "battle/control/battle_spawning.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/copy_now.h"
#include "battle/data/rts_battle_config.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/field/astar_map.h"
#include "battle/show/battle_notices.h"
#include "battle/skills/boost_skills.h"
#include "battle/skills/control_skills.h"
#include "core/bus/msg_manager.h"
#include "core/scripts/script_mistake.h"
#include "platform/engine/scene.h"
#include "resources/res_mgr.h"

namespace game {

using engine::SceneObject;
using engine::Transform;
using engine::Vector3;

namespace {

// The name after the last "]", with the number in front.
std::string NumberedName(const std::string& name, int id) {
    // Without a "]" rfind gives npos, and npos + 1 wraps to 0, so the whole name is kept:
    // "troop_Rider" with 3 becomes "[3]troop_Rider". Numbering that with 5 replaces the old number
    // and gives "[5]troop_Rider".
    return "[" + std::to_string(id) + "]" + name.substr(name.rfind(']') + 1);
}

}  // namespace

void SpawnPlaces::Append(const SpawnPlaces& more) {
    const auto append = [](auto& list, const auto& entries) {
        list.insert(list.end(), entries.begin(), entries.end());
    };
    // The entry 0 of a further message is kept too, so indexes run on across it. If two messages
    // bring three entries each, entry 1 of the second ends up at index 4.
    append(enemies, more.enemies);
    append(own, more.own);
    append(enemy_ids, more.enemy_ids);
}

void BattleSpawning::AddPlaces(const SpawnPlaces& places) {
    m_places.Append(places);
    // The plan gets the new message and not m_places, which already holds the earlier ones and
    // would enter them in the plan twice.
    m_battle.plan.places.Append(places);
    for (size_t i = 1; i < m_places.own.size(); ++i) {
        Transform* marker = CopyNow(POOL_TYPE::RTSBattleEffect, "UI/Scene/Expedition/dispatch_troop_area_add",
                                    m_battle.Scene().EffectRoot());
        // All markers are copies of the same asset, so after one failure the others are not tried.
        if (!marker) break;
        marker->SetPosition(m_places.own[i].position);
        m_preview_effect_list.emplace_back(marker);
    }
}

void BattleSpawning::HideMarkers() const {
    // Runs over a copy of the list, so the loop stays valid even if m_preview_effect_list changes
    // during SetActive.
    for (const auto& marker : std::vector<engine::Ref<Transform>>(m_preview_effect_list))
        if (marker) marker->Owner().SetActive(false);
}

void BattleSpawning::SendEnemies() {
    // The same index serves both lists: enemy_ids[i] comes to enemies[i]. The end of the battle is
    // checked before each one, so sending can stop halfway.
    for (size_t i = 1; i < m_places.enemy_ids.size() && !m_battle.IsOver(); ++i) {
        if (m_places.enemy_ids[i] < 0) continue;  // entry 0 of a further message
        // The index only grows, so the first id without a place ends the loop. With 3 places and 5
        // ids, ids 1 and 2 are sent and 3 is reported.
        if (i >= m_places.enemies.size()) {
            LogScriptMistake("no place for the enemy commander at position " + std::to_string(i));
            break;
        }
        // The result is not looked at: an enemy without values or a model is logged by SendTroops
        // and the next one still comes.
        SendTroops(m_places.enemies[i].position, m_places.enemy_ids[i], false, {}, static_cast<int>(i));
    }
}

Transform* BattleSpawning::SendTroops(Vector3 pos, int troop_id, bool is_attacker, Vector3 meeting_point,
                                      int pos_index) {
    // pos_index chooses the rotation and the unit's id, while the model stands at pos. The two
    // need not agree: SendTestTroop puts an attacker beside an enemy's place.
    const auto& places = is_attacker ? m_places.own : m_places.enemies;
    // The sign is tested before the cast, because -1 as size_t would be a huge number.
    const bool has_place = pos_index >= 0 && static_cast<size_t>(pos_index) < places.size();
    const RTSBattleCommanderInfo* stats = m_battle.Brief().GetCommanderInfo(troop_id);
    if (!has_place || !stats || !m_battle.IsSetUp()) {
        LogScriptMistake("commander " + std::to_string(troop_id) + " can't come to position " +
                         std::to_string(pos_index) + ": " +
                         (!m_battle.IsSetUp() ? "no map"
                          : has_place         ? "no values"
                                              : "no such position"));
        return nullptr;
    }
    std::string name = "commander3d-" + std::to_string(troop_id);
    // A commander without a model of its own on the device gets a shared one by type. Commander 12
    // as a Rider would load commander3d-3, and as any other type commander3d-1.
    if (!IsOnDevice(BattleSceneMgr::Commander3DPath + name))
        name = stats->commander_type == EnumCommanderType::Rider ? "commander3d-3" : "commander3d-1";

    const engine::Quaternion rotation = places[static_cast<size_t>(pos_index)].rotation;
    Transform* root = m_battle.GetTransform().Find("battle_root/ai_root");
    Transform* model = CopyNow(POOL_TYPE::Commander3D, BattleSceneMgr::Commander3DPath + name,
                               root ? &root->Owner() : nullptr, is_attacker ? name : name + "-red");
    if (!model) {
        LogScriptMistake("no model for commander " + std::to_string(troop_id));
        return nullptr;
    }
    // The model is put in place before InitTroopAI, so the unit's Init already finds it at its
    // position.
    model->SetPosition(pos);
    model->SetRotation(rotation);
    InitTroopAI(model->Owner(), troop_id, is_attacker, pos, meeting_point, pos_index);
    return model;
}

// Needs a troop_id that has values in the brief, which SendTroops checks beforehand, since the
// answer is dereferenced here untested. The unit gets its battle, map, side, ids and values first,
// then Init, and joins the lists last, so that target searches don't meet it half set up.
void BattleSpawning::InitTroopAI(SceneObject& go, int troop_id, bool is_attacker, Vector3 initial,
                                 Vector3 meeting_point, int pos_index) {
    RTSBattleConfig& config = m_battle.Config();
    const RTSBattleGameData::FakeRpg row = RTSBattleGameData::GetTroopFakeRPGById(troop_id);
    const RTSBattleCommanderInfo stats = *m_battle.Brief().GetCommanderInfo(troop_id);
    const EnumAICharacterType type = RTSBattleGameData::GetTroopTypeByCommanderType(stats.commander_type);
    // Only the Solider type gets the Solider component; any other type runs on the Rider one.
    const bool is_solider = type == EnumAICharacterType::Solider;
    AICharacterTroop* troop = is_solider ? static_cast<AICharacterTroop*>(go.Add<AICharacterSolider>())
                                         : go.Add<AICharacterRider>();
    // Turns ten-thousandths into a fraction: 15000 gives 1.5.
    const auto part = [](int value) { return static_cast<float>(value) / 10000; };

    troop->SetBattle(&m_battle);
    troop->SetAStarMap(m_battle.NavigateMap());
    troop->SetIsAttacker(is_attacker);
    troop->SetCharacterType(type);
    troop->SetCommanderType(stats.commander_type);
    // Target searches compare these ids to tell who aims at whom, so two units with the same id
    // would be taken for each other.
    troop->SetID(BattleSceneMgr::GetCommanderAiID(pos_index, is_attacker));
    troop->SetTroopId(troop_id);
    troop->SetRetreatLocation(initial);
    // Health, attack and speeds come from the brief, the delay and fly times from the config, and
    // most other numbers from the table row. The cast cuts search_range down to a whole number:
    // 75000 gives 7.5 and then 7.
    troop->values = {
        .level = row.a[8],
        .max_hp = stats.real_hp,
        .attack = stats.real_attack,
        .attack_interval = stats.attack_speed,
        .attack_continue_times = row.a[12],
        .attack_continue_interval = part(row.a[11]),
        .attack_delay_time = config.GetCommanderAttackDelayTime(troop_id),
        .attack_fly_time = config.GetTroopBulletFlyTime(type),
        .attack_range = static_cast<int>(stats.attack_range),
        .search_range = static_cast<int>(part(row.a[7])),
        .troop_counter = row.troop_counter,
        .building_counter = row.building_counter,
        .move_speed = stats.speed,
        .walk_speed = stats.walk_speed,
        .width = 1,
        .height = 1,
        .onattack_type = static_cast<EnumOnattackType>(row.a[9]),
        .hitted_point_range = row.a.size() > 15 ? row.a[15] : 0,
        .can_be_attacked_target = true,
    };
    go.name = NumberedName(is_solider ? "troop_Solider" : "troop_Rider", troop->GetID());
    // A Rider gets none of these, so a meeting point passed for one is dropped.
    if (is_solider) {
        troop->MeetingPoint = meeting_point;
        troop->AttackIgnoreWall = row.a[13] == 1;
        troop->BulletNeedCurve = row.a[14] == 1;
    }
    troop->Init();

    // An attacker may arrive after a signal was given, so it is told of the current one by itself,
    // and boosts are applied to it as a newcomer.
    if (is_attacker) {
        if (AISkillSignal* signal = m_battle.orders.m_current_signal.Get())
            signal->NotifySignalSingle(*troop);
        m_battle.targets.m_attacker_troop_list.push_back(troop);
        BoostSkill::BoostNewcomer(m_battle, *troop);
    } else {
        m_battle.targets.m_defender_troop_list.push_back(troop);
    }
}

// Null when nobody is recorded at the position, and also when the recorded Ref holds nothing.
Transform* BattleSpawning::GetCommanderTransByPosIndex(int pos_index) const {
    const auto found = m_self_pos_index_commander_dict.find(pos_index);
    return found == m_self_pos_index_commander_dict.end() ? nullptr : found->second.Get();
}

void BattleSpawning::CreateCommander(int commander_id, int pos_index) {
    if (GetCommanderTransByPosIndex(pos_index))
        throw engine::ArgumentError("position " + std::to_string(pos_index) + " is taken");
    // Entry 0 is no place, so with four entries only positions 1 to 3 are accepted.
    if (pos_index < 1 || static_cast<size_t>(pos_index) >= m_places.own.size())
        throw engine::ArgumentError("no position " + std::to_string(pos_index));
    Transform* model =
        SendTroops(m_places.own[static_cast<size_t>(pos_index)].position, commander_id, true, {}, pos_index);
    // Unlike a bad position, a failed SendTroops raises nothing. Plan and map are still untouched
    // here, so the position stays free.
    if (!model) return;
    m_battle.plan.commanders[pos_index] = commander_id;
    m_self_pos_index_commander_dict[pos_index] = model;
    JSONObject placed(JSONObject::Type::OBJECT);
    placed.AddField("pos_index", pos_index);
    placed.AddField("commander_id", commander_id);
    MsgManager::BroadcastToLua("RTSBattle:action_set_self_pos_commander_dict", placed.ToString());
}

// Does nothing unless the position holds a troop that is also among the attackers. The troop
// leaves that list first, then the map and the plan, and its model is destroyed last.
void BattleSpawning::DeleteCommander(int pos_index) {
    Transform* model = GetCommanderTransByPosIndex(pos_index);
    auto* commander = model ? model->Owner().Get<AICharacterTroop>() : nullptr;
    if (!commander) return;
    auto& troops = m_battle.targets.m_attacker_troop_list;
    const auto last = std::find(troops.rbegin(), troops.rend(), commander);
    if (last == troops.rend()) return;
    // A reverse iterator's base() lies one past its element, hence the extra step. For the last of
    // three, last.base() is index 3 and next(last).base() is index 2, the one to erase.
    troops.erase(std::next(last).base());
    PlaceCommander(pos_index, nullptr);
    engine::Scene::Destroy(&model->Owner());
}

void BattleSpawning::ChangeCommanderPosIndex(int from, int to) {
    // Both are fetched before anything is written, because the first PlaceCommander overwrites the
    // entry at "to". With A at 1 and B at 2, moving 1 to 2 swaps them; if 2 was empty, position 1
    // is erased.
    const engine::Ref<Transform> moving = GetCommanderTransByPosIndex(from);
    const engine::Ref<Transform> other = GetCommanderTransByPosIndex(to);
    if (!moving) throw engine::ArgumentError("nobody at position " + std::to_string(from));
    if (from == to) return;
    PlaceCommander(to, moving);
    PlaceCommander(from, other);
}

// Writes one position in the map and the plan; an empty model frees it. The unit is renamed and
// renumbered to match, but the model is not moved on the field here.
void BattleSpawning::PlaceCommander(int pos_index, engine::Ref<Transform> model) {
    if (!model) {
        m_self_pos_index_commander_dict.erase(pos_index);
        m_battle.plan.commanders.erase(pos_index);
        return;
    }
    m_self_pos_index_commander_dict[pos_index] = model;
    model->Owner().name = NumberedName(model->Owner().name, pos_index);
    if (auto* commander = model->Owner().Get<AICharacterTroop>()) {
        commander->SetID(pos_index);
        m_battle.plan.commanders[pos_index] = commander->GetTroopId();
    }
}

void BattleSpawning::SendTestTroop() {
    // With entry 0 standing for no place, the first enemy exists only from two entries on.
    if (m_places.enemies.size() >= 2)
        SendTroops(m_places.enemies[1].position + Vector3(-0.5f, 0, 0), 1, true, {}, 1);
}

// The pointer aims into the vector, so don't keep it across anything that adds or removes entries.
RTSTroopInfo* BattleSpawning::GetTroopInfo(int troop_id) {
    const auto found = std::ranges::find(m_troop_info_list, troop_id, &RTSTroopInfo::m_id);
    return found == m_troop_info_list.end() ? nullptr : &*found;
}

bool BattleSpawning::HasNotSentTroop() const {
    return std::ranges::any_of(m_troop_info_list,
                               [](const RTSTroopInfo& troop) { return troop.m_save_num > 0; });
}

void BattleSpawning::UpdateAttackerAliveNum(const AICharacterBase& ai) {
    const auto* troop = dynamic_cast<const AICharacterTroop*>(&ai);
    RTSTroopInfo* entry = troop ? GetTroopInfo(troop->GetTroopId()) : nullptr;
    if (!entry) return;
    // The number is announced only once none of this kind are left to send, the same rule that
    // DropTroops follows.
    --entry->m_alive_num;
    if (entry->m_save_num < 1) BattleUtil::NotifyAliveTroopNum(entry->m_id, entry->m_alive_num);
}

}  // namespace game
