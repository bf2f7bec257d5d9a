/*
 * Runs one battle from set-up to clean-up. SetScene has to come first, because nearly everything
 * reaches the camera, the configuration and the brief through that pointer; SetUp must then create
 * the path map before EnterField fills it. Each frame UpdateBattle looks for a winner, while
 * LateUpdateBattle applies what was gathered during the frame. Changes of the battle state go
 * through SetBattleState, which puts the units into their final states and reports the result to
 * the scripts. The plan holds what a following battle can take over.
 */
#include "battle/control/battle.h"

#include <algorithm>
#include <utility>

#include "audio_fx/sound_manager.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/copy_now.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/field/attack_point.h"
#include "battle/field/battle_util.h"
#include "battle/show/battle_notices.h"
#include "battle/show/blood_bar.h"
#include "battle/show/command_num.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "platform/engine/camera.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"
#include "platform/toolkit/ui_label.h"

namespace game {

using State = EnumAICharacterState;

namespace {

// Everything that comes and goes with a battle lies below these.
constexpr const char* kRoots[] = {"battle_root/ai_root",       "battle_root/tombstone_root",
                                  "battle_root/damage_root",   "battle_root/skill_root",
                                  "battle_root/effect_root",   "battle_root/bullet_root",
                                  "battle_root/transport_root"};
constexpr int kCameraDefaultSize = 140;
constexpr int kCameraMinSize = 68;
// Delayed reports are filed under this key, so that SetBattleState can cancel them together.
constexpr const char* kResult = "result";

// Effects and models are switched off between uses, so the pools must not trim during a battle.
void KeepModels(bool kept) {
    for (const std::string_view key : {POOL_TYPE::Effect, POOL_TYPE::RTSBattleEffect, POOL_TYPE::Commander3D})
        if (ObjectPoolPro* pool = ResMgr::Pool(key)) pool->SetCanRemove(!kept);
}

// Unloads the battle's effects only: the world's are hidden now, and needed again afterwards.
void DropEffects() {
    // The bundle names are gathered first, so that nothing is deleted from the pool while the loop
    // still walks over its table.
    ObjectPoolPro* pool = ResMgr::Pool(POOL_TYPE::Effect);
    std::vector<std::string> bundles;
    for (const auto& [object, loaded] : pool->GetObjectHash())
        if (LowerCase(object).find("/rtsbattle/") != std::string::npos)
            bundles.push_back(pool->GetAbNameByObjName(object));
    for (const std::string& bundle : bundles)
        pool->DeleteObj(bundle);
}

template <class Unit>
bool IsLiving(const engine::Ref<Unit>& unit) {
    return unit && !unit->IsDead();
}

// False for an empty list too, so a side without any units counts as beaten.
template <class Unit>
bool AnyLiving(const std::vector<engine::Ref<Unit>>& units) {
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
        if (!IsLiving(unit)) continue;
        Force(*unit, State::Stop);
        unit->PreStop();
    }
}

}  // namespace

// Time stands still for as long as this object exists. Its end sets the scale to 1, not to
// whatever it was before.
Battle::Pause::Pause() {
    engine::Time::SetScale(0);
}
Battle::Pause::~Pause() {
    engine::Time::SetScale(1);
}

void Battle::SetScene(BattleSceneMgr& scene) {
    m_scene = &scene;
}

BattleSceneMgr& Battle::Scene() const {
    return *m_scene;
}

BattleBrief& Battle::Brief() const {
    return m_scene->Brief();
}

RTSBattleConfig& Battle::Config() const {
    return *m_scene->BattleConfig;
}

// --- Beginning and leaving ---

void Battle::SetUp() {
    // The scripts are asked for the commanders if the brief has none yet. They may end the battle
    // while they handle this, hence the check that follows.
    if (!Brief().m_commander_info_list) MsgManager::BroadcastToLua("RTSBattle:action_get_commander_info");
    if (m_is_over) return;
    if (BattleSceneMgr::IsSimulator) {
        if (!Manager::GetManagerObj()) Manager::CreateManagerObj();
        SoundManager::Init();
    }
    RTSBattleSoundMgr::Init();
    KeepModels(true);
    m_solider_astar_map = std::make_shared<AStarMap>();
    plan.places = {};
    structures.LoadShakeCurves();
    ReadCameraSizes();
    AttackPointMgr::InitPool();
    SetBattleState(EnumBattleState::NotStart);
}

