/*
 * Runs a battle frame by frame and carries it to its end. Update counts the frames and, while the
 * battle is started and not paused, lets Decide look for a side without living troops. The verdict
 * goes through SetBattleState, which stores the new state and then sets off what follows from it.
 * Win and Lose put the units into their closing states and report to Lua through GameEnd; Retreat
 * first waits in a coroutine for the carriers. A pause leaves the battle state as it is.
 */
#include <algorithm>

#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/field/astar_map.h"
#include "battle/show/battle_notices.h"
#include "battle/show/blood_bar.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_transport.h"
#include "core/bus/msg_manager.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"
#include "platform/toolkit/ui_label.h"

// What a battle does in each frame; its end, retreat and pause.
namespace game {

using engine::Table;
using State = EnumAICharacterState;

namespace {

// An empty reference counts as not living, so the lists may hold some.
template <class Unit>
bool IsLiving(const engine::Ref<Unit>& unit) {
    return unit && !unit->IsDead();
}

template <class Unit>
bool AnyLiving(const std::vector<engine::Ref<Unit>>& units) {
    // False for an empty list: a side without any troops is treated like one whose troops are all
    // dead.
    return std::any_of(units.begin(), units.end(), IsLiving<Unit>);
}

// Ends the unit's state. The caller runs the entry step of the new one.
void Force(AICharacterBase& unit, State state) {
    unit.PreForceChangeState();
    unit.SetCurState(state);
}

// The list by value: a unit may leave it while it changes its state.
template <class Unit>
void StopLiving(std::vector<engine::Ref<Unit>> units) {
    for (const auto& unit : units) {
        // A dead unit keeps its state; forcing it to Stop would replace the one it died in.
        if (!IsLiving(unit)) continue;
        Force(*unit, State::Stop);
        unit->PreStop();
    }
}

}  // namespace

template <class Work>
void BattleSceneMgr::ForAllUnits(Work work) const {
    // The three lists are joined in a copy before the first call, so the work may change the
    // scene's own lists. Dead units are visited too.
    UnitList<AICharacterBase> units = m_defend_building_list;
    units.insert(units.end(), m_attacker_troop_list.begin(), m_attacker_troop_list.end());
    units.insert(units.end(), m_defender_troop_list.begin(), m_defender_troop_list.end());
    for (const auto& unit : units)
        if (unit) work(*unit);
}

void BattleSceneMgr::Update() {
    // Counted before the pause is tested, so the number also grows during a pause. Retreat times
    // its checks by it.
    ++m_frame;
    ScaleBars();
    if (!m_paused && m_battle_state == EnumBattleState::Start) Decide();
}

// Bars are twice as large at the nearest view.
void BattleSceneMgr::ScaleBars() {
    if (m_scene_state == EnumSceneState::Detect || !m_camera) return;
    const float size = m_camera->orthographicSize;
    if (size == m_camera_last_size) return;
    m_camera_last_size = size;
    const auto range = static_cast<float>(m_camera_default_size - m_camera_min_size);
    // With a default size of 10 and a minimum of 6, a view of 8 gives (10 - 8) / 4 = 0.5 and bars
    // at 1.5 times their size; 6 gives 2. The clamp keeps views beyond either limit between 1 and
    // 2, and equal limits would divide by zero.
    const float nearness =
        range == 0 ? 0 : engine::Clamp01((static_cast<float>(m_camera_default_size) - size) / range);
    if (BloodBarMgr_) BloodBarMgr_->SetScale(1 + nearness);
}

void BattleSceneMgr::Decide() {
    if (!m_solider_astar_map && !IsSimulator) return;  // the field isn't there yet: nothing is decided
    // The defenders come first: if the last troops of both sides die in the same frame, it is a
    // win. Standing buildings don't prevent it. On a test scene the lack of attackers doesn't lose
    // the battle.
    if (!AnyLiving(m_defender_troop_list)) {
        SetBattleState(EnumBattleState::Win);
        return;
    }
    NotifyLastBuilding();
    // A script that heard of it may have ended the battle.
    if (m_battle_state == EnumBattleState::Start && !IsSimulator && !AnyLiving(m_attacker_troop_list))
        SetBattleState(EnumBattleState::Lose);
}

void BattleSceneMgr::NotifyLastBuilding() {
    if (m_has_notify_only_main_building_alive || !IsLiving(m_main_base_building)) return;
    const auto stands = [](const engine::Ref<AICharacterBase>& unit) {
        return IsLiving(unit) && (unit->GetCharacterType() == EnumAICharacterType::Tower ||
                                  unit->GetCharacterType() == EnumAICharacterType::Building);
    };
    if (std::count_if(m_defend_building_list.begin(), m_defend_building_list.end(), stands) != 1) return;
    // Set before the notice goes out, so nothing that the notice sets off can send it a second
    // time.
    m_has_notify_only_main_building_alive = true;
    BattleUtil::NotifyOnlyMainBuildingAlive();
}

void BattleSceneMgr::SetSoliderAStarMapWalkable(const std::vector<Grid*>& grids) {
    // The cells are only queued; LateUpdate hands them to the map in one batch. They are kept as
    // bare pointers and must stay valid until then.
    m_change_to_walkable_grid_list.insert(m_change_to_walkable_grid_list.end(), grids.begin(), grids.end());
}

void BattleSceneMgr::LateUpdate() {
    HideDueEffects();
    if (m_change_to_walkable_grid_list.empty()) return;
    if (m_solider_astar_map) m_solider_astar_map->SetGridWalkable(m_change_to_walkable_grid_list);
    // Cleared even when there is no map: such requests are dropped, not kept for a later one.
    m_change_to_walkable_grid_list.clear();
}

void BattleSceneMgr::SetBattleState(EnumBattleState battle_state) {
    // A repeated result stops here, so a battle that is already won or lost doesn't run its ending
    // twice.
    if (battle_state == m_battle_state) return;
    // Written before the consequences run: scripts and units that they reach already see the new
    // state.
    m_battle_state = battle_state;
    if (battle_state == EnumBattleState::Start) m_frame = 0;
    switch (battle_state) {
        case EnumBattleState::Win:
            GameWin();
            // Success is reported after a delay of 1, whereas a loss is reported within the same
            // call.
            DelayTime(1, [this] { GameEnd(true); });
            break;
        case EnumBattleState::Lose:
            GameLose();
            GameEnd(false);
            break;
        case EnumBattleState::Retreat:
            // GameLose has to come first. It stops the living attackers as well, and the coroutine
            // then forces them from Stop into Retreat; in the other order they would stand still.
            GameLose();
            Run(Retreat());
            break;
        case EnumBattleState::NotStart:
        case EnumBattleState::Start:
            break;
    }
}

void BattleSceneMgr::GameWin() {
    for (const auto& troop : UnitList<AICharacterTroop>(m_attacker_troop_list)) {
        if (!IsLiving(troop)) continue;
        Force(*troop, State::Win);
        troop->PreWin();
    }
    StopLiving(m_defender_troop_list);
    StopLiving(m_defender_tower_list);
    ShowSimulatorResult("WIN!");
    RTSBattleSoundMgr::Play("congratulation", false, false, 0);
}

void BattleSceneMgr::GameLose() {
    StopLiving(m_attacker_troop_list);
    StopLiving(m_defender_troop_list);
    StopLiving(m_defender_tower_list);
    ShowSimulatorResult("LOSE!");
}

void BattleSceneMgr::ShowSimulatorResult(const char* text) {
    if (!IsSimulator) return;
    engine::SceneObject* result = engine::Scene::Find("/UIRoot/Canvas/win_lb");
    if (auto* label = result ? result->Get<engine::UILabel>() : nullptr) label->SetText(text);
}

void BattleSceneMgr::GameEnd(bool is_win) {
    MsgManager::BroadcastToLua(is_win ? "RTSBattle:action_battle_success" : "RTSBattle:action_battle_lose");
}

// Looks at the carriers only when m_frame is a multiple of ten: a retreat that begins at frame 43
// is first checked at 50. On the frames between, the first half of the condition is enough to go
// on waiting. The scripts hear of a finished retreat as a loss.
engine::Step BattleSceneMgr::Retreat() {
    SendAttackersBack();
    while (m_frame % 10 != 0 || !AreCarriersDone())
        co_await engine::NextFrame{};
    GameEnd(false);
}

void BattleSceneMgr::SendAttackersBack() {
    std::vector<EnumAICharacterType> types;
    for (const auto& troop : UnitList<AICharacterTroop>(m_attacker_troop_list)) {
        if (!IsLiving(troop)) continue;
        Force(*troop, State::Retreat);
        // Destination, distance and target are set before PreRetreat, so that the entry step
        // starts from them and not from the values of the last fight.
        troop->SetMoveToPos(troop->GetRetreatLocation());
        troop->SetMoveDistance(0);
        troop->SetAttackTarget(nullptr);
        troop->PreRetreat();
        if (std::find(types.begin(), types.end(), troop->GetCharacterType()) == types.end())
            types.push_back(troop->GetCharacterType());
    }
    // Each type is listed once, so a type with twenty troops is as likely to be heard as one with
    // a single troop.
    if (!types.empty())
        RTSBattleSoundMgr::PlayTroopRetreatSound(
            types[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(types.size())))]);
    // A carrier leaves when it has no units listed or at least one of them lives. One whose listed
    // units are all dead isn't sent.
    for (const auto& carrier : UnitList<RTSTransport>(m_transport_list))
        if (carrier && (carrier->ai_list.empty() || AnyLiving(carrier->ai_list))) carrier->Retreat();
}

