/*
 * Tells the engine's class builder which battle components exist and which of their members can be
 * reached by name. Most of the weight lies on BattleSceneMgr, the only class here marked for
 * scripts: its entries look up the current battle at the moment of the call and pass the arguments
 * to it or to its targets, orders, spawning, skills or taps. Since there may be no battle at that
 * moment, entries that need one give an empty result or do nothing. Commands are bound separately,
 * from the table in BattleCommand, and take a message instead of typed arguments.
 */
#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_commands.h"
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

// Forwards a script's call to the current battle, or to one of its parts. Without a battle it does nothing
// and returns an empty value.
template <auto member>
struct ToBattle;
// This matches the type of the member pointer, so naming the member is enough to deduce its result
// and parameters. Only non-const member functions fit the pattern; a const one would find no
// definition and fail to compile.
template <class Result, class... Arguments, Result (Battle::*member)(Arguments...)>
struct ToBattle<member> {
    // The result is decayed because a member may return a reference, and without a battle there is
    // nothing to refer to. A void member works as well, since void() is a valid expression for the
    // other arm of the conditional.
    static std::decay_t<Result> Call(Mgr& mgr, Arguments... arguments) {
        Battle* battle = mgr.Current();
        return battle ? (battle->*member)(arguments...) : std::decay_t<Result>();
    }
};
template <auto part, auto member>
struct ToPart;
// The call takes two steps: part picks a data member of the battle, and member is then called on
// that part. Both pointer operators group from the left, so battle->*part.*member means
// (battle->*part).*member.
template <class Part, class Result, class... Arguments, Part Battle::*part,
          Result (Part::*member)(Arguments...)>
struct ToPart<part, member> {
    static std::decay_t<Result> Call(Mgr& mgr, Arguments... arguments) {
        Battle* battle = mgr.Current();
        return battle ? (battle->*part.*member)(arguments...) : std::decay_t<Result>();
    }
};
// A pointer to a const member function is a different type and needs its own match. Otherwise this
// behaves like the one above.
template <class Part, class Result, class... Arguments, Part Battle::*part,
          Result (Part::*member)(Arguments...) const>
struct ToPart<part, member> {
    static std::decay_t<Result> Call(Mgr& mgr, Arguments... arguments) {
        const Battle* battle = mgr.Current();
        return battle ? (battle->*part.*member)(arguments...) : std::decay_t<Result>();
    }
};
// Here list is a pointer to a data member of BattleTargets, whose type is worked out without
// making an object. The conditional mixes the battle's member with a temporary, so what comes back
// is a copy, and an empty one without a battle.
template <auto list>
auto ListOfUnits(Mgr& mgr) {
    using List = std::decay_t<decltype(std::declval<BattleTargets>().*list)>;
    return mgr.Current() ? mgr.Current()->targets.*list : List();
}

// The caller shares ownership, so the map lives for as long as the caller keeps the pointer, even
// past its battle. A null result also stands for "no battle"; SetSoliderAStarMapWalkable below
// relies on that.
std::shared_ptr<AStarMap> NavigateMap(const Mgr& mgr) {
    return mgr.Current() ? mgr.Current()->NavigateMap() : nullptr;
}

