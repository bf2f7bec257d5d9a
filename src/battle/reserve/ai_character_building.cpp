/*
 * Sets up a building and, for a warehouse in a battle that is past or outside the Detect state,
 * hides its drop effect.
 */
#include "battle/reserve/ai_character_building.h"

#include "battle/control/battle.h"
#include "platform/engine/scene_object.h"
#include "ui/api/zrui.h"

namespace game {

void AICharacterBuilding::Init() {
    RuinableStructure::Init();
    const Battle* battle = GetBattle();
    if (BuildingType == EnumAIBuildingType::Warehouse && battle &&
        battle->GetSceneState() != EnumSceneState::Detect)
        WarehhouseStopDrop();
}

void AICharacterBuilding::WarehhouseStopDrop() {
    // The number of the type is part of the child's name: a type of 7 looks for
    // "rts_building_7_eff". A model without that child is left as it is.
    const std::string name = "rts_building_" + std::to_string(static_cast<int>(BuildingType)) + "_eff";
    if (Transform* drop = ZRUI::FindTrans(&GetTransform(), name)) drop->Owner().SetActive(false);
}

}  // namespace game
