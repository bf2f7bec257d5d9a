#pragma once

#include "battle/reserve/ruinable_structure.h"

namespace game {

// A building that doesn't fight.
class AICharacterBuilding : public RuinableStructure {
  public:
    bool IsMainBase = false;
    EnumAIBuildingType BuildingType{};  // the building's id

    void Init() override;
    // A warehouse drops resources while the player looks at the defences; no longer now.
    void WarehhouseStopDrop();

  protected:
    std::string_view RuinsEffect() const override {
        return IsMainBase ? "rts_building_damage_13" : RuinableStructure::RuinsEffect();
    }
};

}  // namespace game