void Battle::ReadCameraSizes() {
    // The simulator runs without the client's scripts and gets the built-in sizes. Otherwise a
    // script global wins, and the constant stands in when it isn't set.
    engine::ScriptState* scripts = BattleSceneMgr::IsSimulator ? nullptr : Manager::GameLua();
    const auto size = [scripts](const char* name, int usual) {
        return scripts ? scripts->Global(std::string("SceneRTSBattle.") + name).Or(usual) : usual;
    };
    m_camera_default_size = size("m_camera_size_default_max", kCameraDefaultSize);
    m_camera_min_size = size("m_camera_size_default_min", kCameraMinSize);
}

void Battle::EnterField(int map_id) {
    InitAStarMap(map_id);
    spawning.SendEnemies();
    // The exchange empties the plan's list before the first commander is created, so none is
    // created twice. The battle may end during the loop, which is why this is checked for each
    // one.
    for (const auto& [place, commander] : std::exchange(plan.commanders, {}))
        if (!m_is_over) spawning.CreateCommander(commander, place);
}

void Battle::EnterAttack(const std::vector<RTSTroopInfo>& troops,
                         const std::vector<RTSSkillInfo>& skill_list) {
    // Troops and skills go into the working lists and also into the plan, from which NextPlan can
    // pass them on as long as the fight hasn't begun.
    const auto append = [](auto& list, const auto& more) {
        list.insert(list.end(), more.begin(), more.end());
    };
    append(spawning.m_troop_info_list, troops);
    append(skills.m_skill_info_list, skill_list);
    append(plan.troops, troops);
    append(plan.skills, skill_list);
    SetSceneState(EnumSceneState::SendTroop);
    SetBattleState(EnumBattleState::NotStart);
}

BattlePlan Battle::NextPlan() const {
    BattlePlan next = plan;
    // Without places of its own the plan gets those that are in use now, and the commanders remain
    // valid. Otherwise the next battle uses the planned places.
    if (next.places.own.empty())
        next.places = spawning.Places();
    else
        next.commanders.clear();  // they stood on the former places
    // The scene state carries over only from a battle that hasn't started. After a start the next
    // one begins with Detect.
    next.scene_state = m_battle_state == EnumBattleState::NotStart ? m_scene_state : EnumSceneState::Detect;
    return next;
}

void Battle::TakeOver(const BattlePlan& taken) {
    spawning.AddPlaces(taken.places);
    plan = taken;
    // These lists are replaced, not appended to as in EnterAttack, so they match the plan exactly.
    spawning.m_troop_info_list = plan.troops;
    skills.m_skill_info_list = plan.skills;
    if (plan.scene_state != EnumSceneState::Detect) SetSceneState(plan.scene_state);
}

void Battle::InitAStarMap(int map_id) {
    // Must run before the path is overwritten, because it unloads the former map by that path.
    RemoveAStarMap();
    m_astar_asset_path = "UI/Scene/RTSBattle/astar_path_" + std::to_string(map_id);
    if (!IsOnDevice(m_astar_asset_path)) m_astar_asset_path = "UI/Scene/RTSBattle/astar_path_20001";
    engine::Transform* root = GetTransform().Find("battle_root");
    engine::Transform* map = CopyNow(POOL_TYPE::Prefab, m_astar_asset_path, root ? &root->Owner() : nullptr);
    if (map) m_astar_go = &map->Owner();
    m_solider_astar_map->SetCells(AStarMap::NewGridArray());
    // The new grid isn't tied to the graph yet. UpdateBattle does that through OpenWays in its
    // next run; a battle that is already running can't wait and gets it at once.
    m_is_field_without_ways = true;
    if (IsRunning()) OpenWays();
}

// Called each frame, but the exchange lets it do its work just once for each loaded map.
void Battle::OpenWays() {
    if (std::exchange(m_is_field_without_ways, false))
        m_solider_astar_map->TieToGraph(AStarMap::SoliderGridGraphId,
                                        Config().GetAstarmapErode(EnumAICharacterType::Solider));
}

// May be called again without harm: the object and the path are both cleared, so a second call
// finds nothing to do.
void Battle::RemoveAStarMap() {
    if (m_astar_go) {
        m_astar_go->SetActive(false);
        engine::Scene::Destroy(m_astar_go.Get());
        m_astar_go = nullptr;
    }
    if (!m_astar_asset_path.empty() && ResMgr::m_has_init)
        ResMgr::UnLoad(POOL_TYPE::Prefab, LowerCase(m_astar_asset_path));
    m_astar_asset_path.clear();
}

