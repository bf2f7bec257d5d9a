/*
 * Turns the player's taps, and the messages about them, into actions on the running battle. A tap
 * enters at OnSceneClicked, where the name of the collider that was hit and the scene state choose
 * between dropping troops, releasing a skill and inspecting a structure. Effects arrive through
 * callbacks, possibly late, so the range circle and the repeating circle each go with a number
 * that is raised on removal; a callback that holds an old number destroys what it was given.
 * Effects shown for a while wait in a list sorted by ticket until their time is up.
 */
#include <algorithm>
#include <cmath>

#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/command.h"
#include "battle/control/rts_battle_scene_building.h"
#include "battle/control/rts_battle_scene_manager.h"
#include "battle/control/structure_values.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/field/astar_map.h"
#include "battle/show/battle_notices.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/skills/ai_skill.h"
#include "battle/units/points.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "resources/res_mgr.h"

// What the player's taps on the scene mean.
namespace game {

using engine::SceneObject;
using engine::Table;
using engine::Transform;
using engine::Vector3;

void BattleSceneMgr::OnSceneClicked(const Table& message) {
    Obey("action_click", message, [&](const JSONObject& json) {
        const bool is_over =
            m_battle_state != EnumBattleState::NotStart && m_battle_state != EnumBattleState::Start;
        if (IsHellFireMissleGoing || is_over || !json.HasField("position")) return;
        Vector3 point = ReadVector(json["position"]);
        point.y = 0;
        const std::string name = json.GetString("name");

        if (name == "battle_area_collider") {  // where troops may be dropped
            if (m_scene_state == EnumSceneState::SendTroop && m_select_troop_id >= 0) DropTroops(point);
        } else if (name == "valid_collider" || name == "base_collider") {  // inside and outside the field
            CloseInvestigateEffect();
            // There is no return here: while the state is still SendTroop, the next check ends the
            // tap, since skills need the Normal state.
            if (m_scene_state == EnumSceneState::SendTroop && m_select_troop_id >= 0) RejectTap(point);
            if (m_scene_state != EnumSceneState::Normal || m_select_skill_id < 0) return;
            if (name == "base_collider") {
                BattleUtil::NotifyClickSendSkillArea();
                return;
            }
            const RTSSkillInfo* skill = GetSkillInfo(m_select_skill_id);
            if (skill &&
                AISkillBase::IsSkillReleaseNeedClickGround(static_cast<EnumAISkillType>(skill->m_type)))
                ReleaseSkill(point);
        } else if (name == "block_collider") {  // a structure
            Investigate(message["trans"].Or<Transform*>(nullptr));
        }
    });
}

void BattleSceneMgr::action_troop_clicked(const Table& message) {
    Obey("action_troop_clicked", message, [&](const JSONObject& json) {
        const int troop_id = json["troop_id"].AsInt();
        // Checked before the selection is stored, so an unknown id leaves the earlier troops
        // selected and the scene state as it was.
        if (!GetTroopInfo(troop_id)) throw engine::ArgumentError("no troops " + std::to_string(troop_id));
        m_select_troop_id = troop_id;
        SetSceneState(EnumSceneState::SendTroop);
    });
}

// Counts the troops out. Commanders come to the field by other ways.
void BattleSceneMgr::DropTroops(Vector3 point) {
    // Remembered so that StillIn can tell, after the notices below, whether this battle is still
    // going on; a script may leave it on receiving one.
    const int battle = m_battle_number;
    CloseInvestigateEffect();
    const int troop_id = m_select_troop_id;
    RTSTroopInfo* entry = GetTroopInfo(troop_id);
    if (!entry || entry->m_save_num < 1) return;
    // With 7 in reserve and a limit of 5, the first tap sends 5 and leaves 2. The second sends 2,
    // leaves 0 and so reports the number alive; a third returns above.
    const int sent = std::min(entry->m_save_num, RTSBattleGameData::GetSendTroopMaxNumById(troop_id));
    entry->m_save_num -= sent;
    entry->m_alive_num = AddPoints(entry->m_alive_num, sent);
    if (entry->m_save_num < 1) BattleUtil::NotifyAliveTroopNum(troop_id, entry->m_alive_num);
    if (!StillIn(battle)) return;

    if (!HasNotSentTroop() && m_scene_mgr) m_scene_mgr->SetDispatchAreaState(false);
    ShowClickCircle("click_circle_green", point);
    BattleUtil::NotifyConfirmTroop(troop_id);
    if (StillIn(battle)) ConfirmEnter();
    if (!StillIn(battle)) return;
    if (!m_has_send_troop) {
        m_has_send_troop = true;
        NotifyGeneralTower3Open();
    }
    StartBySending();
}

void BattleSceneMgr::RejectTap(Vector3 point) {
    ShowClickCircle("click_circle_red", point);
    BattleUtil::NotifyClickSendTroopArea();
}

void BattleSceneMgr::ShowClickCircle(const char* effect, Vector3 point) {
    RTSEffectMgr::GetEffect(effect, m_effect_root.Get(), true,
                            [point](Transform* circle) { circle->SetPosition(point); });
}

void BattleSceneMgr::Investigate(Transform* collider) {
    Transform* target = collider && collider->Parent() ? collider->Parent()->Parent() : nullptr;
    const auto* block = target ? target->Owner().Get<RTSBattleSceneBuilding>() : nullptr;
    CloseInvestigateEffect();
    if (m_scene_state != EnumSceneState::Detect || !m_camera) return;
    // Past this check target is not null either, because block was read from it; the code below
    // relies on that.
    if (!block) throw engine::ArgumentError("\"trans\" belongs to no structure");

    const RTSBattleBuilding& building = block->battleBuilding;
    const auto* row = RTSBattleGameData::GetBuildingRPGById(building.id);
    if (!row) throw engine::ArgumentError("no structure " + std::to_string(building.id) + " in the tables");
    const StructureValues values(*row, building, m_is_sea_island_floor ? m_sea_island_building_lv : 0);
    // The range is a radius and the scale a full width, so a range of 6 gives a scale of 12. With
    // a range of 0 no circle is requested, but the view still opens.
    const auto width = static_cast<float>(2 * values.attack_range);
    if (width != 0) {
        // The number is copied after CloseInvestigateEffect has raised it, so only a later close
        // makes the two differ. The structure is held by a Ref because it may be gone when the
        // circle arrives.
        const auto show = [this, width, target = engine::Ref<Transform>(target),
                           number = m_investigate_number](Transform* circle) {
            if (number != m_investigate_number) {  // closed before it was there
                RTSEffectMgr::DestoryEffect(&circle->Owner());
                return;
            }
            m_investigate_effect = &circle->Owner();
            if (target) circle->SetPosition(target->Position());
            circle->SetLocalScale({width, width, width});
        };
        RTSEffectMgr::GetEffect("investigate_range", &target->Owner(), false, show);
    }
    const auto* unit = target->Owner().Get<AICharacterBase>();
    // Levels count from 1 and the list is indexed from 0, so level 3 asks for index 2.
    BattleUtil::NotifyOpenInvestigatePopView(
        target, building.id, values.level, unit ? unit->GetMaxHP() : values.max_hp, *m_camera,
        static_cast<float>(RTSBattleGameData::At(row->b().a4(), values.level - 1)));
}

// Raising the number disowns a circle that is still being loaded. The notice goes out last, when
// the effect is already forgotten, and also when nothing was open.
void BattleSceneMgr::CloseInvestigateEffect() {
    ++m_investigate_number;
    if (m_investigate_effect) RTSEffectMgr::DestoryEffect(m_investigate_effect.Get());
    m_investigate_effect = nullptr;
    BattleUtil::NotifyCloseInvestigatePopView();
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
        if (m_camera) ShowClickCircle("click_circle_guide", m_camera->ScreenToWorld(screen));
    });
}

