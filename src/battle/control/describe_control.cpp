#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/editor_aids.h"
#include "battle/control/rts_battle_scene_manager.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/show/blood_bar.h"
#include "battle/show/command_num.h"
#include "battle/skills/control_skills.h"
#include "platform/engine/camera.h"
#include "platform/engine/class_builder.h"
#include "platform/toolkit/ui_button.h"

namespace game {

using engine::Class;
using engine::Defaults;
using engine::Value;

namespace {

using Mgr = BattleSceneMgr;

// Cells in the hands of scripts keep their field alive.
std::shared_ptr<Grid> Share(Mgr& mgr, Grid* cell) {
    return cell ? std::shared_ptr<Grid>(mgr.NavigateMap(), cell) : nullptr;
}

// Scripts give kinds of units as a list, or as the keys of a table: {1, 8} or {[1] = true, [8] = true}.
Mgr::TypeSet TypesOf(const Value& kinds) {
    Mgr::TypeSet types;
    if (!kinds.RawScript()) {
        for (const auto type : kinds.As<std::vector<EnumAICharacterType>>())
            types.insert(type);
        return types;
    }
    // A flag excludes its kind by being there, whatever it says.
    for (const auto& [key, item] : kinds.As<std::map<int, Value>>())
        types.insert(item.GetKind() == Value::Kind::Bool ? static_cast<EnumAICharacterType>(key)
                                                         : item.As<EnumAICharacterType>());
    return types;
}

engine::List ListOf(const Mgr::TypeSet& types) {
    return engine::List(types.begin(), types.end());
}

// Scripts name the groups of units by number.
template <class Groups>
engine::Table TableOf(const Groups& groups) {
    engine::Table table;
    for (const auto& [key, units] : groups)
        table.Set(std::to_string(static_cast<int>(key)), units);
    table.SetNumberKeys();
    return table;
}

void DescribeQueries(Class<Mgr>& c) {
    c.Method("GetMyAttackerTroop", &Mgr::GetMyAttackerTroop)
        .Method("GetDefendTroop", &Mgr::GetDefendTroop)
        .Method("GetLandMine", &Mgr::GetLandMine)
        .Method("GetTowerList", &Mgr::GetTowerList)
        .Method("GetBuildingList", &Mgr::GetBuildingList)
        .Method("GetWallList", &Mgr::GetWallList)
        .Method(
            "FindTarget",
            [](Mgr& mgr, AICharacterBase* attacker, const Value& excluded) {
                return attacker ? mgr.FindTarget(*attacker, TypesOf(excluded)) : nullptr;
            },
            Defaults(nullptr))
        .Method(
            "BuildingFindNearestTarget",
            [](Mgr& mgr, AICharacterBase* attacker, int range, float& least, AICharacterBase*& nearest,
               const Value& excluded) {
                if (attacker)
                    mgr.BuildingFindNearestTarget(*attacker, range, least, nearest, TypesOf(excluded));
            },
            Defaults(nullptr))
        .Method("FindBushTarget", &Mgr::FindBushTarget)
        .Method("FindEnemyBuilding",
                [](Mgr& mgr, const Grid& centre, int range) { return mgr.FindEnemyBuilding(centre, range); })
        .Method("FindRangeTargetList", &Mgr::FindRangeTargetList)
        .Method("FindRangeTargetListLandMine", &Mgr::FindRangeTargetListLandMine)
        .Method("FindNonTombstoneGrid", &Mgr::FindNonTombstoneGrid)
        .Method(
            "FindNearestPlaceTombGrid",
            [](Mgr& mgr, AICharacterBase& unit) { return Share(mgr, mgr.FindNearestPlaceTombGrid(unit)); })
        .Method("FindMovingAttackMeEnemies",
                [](Mgr& mgr, AICharacterBase& unit) { return TableOf(mgr.FindMovingAttackMeEnemies(unit)); })
        .Method(
            "FindOccupyingMyAtkPointEnemies",
            [](Mgr& mgr, AICharacterBase& unit) { return TableOf(mgr.FindOccupyingMyAtkPointEnemies(unit)); })
        .Method("RecycleOccupyingAtkPointEnemyList", &Mgr::RecycleOccupyingAtkPointEnemyList)
        .Method("UpdateAttackerAliveNum", &Mgr::UpdateAttackerAliveNum)
        .Method("SetSoliderAStarMapWalkable", [](Mgr& mgr, std::vector<std::shared_ptr<Grid>> cells) {
            std::vector<Grid*> own;
            for (const auto& cell : cells)
                if (Grid* known =
                        cell && mgr.NavigateMap() ? mgr.NavigateMap()->GetGrid(cell->x, cell->y) : nullptr)
                    own.push_back(known);
            mgr.SetSoliderAStarMapWalkable(own);
        });
}

void DescribeOrders(Class<Mgr>& c) {
    c.Method("GetCurrentSignal", &Mgr::GetCurrentSignal)
        .Method("SetCurrentSignal", &Mgr::SetCurrentSignal)
        .Method("NotifySignalToGround", &Mgr::NotifySignalToGround)
        .Method("NotifySignalToBuilding", &Mgr::NotifySignalToBuilding)
        .Method("NotifySignalToBuildingSingle", &Mgr::NotifySignalToBuildingSingle)
        .Method("NotifySignalToGroundSingle", &Mgr::NotifySignalToGroundSingle)
        .Method("NotifySignalEnd", &Mgr::NotifySignalEnd)
        .Method("NotifyWarehouseStopDrop", &Mgr::NotifyWarehouseStopDrop)
        .Method("NotifyGeneralTower3Open", &Mgr::NotifyGeneralTower3Open)
        .Method("NotifyGeneralTower3Close", &Mgr::NotifyGeneralTower3Close)
        .Method("NotifyTreeShake", &Mgr::NotifyTreeShake);
}

void DescribeCommands(Class<Mgr>& c) {
#define COMMAND(name) c.Method(#name, &Mgr::name, Defaults(nullptr))
    COMMAND(OnSceneLoaded);
    COMMAND(OnSceneClicked);
    COMMAND(action_enter_detect);
    COMMAND(action_enter_attack);
    COMMAND(action_troop_clicked);
    COMMAND(action_skill_clicked);
    COMMAND(action_quit);
    COMMAND(action_battle_start_countdown_end);
    COMMAND(action_battle_end_countdown_end);
    COMMAND(action_add_command_num);
    COMMAND(on_scale_start);
    COMMAND(on_drag_start);
    COMMAND(action_investigate_close);
    COMMAND(action_pause_game);
    COMMAND(action_resume_game);
    COMMAND(action_guide_circle_effect);
    COMMAND(action_click_send_troop_area_circle_effect);
    COMMAND(action_destroy_send_troop_area_circle_effect);
    COMMAND(action_init_troop_pos);
    COMMAND(action_send_troop_btn);
    COMMAND(action_quit_scene);
    COMMAND(action_create_commander);
    COMMAND(action_battle_begin);
    COMMAND(action_remove_preview_effect);
    COMMAND(action_delete_commander);
    COMMAND(action_change_commander_pos_index);
    COMMAND(action_set_test);
#undef COMMAND
}

}  // namespace

void Describe(Class<BattleSceneMgr>& c) {
    engine::Enumeration<EnumSceneState>("EnumSceneState")
        .Name("Detect", EnumSceneState::Detect)
        .Name("SendTroop", EnumSceneState::SendTroop)
        .Name("Normal", EnumSceneState::Normal);
    engine::Enumeration<EnumBattleState>("EnumBattleState")
        .Name("NotStart", EnumBattleState::NotStart)
        .Name("Start", EnumBattleState::Start)
        .Name("Win", EnumBattleState::Win)
        .Name("Lose", EnumBattleState::Lose)
        .Name("Retreat", EnumBattleState::Retreat);
    c.Base<engine::Component>()
        .StaticField("Instance", &Mgr::Instance)
        .StaticField("IsSimulator", &Mgr::IsSimulator)
        .Field("m_ui_root", &Mgr::m_ui_root)
        .Field("m_troop_drop_down", &Mgr::m_troop_drop_down)
        .Field("m_skill_drop_down", &Mgr::m_skill_drop_down)
        .Field("m_troop_num_input", &Mgr::m_troop_num_input)
        .Field("BloodBarMgr", &Mgr::BloodBarMgr_)
        .Field("CommandNumMgr", &Mgr::CommandNumMgr_)
        .Accessor(
            "BattleConfig", [](const Mgr& mgr) { return mgr.BattleConfig; },
            [](Mgr& mgr, std::shared_ptr<RTSBattleConfig> config) {
                if (config) mgr.BattleConfig = std::move(config);
            })
        .Accessor(
            "IsHellFireMissleGoing", [](const Mgr& mgr) { return mgr.Current().IsHellFireMissleGoing; },
            [](Mgr& mgr, bool going) { mgr.Current().IsHellFireMissleGoing = going; })
        .Accessor(
            "m_selected_target_ai_type_set",
            [](const Mgr& mgr) { return ListOf(mgr.Current().m_selected_target_ai_type_set); },
            [](Mgr& mgr, const Value& types) {
                mgr.Current().m_selected_target_ai_type_set = TypesOf(types);
            })
        .ReadOnly("NavigateMap", &Mgr::NavigateMap)
        .ReadOnly("EffectRoot", &Mgr::EffectRoot)
        .ReadOnly("BattleBulletRoot", &Mgr::BattleBulletRoot)
        .Method("Init", &Mgr::Init)
        .Method("Uninit", &Mgr::Uninit)
        .Method("GetSceneState", &Mgr::GetSceneState)
        .Method("SetSceneState", &Mgr::SetSceneState)
        .Method("SetBattleState", &Mgr::SetBattleState)
        .Method("IsRTSBattleStartAndNotWin", &Mgr::IsRTSBattleStartAndNotWin)
        .Method("GetCurFloorId", &Mgr::GetCurFloorId)
        .Method("GetCommanderTransByPosIndex", &Mgr::GetCommanderTransByPosIndex)
        .Method("GetCommanderAiID",
                [](Mgr&, int pos_index, bool is_attacker) {
                    return Mgr::GetCommanderAiID(pos_index, is_attacker);
                })
        .Method("GetAssignedID", &Mgr::GetAssignedID)
        .Method(
            "SendTroops",
            [](Mgr& mgr, engine::Vector3 pos, int troop_id, int troop_num, bool is_attacker,
               engine::Vector3 meeting_point, int pos_index, Value, Value, Value) {
                return mgr.SendTroops(pos, troop_id, troop_num, is_attacker, meeting_point, pos_index);
            },
            Defaults(nullptr, nullptr, nullptr))
        .Method(
            "PlaySendTroopAnimation", [](Mgr&, engine::Vector3, int, int, bool, Value, Value) {},
            Defaults(nullptr, nullptr))
        .Method("InitSkill", &Mgr::InitSkill)
        .Method("AddCommandPoint", &Mgr::AddCommandPoint)
        .Method("GetCurCommandPoint", &Mgr::GetCurCommandPoint)
        .Method("CloseInvestigateEffect", &Mgr::CloseInvestigateEffect)
        .Method("DelayHideEffect", &Mgr::DelayHideEffect)
        .Method("StopHideEffectCo", &Mgr::StopHideEffectCo)
        .ForScripts();
    DescribeQueries(c);
    DescribeOrders(c);
    DescribeCommands(c);
}

void Describe(Class<Battle>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSSimulator>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSBattleSceneManager>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSBattleSceneBuilding>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSBattleBuildingEditor>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSBattleTroopEditor>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSBattleDispatchAreaEditor>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSBattlExtraItemEditor>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<RTSBattleRTSPatrolRoutineEditor>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<CmdButton>& c) {
    c.Base<engine::Component>()
        .Field("root", &CmdButton::root)
        .Field("button", &CmdButton::button)
        .Field("target", &CmdButton::target);
}
void Describe(Class<ReTreatButton>& c) {
    c.Base<engine::Component>().Field("root", &ReTreatButton::root).Field("button", &ReTreatButton::button);
}
void Describe(Class<SignalToGroundButton>& c) {
    c.Base<engine::Component>()
        .Field("root", &SignalToGroundButton::root)
        .Field("button", &SignalToGroundButton::button)
        .Field("signal", &SignalToGroundButton::signal);
}
void Describe(Class<CameraViewportEditor>& c) {
    c.Base<engine::Component>().Field("theCamera", &CameraViewportEditor::theCamera);
}

void DescribeBattleControl() {
    engine::DescribeAll<BattleSceneMgr, Battle, RTSSimulator, RTSBattleSceneManager, RTSBattleSceneBuilding,
                        RTSBattleBuildingEditor, RTSBattleTroopEditor, RTSBattleDispatchAreaEditor,
                        RTSBattlExtraItemEditor, RTSBattleRTSPatrolRoutineEditor, CmdButton, ReTreatButton,
                        SignalToGroundButton, CameraViewportEditor>();
}

}  // namespace game