// What it keeps itself goes with it. This ends what it has put elsewhere.
void Battle::Destroyed() {
    // The flag makes the clean-up run once, and it also stops steps that are still under way, such
    // as the loop in EnterField.
    if (std::exchange(m_is_over, true) || !m_scene) return;
    // The time scale is global, so a battle left while paused would otherwise leave the time
    // standing still for what follows.
    if (m_pause) ResumeGame();
    if (const engine::Camera* camera = m_scene->Camera())
        // Ends a camera shake, which would reach into the next battle.
        engine::Motion::Settle(camera->Owner());

    RemoveAStarMap();
    RTSBattleSoundMgr::UnInit();
    AttackPointMgr::UnInitPool();
    for (const char* root : kRoots)
        if (engine::Transform* found = GetTransform().Find(root))
            BattleUtil::SetChildrenUnActiveAndDestroy(&found->Owner());
    if (RTSEffectMgr* effects = RTSEffectMgr::Instance()) effects->ClearEffects();
    if (m_scene->BloodBarMgr_) m_scene->BloodBarMgr_->Clear();
    if (m_scene->CommandNumMgr_) m_scene->CommandNumMgr_->Clear();
    if (!ResMgr::m_has_init) return;  // the client is shutting down
    KeepModels(false);
    DropEffects();
}

void Battle::SetSceneState(EnumSceneState scene_state) {
    if (scene_state != EnumSceneState::Detect) orders.NotifyWarehouseStopDrop();
    if (scene_state == EnumSceneState::SendTroop) m_scene->ShowDispatchAreas(true);
    m_scene_state = scene_state;
}

// --- Each frame ---

void Battle::UpdateBattle() {
    // Counts on during a pause as well. SetBattleState puts it back to 0 at the start, and a
    // retreat takes its report frame from it.
    ++m_frame;
    OpenWays();
    ScaleBars();
    if (!m_pause && m_battle_state == EnumBattleState::Start) Decide();
}

void Battle::LateUpdateBattle() {
    HideDueEffects();
    // Cells are collected during the frame and opened together here, after the effects that are
    // due have been hidden.
    if (m_change_to_walkable_grid_list.empty()) return;
    if (m_solider_astar_map) m_solider_astar_map->SetGridWalkable(m_change_to_walkable_grid_list);
    m_change_to_walkable_grid_list.clear();
}

// Bars are twice as large at the nearest view.
void Battle::ScaleBars() {
    if (m_scene_state == EnumSceneState::Detect || !m_scene->Camera()) return;
    const float size = m_scene->Camera()->orthographicSize;
    if (size == m_camera_last_size) return;
    m_camera_last_size = size;
    const auto range = static_cast<float>(m_camera_default_size - m_camera_min_size);
    // With the usual sizes 140 and 68, a view of 104 gives 36 / 72 = 0.5 and thus a bar scale of
    // 1.5. Views outside the range are clamped, and equal sizes give 0 instead of a division by
    // zero.
    const float nearness =
        range == 0 ? 0 : engine::Clamp01((static_cast<float>(m_camera_default_size) - size) / range);
    if (m_scene->BloodBarMgr_) m_scene->BloodBarMgr_->SetScale(1 + nearness);
}

void Battle::Decide() {
    if (!m_solider_astar_map && !BattleSceneMgr::IsSimulator)
        return;  // the field isn't there yet: nothing is decided
    // The defenders are checked first, so if both sides fall in the same frame it is a win.
    if (!AnyLiving(targets.m_defender_troop_list)) {
        SetBattleState(EnumBattleState::Win);
        return;
    }
    NotifyLastBuilding();
    // A script that heard of it may have ended the battle.
    if (m_battle_state == EnumBattleState::Start && !BattleSceneMgr::IsSimulator &&
        !AnyLiving(targets.m_attacker_troop_list))
        SetBattleState(EnumBattleState::Lose);
}

void Battle::NotifyLastBuilding() {
    if (m_has_notify_only_main_building_alive || !IsLiving(targets.m_main_base_building)) return;
    const auto stands = [](const engine::Ref<AICharacterBase>& unit) {
        return IsLiving(unit) && (unit->GetCharacterType() == EnumAICharacterType::Tower ||
                                  unit->GetCharacterType() == EnumAICharacterType::Building);
    };
    // Exactly one living tower or building must be left. Since the main building was found alive
    // above, other units in the list don't count.
    if (std::count_if(targets.m_defend_building_list.begin(), targets.m_defend_building_list.end(), stands) !=
        1)
        return;
    // Set before the call, so that nothing triggered by the notice can send it a second time.
    m_has_notify_only_main_building_alive = true;
    BattleUtil::NotifyOnlyMainBuildingAlive();
}