void BattleSceneMgr::action_click_send_troop_area_circle_effect(const Table& message) {
    Obey("action_click_send_troop_area_circle_effect", message, [&](const JSONObject& json) {
        const Vector3 place = ReadVector(json["world_pos"]);
        const float period = json["repeat_time"].AsFloat();
        // Written as a negated comparison so that NaN is refused too. The check precedes the
        // removal, so a bad period leaves the present circle running.
        if (!(period > 0) || !std::isfinite(period)) throw engine::ArgumentError("no time between circles");
        // This raises m_circle_number, so it has to run before the lambda copies the number;
        // otherwise the new circle would take itself for a removed one.
        action_destroy_send_troop_area_circle_effect({});
        const auto begin = [this, place, period, number = m_circle_number](Transform* circle) {
            if (number != m_circle_number) {  // removed before it was there
                engine::Scene::Destroy(&circle->Owner());
                return;
            }
            circle->SetPosition(place);
            // Hidden until the first replay: with a period of 2 that comes after 1, then again
            // every 2.
            circle->Owner().SetActive(false);
            m_circle_effect = &circle->Owner();
            CallLater(
                "ReplayCircleEffect", period * 0.5, [this] { ReplayCircleEffect(); }, period);
        };
        RTSEffectMgr::GetEffect("click_circle_guide", m_effect_root.Get(), false, begin);
    });
}

