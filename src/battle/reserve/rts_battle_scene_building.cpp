/*
 * Fills a block with one building: its data, name, place, models and tap collider. LoadBuilding
 * does this in one go and ends by applying the mode; SetMode can be called again later to switch
 * the collider. It relies on the data that LoadBuilding has stored.
 */
#include "battle/reserve/rts_battle_scene_building.h"

#include "battle/control/editor_aids.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/data/rts_battle_util.h"
#include "platform/engine/scene_object.h"
#include "resources/res_mgr.h"

namespace game {

void RTSBattleSceneBuilding::LoadBuilding(const RTSBattleBuilding& building, EnumRTSBattleSceneMode mode,
                                          int terrain_id) {
    // Has to be stored before SetMode below, which asks it whether the building can be tapped.
    battleBuilding = building;
    SetTransName(building.id, building.posId);
    SetDirection(building.direction);
    GetTransform().SetPosition(building.GetCenterPosition());
    // The scale is applied in the callback because the model exists only once it is loaded. The
    // main model keeps scale one, while base and collider take the building's scale.
    const auto load = [this](const std::string& model, const char* root, engine::Vector3 scale) {
        engine::Transform* parent = GetTransform().Find(root);
        ResMgr::LoadPrefab(
            model, [scale](const engine::Value&, engine::Transform* loaded) { loaded->SetLocalScale(scale); },
            {}, parent ? &parent->Owner() : nullptr);
    };
    load(RTSBattleUtil::GetBuildingPrefabName(building), "main_root", engine::Vector3::One());
    if (!RTSBattleGameData::IsBuildingBaseNeedHide(building.id))
        load(RTSBattleUtil::GetBuildingBasePrefabName(building.id, terrain_id), "base_root",
             building.GetScale());
    if (engine::Transform* collider = GetTransform().Find("block_collider_root"))
        collider->SetLocalScale(building.GetScale());
    SetMode(mode);
    if (mode == EnumRTSBattleSceneMode::Editor)
        Owner().Add<RTSBattleBuildingEditor>()->BattleBuilding = building;
}

void RTSBattleSceneBuilding::SetMode(EnumRTSBattleSceneMode mode) {
    // Needs both Scout mode and a building that accepts taps there; Battle and Editor switch the
    // collider off.
    if (engine::Transform* collider = GetTransform().Find("block_collider_root"))
        collider->Owner().SetActive(mode == EnumRTSBattleSceneMode::Scout &&
                                    battleBuilding.IsClickInScoutMode());
}

void RTSBattleSceneBuilding::SetTransName(int id, int pos_id) {
    Owner().name = "[" + std::to_string(id) + "][" + std::to_string(pos_id) + "]block_item";
}

void RTSBattleSceneBuilding::SetDirection(EnumRTSBattleDirection direction) {
    GetTransform().SetRotation(RTSBattleUtil::GetQuaternion(direction));
}

}  // namespace game
