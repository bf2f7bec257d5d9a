#include "battle/control/battle_scene_mgr.h"

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_units.h"
#include "battle/control/rts_battle_scene_manager.h"
#include "battle/show/battle_notices.h"
#include "battle/skills/control_skills.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/system/bounded.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Table;
using engine::Transform;
using engine::Vector3;

namespace {

// The next session's scripts load scenes of their own.
struct ScenesOfSession {
    std::vector<engine::Ref<BattleSceneMgr>> opened;
    ~ScenesOfSession() {
        for (const auto& scene : opened)
            if (scene) engine::Scene::DestroyNow(&scene->Owner());
    }
};
SessionPart<ScenesOfSession> s_scenes;

}  // namespace

BattleSceneMgr::BattleSceneMgr()
    : BattleConfig(std::make_shared<RTSBattleConfig>()), m_brief(std::make_unique<BattleBrief>()) {}
BattleSceneMgr::~BattleSceneMgr() = default;

void BattleSceneMgr::Created() {
    if (!ResMgr::m_has_init) ResMgr::StaticInit();
    if (Instance) Instance->StepDown();
    Instance = this;
    s_scenes->opened.emplace_back(this);
    for (const auto& [key, handler] : kCommands)
        MsgManager::AddListener(key, Messenger::TableCallback(this, handler));
    m_is_listening = true;
    BattleConfig = RTSBattleConfig::NewRTSBattleConfig();
    if (IsSimulator) CallLater("TestStart", 0.1, [this] { TestStart(); });

    const auto object_named = [this](const char* name) {
        Transform* found = ZRUI::FindTrans(&GetTransform(), name, true);
        return found ? &found->Owner() : nullptr;
    };
    m_effect_root = object_named("effect_root");
    m_battle_bullet_effect = object_named("bullet_root");
    m_scene_mgr = Owner().Get<RTSBattleSceneManager>();
    if (Transform* camera = GetTransform().Find("UICamera")) m_camera = camera->Owner().Get<engine::Camera>();
    if (!m_camera) Debuger::LogError("the battle scene has no UICamera");
}

void BattleSceneMgr::Destroyed() {
    StepDown();
    if (Instance == this) Instance = nullptr;
}

void BattleSceneMgr::StepDown() {
    // Without the managers the bus is gone, and its listeners with it.
    if (std::exchange(m_is_listening, false) && Manager::GetManagerObj())
        for (const auto& [key, handler] : kCommands)
            MsgManager::RemoveListener(key, Messenger::TableCallback(this, handler));
    Uninit();
}

void BattleSceneMgr::Update() {
    if (m_battle) m_battle->UpdateBattle();
}

void BattleSceneMgr::LateUpdate() {
    if (m_battle) m_battle->LateUpdateBattle();
}

void BattleSceneMgr::TestStart() {
    JSONObject level(JSONObject::Type::OBJECT);
    level.AddField("level", BattleConfig->simulator_level_id);
    level.AddField("mode", 0);
    MsgManager::Broadcast("RTSBattle:action_load_scene", Table{{"str", level.ToString()}});
    SetBattleState(EnumBattleState::Start);
}

Battle& BattleSceneMgr::Current() const {
    if (!m_battle) {
        m_battle = Owner().Add<Battle>();
        m_battle->SetScene(const_cast<BattleSceneMgr&>(*this));
    }
    return *m_battle;
}

void BattleSceneMgr::Init() {
    Begin();
}

Battle* BattleSceneMgr::Begin() {
    if (!m_is_listening) {
        Debuger::LogError("no battle can begin on a scene that is not in use");
        return nullptr;
    }
    if (Current().IsSetUp()) {
        const SpawnPlaces next = Current().spawning.PlacesOfNext();
        Uninit();
        Current().spawning.AddPlaces(next);
    }
    const engine::Ref<Battle> battle = &Current();
    battle->SetUp();
    return battle.Get();
}

void BattleSceneMgr::Uninit() {
    engine::Scene::DestroyNow(m_battle.Get());
}

void BattleSceneMgr::InitScene(int map_id) {
    Battle* battle = Begin();
    if (!battle) return;
    battle->InitAStarMap(map_id);
    battle->spawning.SendEnemies();
}

