/*
 * Holds a battle level as plain records that are read from and written to JSON in one piece.
 * Buildings and dispatch areas build on the same rectangle of cells, whose corner cell and
 * direction yield the turned size and the world centre. Troops refer to patrol routes by id in the
 * file and by pointer once the level is in use. Runtime links live beside the file data, so
 * copying a record copies them too.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/class.h"
#include "platform/engine/math.h"
#include "platform/engine/reference.h"
#include "platform/engine/transform.h"

namespace game {

// What a level file says of a battle. Position ids name cells: x * 1000 + z.

enum class EnumRTSBattleDirection : int32_t { Forward = 0, Backward = 1, Left = 2, Right = 3 };
// Numbering starts at 1, so the 0 a level has by default names none of these.
enum class EnumRTSBattleCameraEnterAnimId : int32_t {
    Center = 1,
    LeftBottom = 2,
    RightTop = 3,
    RightBottom = 4
};

// The numbers are part of the model names, such as rts_building_8_1 for InfantryTower, and of the
// saved levels, so renumbering an entry breaks both. GetBuildingBasePrefabName also lists the
// tower ids by number.
enum class EnumRTSBattleBuildingId : int32_t {
    MainBase = 1,
    Warehouse = 2,
    Raid = 3,
    Barracks = 4,
    GraduateSchool = 5,
    OilWell = 6,
    Factory = 7,
    InfantryTower = 8,
    TankTower = 9,
    AircraftTower = 10,
    GeneralTower = 11,
    Mine = 12,
    StraightWall1 = 13,
    HorizontalOilDrum = 17,
    SquashedOilDrum = 18,
    SmallBush1 = 19,
    Hill1 = 20,
    BigTree1 = 21,
    SmallBush2 = 22,
    Hill2 = 23,
    BigTree2 = 24,
    GeneralTower2 = 25,
    GeneralTower3 = 26,
    SmallBush5 = 31,
    Hill5 = 32,
    Hill115 = 33,
    Hill522 = 34,
    Hill52222 = 35,
    Hill52 = 36,
    Hills52 = 37,
    Hill542 = 38,
    Hill5111112 = 39,
};

// A rectangle of cells; its corner is the cell with the smallest x and z.
struct RTSBattleArea {
    int32_t id = 0;
    int32_t posId = 0;
    EnumRTSBattleDirection direction = EnumRTSBattleDirection::Forward;
    engine::Ref<engine::Transform> transform;  // once it is loaded; in no file

  protected:
    engine::Vector2 Turned(engine::Vector2 size) const;
    engine::Vector3 CenterOf(engine::Vector2 size) const;
    static engine::Vector3 CornerOf(engine::Vector3 center, engine::Vector2 size);
};

struct RTSBattleBuilding : RTSBattleArea {
    int32_t level = 0;
    int32_t attack = 0;
    int32_t defence = 0;
    int32_t hp = 0;

    engine::Vector2 GetBuildingSizeWithDirection() const;
    engine::Vector3 GetCenterPosition() const { return CenterOf(GetBuildingSizeWithDirection()); }
    engine::Vector3 GetRightTopPosition(engine::Vector3 center) const;
    engine::Vector3 GetScale() const;
    bool IsClickInScoutMode() const;
    std::string GetPrefabModeIdx() const;  // which of its models its level has
};

struct RTSDispatchArea : RTSBattleArea {
    engine::Vector2 GetBuildingSizeWithDirection() const { return Turned(Size()); }
    engine::Vector3 GetCenterPosition() const { return CenterOf(GetBuildingSizeWithDirection()); }
    // The unturned size is enough here, because a quarter turn of a square changes nothing.
    engine::Vector3 GetRightTopPosition(engine::Vector3 center) const { return CornerOf(center, Size()); }

  private:
    // The id itself is the side length: id 3 makes a 3 by 3 square.
    engine::Vector2 Size() const { return {static_cast<float>(id), static_cast<float>(id)}; }
};

struct RTSPatrolRoutine {
    std::vector<int32_t> points;  // position ids
};

struct RTSBattleTroop {
    int32_t id = 0;
    int32_t level = 0;
    int32_t posId = 0;
    int32_t patrolRoutineId = 0;
    int32_t attack = 0;
    int32_t defence = 0;
    int32_t hp = 0;
    // Copying a troop or a whole level copies only this pointer, so the copy and its source share
    // one routine and see each other's changes to its points.
    std::shared_ptr<RTSPatrolRoutine> patrolRoutine;  // in no file
};

struct RTSExtraItem {
    int32_t id = 0;
    int32_t posId = 0;
    float angle = 0;
};

// Levels are looked up by levelId; when two in a config have the same one, the first in the list
// is kept.
struct RTSBattleLevel {
    int32_t terrainId = 0;
    int32_t levelId = 0;
    std::vector<RTSBattleBuilding> battleBuildingList;
    std::vector<RTSBattleTroop> battleTroopList;
    std::vector<RTSPatrolRoutine> patrolRoutineList;
    std::vector<RTSDispatchArea> dispatchAreaList;
    std::vector<RTSExtraItem> extraItemList;
    int32_t cameraEnterAnimId = 0;
};

struct RTSBattleLevelConfig {
    std::vector<RTSBattleLevel> battleLevelList;
};

}  // namespace game
