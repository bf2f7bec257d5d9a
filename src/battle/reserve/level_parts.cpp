// The parts of a level: see RTSBattleSceneManager.

#include "battle/control/copy_now.h"
#include "battle/control/editor_aids.h"
#include "battle/control/rts_battle_scene_manager.h"
#include "battle/data/rts_battle_util.h"

namespace game {

using engine::Transform;

// The id follows the name directly, so callers bring their own underscore: "terrain_" with 3 ends
// in "/terrain_3".
static std::string Model(const char* name, int id) {
    return std::string(RTSBattleUtil::PrefabLoadPath) + "/" + name + std::to_string(id);
}

Transform* RTSBattleSceneManager::Place(const std::string& model, const char* root) const {
    return CopyNow(POOL_TYPE::Prefab, model, Root(root));
}

void RTSBattleSceneManager::LoadTerrain(int terrain_id) {
    // Emptying the root first makes a second call replace the terrain. The other loaders here only
    // add to what is there.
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
    // When the block can't be placed, loaded is not called, so a caller must not count on hearing
    // back. The same goes for the other loaders that check what Place returns.
    if (!block) return;
    // GetOrAdd accepts a prefab that already carries the component. LoadBuilding names, turns and
    // places the block, so none of that is done here; its models are scaled in callbacks of their
    // own, which loaded does not wait for.
    block->Owner().GetOrAdd<RTSBattleSceneBuilding>()->LoadBuilding(building, SceneMode, terrain_id);
    if (loaded) loaded(block);
}

void RTSBattleSceneManager::LoadTroop(const RTSBattleTroop& troop, const Loaded& loaded) {
    Transform* placed = Place(RTSBattleUtil::GetTroopPrefabName(troop.id), kBlocks);
    if (!placed) return;
    placed->SetPosition(RTSBattleUtil::GetPosition(troop.posId));
    // Added whatever SceneMode is, while a building gets its editor part in Editor mode only.
    placed->Owner().Add<RTSBattleTroopEditor>()->BattleTroop = troop;
    if (loaded) loaded(placed);
}

void RTSBattleSceneManager::LoadPatrolRoutine(const RTSPatrolRoutine& routine, const Loaded& loaded) {
    engine::SceneObject* root = Root("patrol_root");
    // Created from nothing and not from a prefab, so there is no failed load to check for and
    // loaded is told each time. Without a root it has no parent.
    auto* shown = engine::SceneObject::Create("patrol_item", root ? &root->GetTransform() : nullptr);
    shown->Add<RTSBattleRTSPatrolRoutineEditor>()->Show(routine);
    if (loaded) loaded(&shown->GetTransform());
}

void RTSBattleSceneManager::LoadDispatchAreaList(const std::vector<RTSDispatchArea>& areas) {
    for (const RTSDispatchArea& area : areas)
        LoadDispatchArea(area);
    // Set once for the whole list, after the areas exist. LoadDispatchArea alone leaves this state
    // untouched, so whoever calls it directly has to see to it.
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
    // Only the turn about the vertical axis comes from the level data; the other two angles are
    // set to zero.
    placed->SetAngles({0, item.angle, 0});
    // Item 7 at posId 120 becomes "[7][120]extra_item", the same pattern that blocks use.
    placed->Owner().name = "[" + std::to_string(item.id) + "][" + std::to_string(item.posId) + "]extra_item";
    if (loaded) loaded(placed);
}

}  // namespace game