// Tells each carrier whose units are back that it may leave. True when that holds for all.
bool BattleSceneMgr::AreCarriersDone() const {
    bool all = true;
    for (const auto& carrier : m_transport_list) {
        if (!carrier) continue;
        // A unit holds its carrier back only while it is in Retreat and hasn't arrived. Dead units
        // in another state, empty references and an empty list don't. There is no early return, so
        // one late carrier doesn't keep the others from being released.
        const bool is_done = std::none_of(
            carrier->ai_list.begin(), carrier->ai_list.end(), [](const engine::Ref<AICharacterBase>& unit) {
                return unit && unit->GetCurState() == State::Retreat && !unit->RetreatSuccess;
            });
        if (is_done)
            carrier->RetreatOver = true;
        else
            all = false;
    }
    return all;
}

void BattleSceneMgr::DelayTime(float time, std::function<void()> callback) {
    CallLater("DelayTime", time, std::move(callback));
}

void BattleSceneMgr::PauseGame() {
    m_paused = true;
    // The time scale stops what runs on engine time; Decide runs by frames and needs m_paused to
    // stop.
    engine::Time::SetScale(0);
    ForAllUnits([](AICharacterBase& unit) { unit.OnPaused(); });
}

void BattleSceneMgr::ResumeGame() {
    m_paused = false;
    // Back to 1, whatever the scale was before the pause.
    engine::Time::SetScale(1);
    ForAllUnits([](AICharacterBase& unit) { unit.OnResume(); });
}

void BattleSceneMgr::action_pause_game(const Table&) {
    PauseGame();
}

void BattleSceneMgr::action_resume_game(const Table&) {
    ResumeGame();
}

void BattleSceneMgr::action_quit(const Table&) {
    // Quitting before the start also counts as a loss. Once there is a result or a retreat, it
    // changes nothing.
    if (m_battle_state == EnumBattleState::NotStart || m_battle_state == EnumBattleState::Start)
        SetBattleState(EnumBattleState::Lose);
}

void BattleSceneMgr::action_battle_end_countdown_end(const Table& message) {
    action_quit(message);
}

void BattleSceneMgr::action_battle_start_countdown_end(const Table&) {
    SetBattleState(EnumBattleState::Start);
    ConfirmEnter();
}

void BattleSceneMgr::ConfirmEnter() {
    if (m_confirm_dungeon_rpg_enter) return;
    // Set before the notice, so that the entry is confirmed once even if the notice leads back
    // here.
    m_confirm_dungeon_rpg_enter = true;
    BattleUtil::NotifyConfirmDungeonRpgEnter(m_floor_id, m_battle_key);
}

}  // namespace game