void BattleSceneMgr::GameEnd(bool is_win) {
    MsgManager::BroadcastToLua(is_win ? "RTSBattle:action_battle_success" : "RTSBattle:action_battle_lose");
}

const engine::Camera* BattleSceneMgr::Camera() const {
    return m_camera.Get();
}

void BattleSceneMgr::ShowDispatchAreas(bool shown) const {
    if (m_scene_mgr) m_scene_mgr->SetDispatchAreaState(shown);
}

void BattleSceneMgr::AddCommandPoint(int command, engine::SceneObject& go) const {
    if (!m_camera) return;
    BattleUtil::NotifyAddCommandPoint(command, m_camera->WorldToScreen(go.GetTransform().Position()),
                                      BattleConfig->command_num_fly_time);
}

int BattleSceneMgr::GetCurCommandPoint() const {
    return m_brief->m_command_point;
}

int BattleSceneMgr::GetCurFloorId() const {
    return m_brief->m_floor_id;
}

int BattleSceneMgr::GetCommanderAiID(int pos_index, bool is_attacker) {
    constexpr int kDefenderIds = 100;
    return is_attacker ? pos_index : engine::BoundedSum(pos_index, kDefenderIds);
}

// --- Handed on ---

const std::shared_ptr<AStarMap>& BattleSceneMgr::NavigateMap() const {
    return Current().NavigateMap();
}
EnumSceneState BattleSceneMgr::GetSceneState() const {
    return Current().GetSceneState();
}
void BattleSceneMgr::SetSceneState(EnumSceneState scene_state) {
    Current().SetSceneState(scene_state);
}
EnumBattleState BattleSceneMgr::GetBattleState() const {
    return Current().GetBattleState();
}
void BattleSceneMgr::SetBattleState(EnumBattleState battle_state) {
    Current().SetBattleState(battle_state);
}
int BattleSceneMgr::GetFrame() const {
    return Current().GetFrame();
}
int BattleSceneMgr::DelayHideEffect(Transform& trans, float delay_time) {
    return Current().DelayHideEffect(trans, delay_time);
}
bool BattleSceneMgr::StopHideEffectCo(int index) {
    return Current().StopHideEffectCo(index);
}
void BattleSceneMgr::SetSoliderAStarMapWalkable(const std::vector<Grid*>& grids) {
    Current().SetSoliderAStarMapWalkable(grids);
}
Transform* BattleSceneMgr::SendTroops(Vector3 pos, int troop_id, int, bool is_attacker, Vector3 meeting_point,
                                      int pos_index) {
    return Current().spawning.SendTroops(pos, troop_id, is_attacker, meeting_point, pos_index);
}
Transform* BattleSceneMgr::GetCommanderTransByPosIndex(int pos_index) const {
    return Current().spawning.GetCommanderTransByPosIndex(pos_index);
}
void BattleSceneMgr::InitBuildingAI(engine::SceneObject& go, int building_id, bool,
                                    const RTSBattleBuilding& building_info) {
    Current().spawning.InitBuildingAI(go, building_id, building_info);
}
void BattleSceneMgr::DivideBuilding() {
    Current().spawning.DivideBuilding();
}
void BattleSceneMgr::UpdateAttackerAliveNum(AICharacterBase& ai) {
    Current().spawning.UpdateAttackerAliveNum(ai);
}
const UnitList<AICharacterTroop>& BattleSceneMgr::GetMyAttackerTroop() const {
    return Current().targets.m_attacker_troop_list;
}
const UnitList<AICharacterTroop>& BattleSceneMgr::GetDefendTroop() const {
    return Current().targets.m_defender_troop_list;
}
const UnitList<AICharacterTower>& BattleSceneMgr::GetTowerList() const {
    return Current().targets.m_defender_tower_list;
}
const UnitList<AICharacterBuilding>& BattleSceneMgr::GetBuildingList() const {
    return Current().targets.m_defender_building_list;
}
const UnitList<AICharacterWall>& BattleSceneMgr::GetWallList() const {
    return Current().targets.m_defender_wall_list;
}
const UnitList<AICharacterLandMine>& BattleSceneMgr::GetLandMine() const {
    return Current().targets.m_defender_landmine_list;
}
AICharacterBase* BattleSceneMgr::FindTarget(AICharacterBase& attacker, const TypeSet& excluded) {
    return Current().targets.FindTarget(attacker, excluded);
}
void BattleSceneMgr::BuildingFindNearestTarget(AICharacterBase& attacker, int attack_range,
                                               float& min_distance_sqr, AICharacterBase*& min_distance_ai,
                                               const TypeSet& excluded) {
    Current().targets.BuildingFindNearestTarget(attacker, attack_range, min_distance_sqr, min_distance_ai,
                                                excluded);
}
AICharacterBase* BattleSceneMgr::FindBushTarget(AICharacterBase& bush) {
    return Current().targets.FindBushTarget(bush);
}
AICharacterBase* BattleSceneMgr::FindEnemyBuilding(const Grid& centre, int range) {
    return Current().targets.FindEnemyBuilding(centre, range);
}
UnitList<AICharacterBase> BattleSceneMgr::FindRangeTargetList(AICharacterBase& target, int range,
                                                              Vector3 origin) {
    return Current().targets.FindRangeTargetList(target, range, origin);
}
UnitList<AICharacterBase> BattleSceneMgr::FindRangeTargetListLandMine(AICharacterBase& mine, int range) {
    return Current().targets.FindRangeTargetListLandMine(mine, range);
}
UnitsByType BattleSceneMgr::FindMovingAttackMeEnemies(AICharacterBase& me) {
    return Current().targets.FindMovingAttackMeEnemies(me);
}
UnitsByRange& BattleSceneMgr::FindOccupyingMyAtkPointEnemies(AICharacterBase& me) {
    return Current().targets.FindOccupyingMyAtkPointEnemies(me);
}
void BattleSceneMgr::RecycleOccupyingAtkPointEnemyList() {
    Current().targets.RecycleOccupyingAtkPointEnemyList();
}
Grid* BattleSceneMgr::FindNearestPlaceTombGrid(AICharacterBase& ai) {
    return Current().targets.FindNearestPlaceTombGrid(ai);
}
RTSSkillInfo* BattleSceneMgr::GetSkillInfo(int skill_id) {
    return Current().skills.GetSkillInfo(skill_id);
}
void BattleSceneMgr::InitSkill(engine::SceneObject& go, int type, int skill_id) {
    Current().skills.InitSkill(go, type, skill_id);
}
AISkillSignal* BattleSceneMgr::GetCurrentSignal() const {
    return Current().orders.m_current_signal.Get();
}
void BattleSceneMgr::SetCurrentSignal(AISkillSignal* signal) {
    Current().orders.m_current_signal = signal;
}
void BattleSceneMgr::NotifySignalToGround(const Grid& target, int range) {
    Current().orders.NotifySignalToGround(target, range);
}
void BattleSceneMgr::NotifySignalToGroundSingle(const Grid& target, AICharacterBase& troop, int range) {
    BattleOrders::NotifySignalToGroundSingle(target, troop, range);
}
void BattleSceneMgr::NotifySignalToBuilding(AICharacterBase& target) {
    Current().orders.NotifySignalToBuilding(target);
}
void BattleSceneMgr::NotifySignalToBuildingSingle(AICharacterBase& target, AICharacterBase& troop) {
    BattleOrders::NotifySignalToBuildingSingle(target, troop);
}
void BattleSceneMgr::NotifySignalEnd() {
    Current().orders.NotifySignalEnd();
}
void BattleSceneMgr::NotifyWarehouseStopDrop() {
    Current().orders.NotifyWarehouseStopDrop();
}
void BattleSceneMgr::NotifyGeneralTower3Open() {
    Current().orders.NotifyGeneralTower3Open();
}
void BattleSceneMgr::NotifyGeneralTower3Close() {
    Current().orders.NotifyGeneralTower3Close();
}
void BattleSceneMgr::NotifyTreeShake(Vector3 location, float duration) {
    Current().orders.NotifyTreeShake(location, duration);
}
void BattleSceneMgr::CloseInvestigateEffect() {
    Current().taps.CloseInvestigateEffect();
}

}  // namespace game