void BattleSceneMgr::ReplayCircleEffect() {
    if (!m_circle_effect) return;
    m_circle_effect->SetActive(false);
    m_circle_effect->SetActive(true);
}

void BattleSceneMgr::action_destroy_send_troop_area_circle_effect(const Table&) {
    ++m_circle_number;
    engine::Scene::Destroy(m_circle_effect.Get());
    m_circle_effect = nullptr;
    CancelCalls("ReplayCircleEffect");
}

// Lays the troops out in rows that begin at the click and grow to the right and backwards. With
// column 3 and sparse 2, index 4 has 4 % 3 = 1 and 4 / 3 = 1, so it stands 2 grid units to the
// right and 2 behind.
std::vector<Vector3> BattleSceneMgr::GetSendTroopPosList(Vector3 click_pos, Vector3 dir, int troop_num,
                                                         int sparse, int column) {
    const Vector3 ahead = Vector3(dir.x, 0, dir.z).Normalized();
    const Vector3 right = Vector3::Cross(Vector3::Up(), ahead);
    const float step = static_cast<float>(sparse) * AStarMap::GridUnit;
    column = std::max(column, 1);
    std::vector<Vector3> positions;
    for (int i = 0; i < troop_num; ++i)
        positions.push_back(Vector3(click_pos.x, 0, click_pos.z) +
                            right * (static_cast<float>(i % column) * step) -
                            ahead * (static_cast<float>(i / column) * step));
    return positions;
}

void BattleSceneMgr::PreloadAssets() const {
    std::vector<std::string> effects;
    for (const RTSSkillInfo& skill : m_skill_info_list)
        effects.push_back("skill_" + std::to_string(skill.m_type));
    for (const char* name :
         {"lay_troop_effect", "explode_building_0", "explode_building_1", "explode_building_2"})
        effects.emplace_back(name);
    for (const std::string& effect : effects)
        ResMgr::PreLoadEffectAsync("rtsbattle/" + effect, {}, {});
}

void BattleSceneMgr::action_send_troop_btn(const Table&) {
    if (m_enemy_places.size() < 2) return;
    SendTroops(m_enemy_places[1].position + Vector3(-0.5f, 0, 0), 1, 1, true, {}, 1);
}

int BattleSceneMgr::DelayHideEffect(Transform& trans, float delay_time) {
    const int ticket = m_delay_hide_effect_co_index++;
    // Tickets rise, so appending keeps the list sorted for the search in StopHideEffectCo. A zero,
    // negative or NaN delay makes the effect due at once, yet it stays visible until
    // HideDueEffects runs.
    m_delay_hide_effect_co_dic.push_back(
        {ticket, engine::Time::Now() + (delay_time > 0 ? delay_time : 0), &trans});
    return ticket;
}

// Each entry is copied and erased before its effect is switched off, and the search then starts
// afresh, so the list may change in between. Among effects that are due, the lowest ticket goes
// first, not the earliest time.
void BattleSceneMgr::HideDueEffects() {
    const auto is_due = [](const PendingHide& hide) { return hide.due <= engine::Time::Now(); };
    auto& pending = m_delay_hide_effect_co_dic;
    for (auto due = std::ranges::find_if(pending, is_due); due != pending.end();
         due = std::ranges::find_if(pending, is_due)) {
        const engine::Ref<Transform> shown = due->shown;
        pending.erase(due);
        if (shown) shown->Owner().SetActive(false);
    }
}

bool BattleSceneMgr::StopHideEffectCo(int index) {
    // Finds the first ticket not below index. That is a different one, or the end, if this ticket
    // was already hidden or stopped; then nothing is removed.
    const auto pending =
        std::ranges::lower_bound(m_delay_hide_effect_co_dic, index, {}, &PendingHide::ticket);
    if (pending == m_delay_hide_effect_co_dic.end() || pending->ticket != index) return false;
    m_delay_hide_effect_co_dic.erase(pending);
    return true;
}

}  // namespace game