void Battle::SetSoliderAStarMapWalkable(const std::vector<Grid*>& grids) {
    m_change_to_walkable_grid_list.insert(m_change_to_walkable_grid_list.end(), grids.begin(), grids.end());
}

int Battle::DelayHideEffect(engine::Transform& trans, float delay_time) {
    // Tickets count up and entries are added at the end, so the list stays sorted by ticket.
    // StopHideEffectCo relies on this order for its binary search.
    const int ticket = m_delay_hide_effect_co_index++;
    // A negative delay counts as 0, which hides the effect the next time HideDueEffects runs.
    m_delay_hide_effect_co_dic.push_back(
        {ticket, engine::Time::Now() + (delay_time > 0 ? delay_time : 0), &trans});
    return ticket;
}

void Battle::HideDueEffects() {
    const auto is_due = [](const PendingHide& hide) { return hide.due <= engine::Time::Now(); };
    auto& pending = m_delay_hide_effect_co_dic;
    // The search starts over after each hit, because switching an object off can run code that
    // adds or cancels entries, and an iterator kept across that call could be invalid. For the
    // same reason the entry is copied and erased before its object is hidden.
    for (auto due = std::ranges::find_if(pending, is_due); due != pending.end();
         due = std::ranges::find_if(pending, is_due)) {
        const engine::Ref<engine::Transform> shown = due->shown;
        pending.erase(due);
        if (shown) shown->Owner().SetActive(false);
    }
}

bool Battle::StopHideEffectCo(int index) {
    // Finds the first ticket that isn't smaller. With 3, 5 and 8 pending, a search for 4 lands on
    // 5, so the ticket has to be compared as well. False means that the effect was already hidden,
    // cancelled or never registered.
    const auto pending =
        std::ranges::lower_bound(m_delay_hide_effect_co_dic, index, {}, &PendingHide::ticket);
    if (pending == m_delay_hide_effect_co_dic.end() || pending->ticket != index) return false;
    m_delay_hide_effect_co_dic.erase(pending);
    return true;
}

// --- Start and end ---

void Battle::Start() {
    // A battle that is won, lost or given up can't be started again this way.
    if (!IsDecided()) SetBattleState(EnumBattleState::Start);
}

void Battle::StartBySending() {
    // The first troop or skill that is sent starts the battle; later ones change nothing here.
    if (!std::exchange(m_has_send_troop_or_skill, true)) Start();
}

void Battle::BeginFight() {
    SetBattleState(EnumBattleState::Start);
    // Both lists are copied after the start, so that units can join or leave the originals while
    // the loops below call into them.
    const UnitList<AICharacterTroop> attackers = targets.m_attacker_troop_list;
    const UnitList<AICharacterTroop> defenders = targets.m_defender_troop_list;
    for (const auto& troop : attackers)
        if (troop) troop->StartUpdate();
    for (const auto& troop : attackers)
        if (troop) troop->ResetClickColliderScale();
    for (const auto& troop : defenders)
        if (troop) troop->StartUpdate();
}

void Battle::ConfirmEnter() {
    if (!std::exchange(m_confirm_dungeon_rpg_enter, true))
        BattleUtil::NotifyConfirmDungeonRpgEnter(Brief().m_floor_id, Brief().m_battle_key);
}

void Battle::Quit() {
    // Leaving an undecided battle counts as a defeat. A result that already stands is kept.
    if (!IsDecided()) SetBattleState(EnumBattleState::Lose);
}

