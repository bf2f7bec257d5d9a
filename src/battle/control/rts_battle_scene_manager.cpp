#include "battle/control/rts_battle_scene_manager.h"

#include <algorithm>

#include "battle/control/battle_scene_mgr.h"
#include "battle/control/command.h"
#include "battle/control/copy_now.h"
#include "battle/control/editor_aids.h"
#include "battle/data/rts_battle_util.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "platform/engine/camera.h"
#include "platform/engine/physics.h"
#include "platform/engine/screen.h"

namespace game {

using engine::Table;
using engine::Transform;

namespace {

constexpr const char* kTerrain = "terrain_root";
constexpr const char* kBlocks = "block_root";
constexpr const char* kAtmosphere = "atmosphere_root";
constexpr const char* kDispatchAreas = "dispatch_area_root";

std::string Model(const char* name, int id) {
    return std::string(RTSBattleUtil::PrefabLoadPath) + "/" + name + std::to_string(id);
}

}  // namespace

void RTSBattleSceneManager::Init() {
    if (isInit) return;
    isInit = true;
    InitListener();
    if (Transform* camera = GetTransform().Find("UICamera"))
        BattleSceneCamera = camera->Owner().Get<engine::Camera>();
    AimMissile({});
}

void RTSBattleSceneManager::InitListener() {
    using Callback = Messenger::TableCallback;
    MsgManager::AddListener("RTSBattle:action_hellfire_missile_aim_end",
                            Callback(this, &RTSBattleSceneManager::AimMissile));
    MsgManager::AddListener("RTSBattle:action_load_scene",
                            Callback(this, &RTSBattleSceneManager::OnLoadScene));
    MsgManager::AddListener("RTSBattle:action_set_mode", Callback(this, &RTSBattleSceneManager::OnSetMode));
    MsgManager::AddListener("RTSBattle:action_end_battle",
                            Messenger::Callback(this, &RTSBattleSceneManager::EndBattle));
}

void RTSBattleSceneManager::UninitListener() {
    if (!std::exchange(isInit, false) || !Manager::GetManagerObj()) return;
    using Callback = Messenger::TableCallback;
    MsgManager::RemoveListener("RTSBattle:action_hellfire_missile_aim_end",
                               Callback(this, &RTSBattleSceneManager::AimMissile));
    MsgManager::RemoveListener("RTSBattle:action_load_scene",
                               Callback(this, &RTSBattleSceneManager::OnLoadScene));
    MsgManager::RemoveListener("RTSBattle:action_set_mode",
                               Callback(this, &RTSBattleSceneManager::OnSetMode));
    MsgManager::RemoveListener("RTSBattle:action_end_battle",
                               Messenger::Callback(this, &RTSBattleSceneManager::EndBattle));
}

void RTSBattleSceneManager::AimMissile(const Table&) {
    if (!BattleSceneCamera) return;
    const engine::Vector3 middle(engine::Screen::Size() * 0.5f);
    const std::vector<engine::RayHit> hits =
        engine::Physics::RayCastAll(BattleSceneCamera->ScreenRay(middle));
    const auto ground = std::find_if(hits.begin(), hits.end(), [](const engine::RayHit& hit) {
        return hit.collider && hit.collider->Name() == "base_collider";
    });
    if (ground == hits.end()) return;
    MsgManager::Broadcast("RTSBattle:action_hellfire_missile_fire",
                          Table{{"target_position", engine::Vector3(ground->point.x, 0, ground->point.z)}});
}

void RTSBattleSceneManager::OnLoadScene(const Table& message) {
    Obey("action_load_scene", message, [&](const JSONObject& json) {
        const int level_id = json["level"].AsInt();
        const std::shared_ptr<RTSBattleLevel> level = RTSBattleUtil::ReadBattleLevel(level_id);
        if (!level) throw engine::ArgumentError("no level " + std::to_string(level_id));
        LoadLevel(level);
    });
}

void RTSBattleSceneManager::LoadLevel(const std::shared_ptr<RTSBattleLevel>& level) {
    if (SceneMode == EnumRTSBattleSceneMode::Editor) return;
    if (auto* battle = Owner().Get<BattleSceneMgr>()) battle->OnSceneLoaded(Table{{"level", level}});
}

void RTSBattleSceneManager::OnSetMode(const Table& message) {
    Obey("action_set_mode", message, [&](const JSONObject& json) {
        SceneMode = static_cast<EnumRTSBattleSceneMode>(json["mode"].AsInt());
        if (const engine::SceneObject* blocks = Root(kBlocks))
            for (auto* block : blocks->GetAllBelow<RTSBattleSceneBuilding>())
                block->SetMode(SceneMode);
    });
}

void RTSBattleSceneManager::EndBattle() {
    for (const char* root : {kTerrain, kBlocks, kAtmosphere, kDispatchAreas})
        if (engine::SceneObject* found = Root(root)) RTSBattleUtil::DestroyAllChild(&found->GetTransform());
    RTSBattleUtil::UnInitBattleLevelConfig();
}

void RTSBattleSceneManager::FakeTest() {
    LoadLevel(RTSBattleUtil::ReadBattleLevel(1));
}

engine::Step RTSBattleSceneManager::FakeTestEnd() {
    co_await engine::Seconds{5};
    EndBattle();
}

void RTSBattleSceneManager::SetDispatchAreaState(bool enable) {
    if (engine::SceneObject* areas = Root(kDispatchAreas))
        areas->GetTransform().SetLocalScale(enable ? engine::Vector3::One() : engine::Vector3());
}

engine::SceneObject* RTSBattleSceneManager::Root(const char* name) const {
    Transform* found = GetTransform().Find(name);
    return found ? &found->Owner() : nullptr;
}

Transform* RTSBattleSceneManager::Place(const std::string& model, const char* root) const {
    return CopyNow(POOL_TYPE::Prefab, model, Root(root));
}

void RTSBattleSceneManager::LoadTerrain(int terrain_id) {
    if (engine::SceneObject* terrain = Root(kTerrain))
        RTSBattleUtil::DestroyAllChild(&terrain->GetTransform());
    Place(Model("terrain_", terrain_id), kTerrain);
}

void RTSBattleSceneManager::LoadBattleBuildingList(const std::vector<RTSBattleBuilding>& buildings,
                                                   int terrain_id) {
    for (const RTSBattleBuilding& building : buildings)
        LoadBattleBuilding(building, terrain_id);
}

void RTSBattleSceneManager::LoadBattleBuilding(const RTSBattleBuilding& building, int terrain_id,
                                               const Loaded& loaded) {
    Transform* block = Place(std::string(RTSBattleUtil::PrefabLoadPath) + "/block_item", kBlocks);
    if (!block) return;
    block->Owner().GetOrAdd<RTSBattleSceneBuilding>()->LoadBuilding(building, SceneMode, terrain_id);
    if (loaded) loaded(block);
}

void RTSBattleSceneManager::LoadTroop(const RTSBattleTroop& troop, const Loaded& loaded) {
    Transform* placed = Place(RTSBattleUtil::GetTroopPrefabName(troop.id), kBlocks);
    if (!placed) return;
    placed->SetPosition(RTSBattleUtil::GetPosition(troop.posId));
    placed->Owner().Add<RTSBattleTroopEditor>()->BattleTroop = troop;
    if (loaded) loaded(placed);
}

void RTSBattleSceneManager::LoadPatrolRoutine(const RTSPatrolRoutine& routine, const Loaded& loaded) {
    engine::SceneObject* root = Root("patrol_root");
    auto* shown = engine::SceneObject::Create("patrol_item", root ? &root->GetTransform() : nullptr);
    shown->Add<RTSBattleRTSPatrolRoutineEditor>()->Show(routine);
    if (loaded) loaded(&shown->GetTransform());
}

void RTSBattleSceneManager::LoadDispatchAreaList(const std::vector<RTSDispatchArea>& areas) {
    for (const RTSDispatchArea& area : areas)
        LoadDispatchArea(area);
    SetDispatchAreaState(IsScoutMode());
}

void RTSBattleSceneManager::LoadDispatchArea(const RTSDispatchArea& area, const Loaded& loaded) {
    Transform* placed = Place(Model("battle_dispatch_area_", area.id), kDispatchAreas);
    if (!placed) return;
    placed->SetPosition(area.GetCenterPosition());
    placed->SetRotation(RTSBattleUtil::GetQuaternion(area.direction));
    if (loaded) loaded(placed);
}

void RTSBattleSceneManager::LoadAtmosphere() {
    Place(std::string(RTSBattleUtil::PrefabLoadPath) + "/rts_battle_bird_atmosphere", kAtmosphere);
}

void RTSBattleSceneManager::LoadExtraItemList(const std::vector<RTSExtraItem>& items) {
    for (const RTSExtraItem& item : items)
        LoadExtraItem(item);
}

void RTSBattleSceneManager::LoadExtraItem(const RTSExtraItem& item, const Loaded& loaded) {
    Transform* placed = Place(Model("rts_battle_extra_", item.id), kAtmosphere);
    if (!placed) return;
    placed->SetPosition(RTSBattleUtil::GetPosition(item.posId));
    placed->SetAngles({0, item.angle, 0});
    placed->Owner().name = "[" + std::to_string(item.id) + "][" + std::to_string(item.posId) + "]extra_item";
    if (loaded) loaded(placed);
}

}  // namespace game
