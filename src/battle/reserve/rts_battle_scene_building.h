#pragma once

#include "battle/data/rts_battle_level.h"
#include "platform/engine/component.h"

namespace game {

// What the scene is shown for.
enum class EnumRTSBattleSceneMode : int32_t { Battle = 0, Scout = 1, Editor = 2 };

// A block of the level: one structure with its base, and a collider for taps while scouting.
class RTSBattleSceneBuilding : public engine::Component {
  public:
    RTSBattleBuilding battleBuilding;

    void LoadBuilding(const RTSBattleBuilding& building, EnumRTSBattleSceneMode mode, int terrain_id);
    void SetMode(EnumRTSBattleSceneMode mode);
    void SetTransName(int id, int pos_id);
    void SetDirection(EnumRTSBattleDirection direction);
};

}  // namespace game