void Battle::SetBattleState(EnumBattleState battle_state) {
    // Setting the same state again does nothing, so the units aren't stopped twice and a result
    // isn't reported twice.
    if (battle_state == m_battle_state) return;
    // Stored before the work below, because TellResult reads it to choose its message.
    m_battle_state = battle_state;
    // Drops a result that hasn't been reported yet.
    CancelCalls(kResult);
    switch (battle_state) {
        case EnumBattleState::Win:
            GameWin();
            // The argument is a delay, not a success flag: a win is reported a little later, a
            // defeat at once.
            TellResult(1);
            break;
        case EnumBattleState::Lose:
            GameLose();
            TellResult(0);
            break;
        case EnumBattleState::Retreat:
            // The order matters. GameLose stops both sides, then the living attackers are moved on
            // from Stop to Retreat; the other way round they would stay where they are.
            GameLose();
            SendAttackersBack();
            TellRetreat(m_frame);
            break;
        case EnumBattleState::Start:
            m_frame = 0;
            // Keeps the places and drops the troops, skills, commanders and scene state, since
            // these are spent once the fight begins.
            plan = {.places = plan.places};
            break;
        case EnumBattleState::NotStart:
            break;
    }
}

// In the next frame whose number is a multiple of ten. Delayed calls also run while the scene is hidden.
void Battle::TellRetreat(int frame) {
    constexpr int kFramesBetween = 10;
    // A retreat in frame 23 counts on to 30 and reports there; one in frame 20 reports at once.
    // The number is passed along instead of read from m_frame, which advances only when
    // UpdateBattle runs.
    if (frame % kFramesBetween == 0) return TellResult(0);
    CallLater(kResult, 0, [this, frame] { TellRetreat(frame + 1); });
}

void Battle::TellResult(double delay) {
    // The outcome is captured now, not when the delayed call runs. Anything but Win is told as a
    // defeat, a retreat included.
    const auto tell = [is_win = m_battle_state == EnumBattleState::Win] {
        MsgManager::BroadcastToLua(is_win ? "RTSBattle:action_battle_success"
                                          : "RTSBattle:action_battle_lose");
    };
    if (delay > 0)
        CallLater(kResult, delay, tell);
    else
        tell();
}

void Battle::GameWin() {
    // Loops over a copy, as StopLiving does, because a unit may leave the list while its state
    // changes.
    for (const auto& troop : UnitList<AICharacterTroop>(targets.m_attacker_troop_list)) {
        if (!IsLiving(troop)) continue;
        Force(*troop, State::Win);
        troop->PreWin();
    }
    StopLiving(targets.m_defender_troop_list);
    StopLiving(targets.m_defender_tower_list);
    ShowSimulatorResult("WIN!");
    RTSBattleSoundMgr::Play("congratulation", false, false, 0);
}

void Battle::GameLose() {
    StopLiving(targets.m_attacker_troop_list);
    StopLiving(targets.m_defender_troop_list);
    StopLiving(targets.m_defender_tower_list);
    ShowSimulatorResult("LOSE!");
}

void Battle::ShowSimulatorResult(const char* text) {
    if (!BattleSceneMgr::IsSimulator) return;
    engine::SceneObject* result = engine::Scene::Find("UIRoot/Canvas/win_lb");
    if (auto* label = result ? result->Get<engine::UILabel>() : nullptr) label->SetText(text);
}

void Battle::SendAttackersBack() {
    std::vector<EnumAICharacterType> types;
    for (const auto& troop : UnitList<AICharacterTroop>(targets.m_attacker_troop_list)) {
        if (!IsLiving(troop)) continue;
        Force(*troop, State::Retreat);
        // The destination is set and the target cleared before PreRetreat, so the entry step of
        // the new state already finds them.
        troop->SetMoveToPos(troop->GetRetreatLocation());
        troop->SetMoveDistance(0);
        troop->SetAttackTarget(nullptr);
        troop->PreRetreat();
        // Each type is noted once, so the sound is drawn evenly among types: five troops of one
        // type and one of another have the same chance.
        if (std::find(types.begin(), types.end(), troop->GetCharacterType()) == types.end())
            types.push_back(troop->GetCharacterType());
    }
    // With no living attackers there is no type to pick from, and indexing the empty list would be
    // invalid.
    if (!types.empty())
        RTSBattleSoundMgr::PlayTroopRetreatSound(
            types[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(types.size())))]);
}

// --- Pause ---

void Battle::PauseGame() {
    // Pausing twice ends with the time stopped: the former pause object is destroyed first, which
    // sets the scale to 1, and the new one sets it to 0 again.
    m_pause.emplace();
    targets.ForAllUnits([](AICharacterBase& unit) { unit.OnPaused(); });
}

void Battle::ResumeGame() {
    // Time runs again before the units are told, so OnResume already sees the normal scale.
    m_pause.reset();
    targets.ForAllUnits([](AICharacterBase& unit) { unit.OnResume(); });
}

}  // namespace game