// Scripts give kinds of units as a list, or as the keys of a table: {1, 8} or {[1] = true, [8] = true}.
TypeSet TypesOf(const Value& kinds) {
    // A value with no script table behind it is read directly as a list. A script table is read as
    // a map, and each item decides for itself what counts. The list {1, 8} arrives as 1 -> 1 and 2
    // -> 8; the items are numbers, so kinds 1 and 8 are taken and the keys dropped. In {[1] =
    // true, [8] = true} the items are booleans, so the keys 1 and 8 are taken instead.
    TypeSet types;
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

// The list is built anew for each read, so changing it in a script does not reach the battle's
// set. To change the set, a script has to assign a whole new value to the property.
engine::List ListOf(const TypeSet& types) {
    return engine::List(types.begin(), types.end());
}

// Scripts name the groups of units by number.
template <class Groups>
engine::Table TableOf(const Groups& groups) {
    // Entries are set under text keys, so group 2 goes in as "2". SetNumberKeys comes after the
    // loop, when all the groups are in the table.
    engine::Table table;
    for (const auto& [key, units] : groups)
        table.Set(std::to_string(static_cast<int>(key)), units);
    table.SetNumberKeys();
    return table;
}

// Registers the lookups of targets and cells. Plain forwards go through ToPart; the lambdas are
// for calls that need something more, such as a null check on the attacker, a set of kinds made
// from a script value, or groups turned into a table.
void DescribeQueries(Class<Mgr>& c) {
    using Targets = BattleTargets;
    constexpr auto kTargets = &Battle::targets;
    c.Method("GetMyAttackerTroop", ListOfUnits<&Targets::m_attacker_troop_list>)
        .Method("GetDefendTroop", ListOfUnits<&Targets::m_defender_troop_list>)
        .Method("GetLandMine", ListOfUnits<&Targets::m_defender_landmine_list>)
        .Method("GetTowerList", ListOfUnits<&Targets::m_defender_tower_list>)
        .Method("GetBuildingList", ListOfUnits<&Targets::m_defender_building_list>)
        .Method("GetWallList", ListOfUnits<&Targets::m_defender_wall_list>)
        .Method(
            "FindTarget",
            [](Mgr& mgr, AICharacterBase* attacker, const Value& excluded) {
                // The attacker is a pointer and may be null. That is answered with null, just as a
                // missing battle is, because FindTarget takes a reference.
                const TypeSet types = TypesOf(excluded);
                return attacker && mgr.Current() ? mgr.Current()->targets.FindTarget(*attacker, types)
                                                 : nullptr;
            },
            Defaults(nullptr))
        .Method(
            "BuildingFindNearestTarget",
            [](Mgr& mgr, AICharacterBase* attacker, int range, float& least, AICharacterBase*& nearest,
               const Value& excluded) {
                // The parameters least and nearest are references that the search may write to.
                // Without an attacker or a battle they are not touched, so the caller finds in
                // them what it passed in.
                const TypeSet types = TypesOf(excluded);
                if (attacker && mgr.Current())
                    mgr.Current()->targets.BuildingFindNearestTarget(*attacker, range, least, nearest, types);
            },
            Defaults(nullptr))
        .Method("FindBushTarget", ToPart<kTargets, &Targets::FindBushTarget>::Call)
        .Method("FindEnemyBuilding", ToPart<kTargets, &Targets::FindEnemyBuilding>::Call)
        .Method("FindRangeTargetList", ToPart<kTargets, &Targets::FindRangeTargetList>::Call)
        .Method("FindRangeTargetListLandMine", ToPart<kTargets, &Targets::FindRangeTargetListLandMine>::Call)
        .Method("FindNonTombstoneGrid", [](Mgr&, int a, int y0) { return engine::Vector3(); })
        .Method("FindNearestPlaceTombGrid",
                [](Mgr& mgr, AICharacterBase& unit) {
                    // A cell that a script holds keeps its map alive.
                    Grid* cell =
                        mgr.Current() ? mgr.Current()->targets.FindNearestPlaceTombGrid(unit) : nullptr;
                    // This shared pointer points at the cell but counts as an owner of the map.
                    // Letting go of it therefore never deletes the cell by itself, which would be
                    // wrong for memory that belongs to the map.
                    return cell ? std::shared_ptr<Grid>(NavigateMap(mgr), cell) : nullptr;
                })
        .Method("FindMovingAttackMeEnemies",
                [](Mgr& mgr, AICharacterBase& unit) {
                    // Both arms must have the same type, so an empty UnitsByType stands in when
                    // there is no battle and the script receives an empty table rather than null.
                    // The next method does the same with UnitsByRange.
                    return TableOf(mgr.Current() ? mgr.Current()->targets.FindMovingAttackMeEnemies(unit)
                                                 : UnitsByType());
                })
        .Method("FindOccupyingMyAtkPointEnemies",
                [](Mgr& mgr, AICharacterBase& unit) {
                    return TableOf(mgr.Current() ? mgr.Current()->targets.FindOccupyingMyAtkPointEnemies(unit)
                                                 : UnitsByRange());
                })
        .Method("RecycleOccupyingAtkPointEnemyList",
                ToPart<kTargets, &Targets::RecycleOccupyingAtkPointEnemyList>::Call)
        .Method("UpdateAttackerAliveNum",
                ToPart<&Battle::spawning, &BattleSpawning::UpdateAttackerAliveNum>::Call)
        .Method("SetSoliderAStarMapWalkable", [](Mgr& mgr, std::vector<std::shared_ptr<Grid>> cells) {
            // Scripts can hold cells of an earlier map, so a cell is used only for its
            // coordinates: one at x 3, y 5 is replaced by the cell at 3, 5 of the current map.
            // Null cells, and places for which the map has no cell, are left out.
            const std::shared_ptr<AStarMap> map = NavigateMap(mgr);
            std::vector<Grid*> own;
            for (const auto& cell : cells)
                if (Grid* known = cell && map ? map->GetGrid(cell->x, cell->y) : nullptr)
                    own.push_back(known);
            // A map was found only if there is a current battle, so Current() needs no check of
            // its own here. The call is made even if no cell was kept.
            if (map) mgr.Current()->SetSoliderAStarMapWalkable(own);
        });
}

// Registers the signals and notices that go to units. Those forwarded through ToPart need a
// battle, while the two "Single" methods act on the units they are given and work without one.
void DescribeOrders(Class<Mgr>& c) {
    using Orders = BattleOrders;
    constexpr auto kOrders = &Battle::orders;
    c.Method("GetCurrentSignal",
             [](Mgr& mgr) { return mgr.Current() ? mgr.Current()->orders.m_current_signal.Get() : nullptr; })
        .Method("SetCurrentSignal",
                [](Mgr& mgr, AISkillSignal* signal) {
                    // Without a battle the signal is dropped, not kept for the next one. Passing
                    // null clears the current signal.
                    if (mgr.Current()) mgr.Current()->orders.m_current_signal = signal;
                })
        .Method("NotifySignalToGround", ToPart<kOrders, &Orders::NotifySignalToGround>::Call)
        .Method("NotifySignalToBuilding", ToPart<kOrders, &Orders::NotifySignalToBuilding>::Call)
        .Method("NotifySignalToBuildingSingle",
                [](Mgr&, AICharacterBase& target, AICharacterBase& troop) {
                    // This is a static function of BattleOrders, so the manager is not used.
                    // Target and troop are references and have to exist.
                    Orders::NotifySignalToBuildingSingle(target, troop);
                })
        .Method("NotifySignalToGroundSingle",
                [](Mgr&, const Grid& target, AICharacterBase& troop, int range) {
                    Orders::NotifySignalToGroundSingle(target, troop, range);
                })
        .Method("NotifySignalEnd", ToPart<kOrders, &Orders::NotifySignalEnd>::Call)
        .Method("NotifyWarehouseStopDrop", ToPart<kOrders, &Orders::NotifyWarehouseStopDrop>::Call)
        .Method("NotifyGeneralTower3Open", ToPart<kOrders, &Orders::NotifyGeneralTower3Open>::Call)
        .Method("NotifyGeneralTower3Close", ToPart<kOrders, &Orders::NotifyGeneralTower3Close>::Call)
        .Method("NotifyTreeShake", ToPart<kOrders, &Orders::NotifyTreeShake>::Call);
}

template <size_t index>
void DescribeCommand(Class<Mgr>& c) {
    // An entry whose member is null gets no method of its own. The index is a template argument,
    // so the lambda captures nothing and finds its entry in the table again at each call.
    if (const char* member = BattleCommand::All()[index].member)
        c.Method(
            member,
            [](Mgr& mgr, const engine::Table& message) { BattleCommand::All()[index].Obey(mgr, message); },
            Defaults(nullptr));
}

// The fold over the comma operator describes the commands one after another in the order of the
// table. With a count of 3 the indices are 0, 1 and 2.
template <size_t... indices>
void DescribeCommands(Class<Mgr>& c, std::index_sequence<indices...>) {
    (DescribeCommand<indices>(c), ...);
}

}  // namespace

