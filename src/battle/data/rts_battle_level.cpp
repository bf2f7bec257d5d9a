/*
 * Turns the grid cells and footprints of a level into positions in the scene, and ties the fields
 * of the level types to the names they have in the level data. An area is placed by its corner
 * cell, posId; its middle is half a footprint away, and CenterOf and CornerOf go from one to the
 * other. Footprints and model steps of buildings come from the building table, so these answers
 * depend on that table having arrived.
 */
#include "battle/data/rts_battle_level.h"

#include <algorithm>
#include <array>
#include <utility>

#include "battle/data/rts_battle_game_data.h"
#include "battle/data/rts_battle_util.h"
#include "platform/engine/class_builder.h"

namespace game {

using engine::Vector2;
using engine::Vector3;

namespace {

// From the middle of the corner cell to the middle of all.
Vector3 HalfWay(Vector2 size) {
    // A footprint of 3 x 2 gives 1 cell along x and 0.5 along z, and 1 x 1 gives no shift at all.
    return Vector3(size.x / 2 - 0.5f, 0, size.y / 2 - 0.5f) * RTSBattleUtil::GRID_LEN;
}

}  // namespace

// Left and Right are quarter turns, so 3 x 2 becomes 2 x 3; other directions keep the size.
Vector2 RTSBattleArea::Turned(Vector2 size) const {
    if (direction == EnumRTSBattleDirection::Left || direction == EnumRTSBattleDirection::Right)
        std::swap(size.x, size.y);
    return size;
}

// Takes the size as it comes: for a turned area, the caller passes it through Turned first.
Vector3 RTSBattleArea::CenterOf(Vector2 size) const {
    return RTSBattleUtil::GetPosition(posId) + HalfWay(size);
}

// Undoes CenterOf along x and z for the same size. The height is set to 0 whatever the middle's
// was.
Vector3 RTSBattleArea::CornerOf(Vector3 center, Vector2 size) {
    const Vector3 corner = center - HalfWay(size);
    return {corner.x, 0, corner.z};
}

Vector2 RTSBattleBuilding::GetBuildingSizeWithDirection() const {
    return Turned(RTSBattleGameData::GetBuildingSizeByBuildingId(id));
}

Vector3 RTSBattleBuilding::GetRightTopPosition(Vector3 center) const {
    return CornerOf(center, RTSBattleGameData::GetBuildingSizeByBuildingId(id));
}

// The footprint's second number runs along z; the height isn't scaled.
Vector3 RTSBattleBuilding::GetScale() const {
    const Vector2 size = RTSBattleGameData::GetBuildingSizeByBuildingId(id);
    return {size.x, 1, size.y};
}

// A fixed choice of ids: a new building can't be clicked while scouting until it is added here.
bool RTSBattleBuilding::IsClickInScoutMode() const {
    return (id >= 1 && id <= 13) || id == 25 || id == 26 || id == 31;
}

// The row's m list holds the level at which each model step begins, and the last step reached
// counts. With {1, 5, 10}, level 7 reaches the first two and gives "2". A level below them all, an
// empty list or an unknown building gives "1".
std::string RTSBattleBuilding::GetPrefabModeIdx() const {
    int index = 1;
    if (const auto* row = RTSBattleGameData::GetBuildingRPGById(id))
        for (int i = 0; i < row->m_size(); ++i)
            if (level >= row->m(i)) index = i + 1;
    return std::to_string(index);
}

// The strings are the keys of the level data, so a member may be renamed, but its string has to
// stay.
void Describe(engine::Class<RTSBattleBuilding>& c) {
    c.Field("id", &RTSBattleBuilding::id)
        .Field("level", &RTSBattleBuilding::level)
        .Field("posId", &RTSBattleBuilding::posId)
        .Field("attack", &RTSBattleBuilding::attack)
        .Field("defence", &RTSBattleBuilding::defence)
        .Field("hp", &RTSBattleBuilding::hp)
        .Field("direction", &RTSBattleBuilding::direction);
}

void Describe(engine::Class<RTSBattleTroop>& c) {
    c.Field("id", &RTSBattleTroop::id)
        .Field("level", &RTSBattleTroop::level)
        .Field("posId", &RTSBattleTroop::posId)
        .Field("patrolRoutineId", &RTSBattleTroop::patrolRoutineId)
        .Field("attack", &RTSBattleTroop::attack)
        .Field("defence", &RTSBattleTroop::defence)
        .Field("hp", &RTSBattleTroop::hp);
}

void Describe(engine::Class<RTSPatrolRoutine>& c) {
    c.Field("points", &RTSPatrolRoutine::points);
}

void Describe(engine::Class<RTSDispatchArea>& c) {
    c.Field("id", &RTSDispatchArea::id)
        .Field("posId", &RTSDispatchArea::posId)
        .Field("direction", &RTSDispatchArea::direction);
}

void Describe(engine::Class<RTSExtraItem>& c) {
    c.Field("id", &RTSExtraItem::id)
        .Field("posId", &RTSExtraItem::posId)
        .Field("angle", &RTSExtraItem::angle);
}

void Describe(engine::Class<RTSBattleLevel>& c) {
    c.Field("terrainId", &RTSBattleLevel::terrainId)
        .Field("levelId", &RTSBattleLevel::levelId)
        .Field("battleBuildingList", &RTSBattleLevel::battleBuildingList)
        .Field("battleTroopList", &RTSBattleLevel::battleTroopList)
        .Field("patrolRoutineList", &RTSBattleLevel::patrolRoutineList)
        .Field("dispatchAreaList", &RTSBattleLevel::dispatchAreaList)
        .Field("extraItemList", &RTSBattleLevel::extraItemList)
        .Field("cameraEnterAnimId", &RTSBattleLevel::cameraEnterAnimId);
}

void Describe(engine::Class<RTSBattleLevelConfig>& c) {
    c.Field("battleLevelList", &RTSBattleLevelConfig::battleLevelList);
}

// A new level type needs both a Describe of its own and a place in this list.
void DescribeBattleLevels() {
    engine::DescribeAll<RTSBattleBuilding, RTSBattleTroop, RTSPatrolRoutine, RTSDispatchArea, RTSExtraItem,
                        RTSBattleLevel, RTSBattleLevelConfig>();
}

}  // namespace game