// Describes what scripts see of the manager. Reading something of a missing battle gives a plain
// default, for example Detect as the scene state or false for a flag, so a script can't tell these
// from a real answer; writing is ignored. The three helpers called at the end add their methods to
// the same class.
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
    // IsSimulator goes through a pair of functions, with a conversion to bool on reading, instead
    // of being bound as a field like Instance. It is the same flag that RTSSimulator sets when it
    // is switched on.
    c.Base<engine::Component>()
        .StaticField("Instance", &Mgr::Instance)
        .StaticAccessor(
            "IsSimulator", +[] { return bool(Mgr::IsSimulator); },
            +[](bool is_simulator) { Mgr::IsSimulator = is_simulator; })
        .Field("m_ui_root", &Mgr::m_ui_root)
        .Field("m_troop_drop_down", &Mgr::m_troop_drop_down)
        .Field("m_skill_drop_down", &Mgr::m_skill_drop_down)
        .Field("m_troop_num_input", &Mgr::m_troop_num_input)
        .Field("BloodBarMgr", &Mgr::BloodBarMgr_)
        .Field("CommandNumMgr", &Mgr::CommandNumMgr_)
        .Accessor(
            "BattleConfig", [](const Mgr& mgr) { return mgr.BattleConfig; },
            [](Mgr& mgr, std::shared_ptr<RTSBattleConfig> config) {
                // Assigning null is ignored, so the manager keeps the configuration it has.
                if (config) mgr.BattleConfig = std::move(config);
            })
        .Accessor(
            "IsHellFireMissleGoing",
            [](const Mgr& mgr) { return mgr.Current() && mgr.Current()->IsHellFireMissleGoing; },
            [](Mgr& mgr, bool going) {
                // Setting this without a battle has no effect: a script that writes true still
                // reads false afterwards.
                if (mgr.Current()) mgr.Current()->IsHellFireMissleGoing = going;
            })
        .Accessor(
            "m_selected_target_ai_type_set",
            [](const Mgr& mgr) {
                return ListOf(mgr.Current() ? mgr.Current()->m_selected_target_ai_type_set : TypeSet());
            },
            [](Mgr& mgr, const Value& types) {
                // The new set replaces the old one; kinds chosen before are not kept. Lists and
                // tables of flags are both accepted, as for the excluded kinds in the queries.
                if (mgr.Current()) mgr.Current()->m_selected_target_ai_type_set = TypesOf(types);
            })
        .ReadOnly("NavigateMap", NavigateMap)
        .ReadOnly("EffectRoot", &Mgr::EffectRoot)
        .ReadOnly("BattleBulletRoot", &Mgr::BattleBulletRoot)
        .Method("Init", [](Mgr& mgr) { mgr.Begin(); })
        .Method("Uninit", &Mgr::Uninit)
        .Method(
            "GetSceneState",
            [](Mgr& mgr) { return mgr.Current() ? mgr.Current()->GetSceneState() : EnumSceneState::Detect; })
        .Method("SetSceneState",
                [](Mgr& mgr, EnumSceneState state) {
                    // Unlike its neighbours this asks Prepare for the battle, not Current. The
                    // result can still be null, in which case the state is not set.
                    if (Battle* battle = mgr.Prepare()) battle->SetSceneState(state);
                })
        .Method("SetBattleState", ToBattle<&Battle::SetBattleState>::Call)
        .Method("IsRTSBattleStartAndNotWin",
                [](Mgr& mgr) {
                    // Only Start counts. NotStart, Win, Lose and Retreat all give false, and so
                    // does a missing battle.
                    return mgr.Current() && mgr.Current()->GetBattleState() == EnumBattleState::Start;
                })
        .Method("GetCurFloorId", [](Mgr& mgr) { return mgr.Brief().m_floor_id; })
        .Method("GetCommanderTransByPosIndex",
                ToPart<&Battle::spawning, &BattleSpawning::GetCommanderTransByPosIndex>::Call)
        .Method("GetCommanderAiID",
                [](Mgr&, int pos_index, bool is_attacker) {
                    return Mgr::GetCommanderAiID(pos_index, is_attacker);
                })
        .Method("GetAssignedID", &Mgr::GetAssignedID)
        .Method(
            "SendTroops",
            [](Mgr& mgr, engine::Vector3 pos, int troop_id, int troop_num, bool is_attacker,
               engine::Vector3 meeting_point, int pos_index, Value patrol_path, Value defence_troop_info,
               Value transport) {
                return mgr.Current() ? mgr.Current()->spawning.SendTroops(pos, troop_id, is_attacker,
                                                                          meeting_point, pos_index)
                                     : nullptr;
            },
            Defaults(nullptr, nullptr, nullptr))
        .Method(
            "PlaySendTroopAnimation",
            [](Mgr&, engine::Vector3 pos, int troop_id, int troop_num, bool is_attacker, Value patrol_path,
               Value troop) {},
            Defaults(nullptr, nullptr))
        .Method("InitSkill", ToPart<&Battle::skills, &BattleSkills::InitSkill>::Call)
        .Method("AddCommandPoint", &Mgr::AddCommandPoint)
        .Method("GetCurCommandPoint", [](Mgr& mgr) { return mgr.Brief().m_command_point; })
        .Method("CloseInvestigateEffect", ToPart<&Battle::taps, &BattleTaps::CloseInvestigateEffect>::Call)
        .Method("DelayHideEffect", ToBattle<&Battle::DelayHideEffect>::Call)
        .Method("StopHideEffectCo", ToBattle<&Battle::StopHideEffectCo>::Call)
        .ForScripts();
    DescribeQueries(c);
    DescribeOrders(c);
    DescribeCommands(c, std::make_index_sequence<BattleCommand::kCount>());
}

// No member of the battle is described here; scripts reach it through the methods of
// BattleSceneMgr.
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
// The base given here is engine::Component and not BattleTestButton, so the inherited fields root
// and button have to be listed again for each kind of button.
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
// Only the camera is listed. The two distances are results that Update overwrites while there is a
// camera.
void Describe(Class<CameraViewportEditor>& c) {
    c.Base<engine::Component>().Field("theCamera", &CameraViewportEditor::theCamera);
}

// Each type in this list has its own Describe above. A new component needs both, the function and
// a place in the list.
void DescribeBattleControl() {
    engine::DescribeAll<BattleSceneMgr, Battle, RTSSimulator, RTSBattleSceneManager, RTSBattleSceneBuilding,
                        RTSBattleBuildingEditor, RTSBattleTroopEditor, RTSBattleDispatchAreaEditor,
                        RTSBattlExtraItemEditor, RTSBattleRTSPatrolRoutineEditor, CmdButton, ReTreatButton,
                        SignalToGroundButton, CameraViewportEditor>();
}

}  // namespace game
