#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "battle/units/unit_kinds.h"
#include "platform/engine/math.h"

namespace engine {
class Animator;
class SceneObject;
class Transform;
}  // namespace engine

namespace game {

class AStarMap;
class FieldUnit;
class Grid;

// Where a shaken tree leans.
enum class EnumTreeExplodeShakeDirection { Up = 0, Left = 1, Down = 2, Right = 3 };

}  // namespace game

// Distances, areas and kinds, as everything in a battle measures them. Grid distances are world distances
// divided by AStarMap::GridUnit.
namespace game::BattleUtil {

// Between units: from the position of the one to the footprint of the other. 0 inside, off a corner the
// sum of both gaps.
float GetAttackPointGridDistance(const FieldUnit& from, const FieldUnit& to);
// From the troop to the structure, whichever attacks.
float GetSqrDistanceBetweenAttackerAndTarget(const FieldUnit& attacker, const FieldUnit& target);
bool IsTargetInRange(const FieldUnit& attacker, const FieldUnit& target, float range);
// Whether a circle on the ground, its radius in cells, touches the unit's footprint.
bool IsCircleIntersectRect(engine::Vector3 center, int range, const FieldUnit& unit);

float GridLengthToSqrWorldLength(int length);
inline float GetSqrDistance(engine::Vector3 a, engine::Vector3 b) {
    return (a - b).SquaredLength();
}
float GetSqrDistanceBetweenGrids(const Grid* a, const Grid* b);
bool IsGridInRange(const Grid* a, const Grid* b, float range);
// Steps along the axes to the nearest cell of the border.
int GetGridDistance(const Grid* cell, const FieldUnit& building);
// The cells at exactly that many steps, beginning above the centre and going round to the right.
std::vector<Grid*> GenerateGridByRange(int range, const AStarMap& map, const Grid& center);
std::vector<engine::Vector2> GetBuildingGridPosList(int top_right_id, int width, int height);

bool PointInCircle(engine::Vector3 point, engine::Vector3 center, float radius);
bool IntersectCircle(engine::Vector3 center, float radius, engine::Vector3 start, engine::Vector3 end);
// b and d are the neighbours of the corner a.
bool PointInRectangle(engine::Vector3 point, engine::Vector3 a, engine::Vector3 b, engine::Vector3 c,
                      engine::Vector3 d);
bool IsObstacleBlockedBetweenTwoPos(engine::Vector3 a, engine::Vector3 b);

bool IsTroopType(EnumAICharacterType type);
bool IsBuildingType(EnumAICharacterType type);
bool IsTank(EnumAICharacterType type);
bool IsNeedSendTroopAnimation(EnumAICharacterType type);
bool IsHuman(const FieldUnit& unit);
bool IsSameHeight(const FieldUnit& a, const FieldUnit& b);
bool IsBush(EnumAIBuildingType type);
bool IsGeneralTower(EnumAIBuildingType type);
int GetSendTroopColumn(EnumAICharacterType type);
EnumAICharacterType GetAICharacterTypeByBuildingType(int code);
inline int GetEqualLevelSoliderIdByRocketId(int id) {
    return id - 3;
}
inline int GetEqualLevelRocketIdBySoliderId(int id) {
    return id + 3;
}
std::string GetRTSTroopAssetName(int troop_id, bool is_attacker);

inline engine::Vector3 IgnoreY(engine::Vector3 v) {
    return {v.x, 0, v.z};
}
inline engine::Vector3 IgnoreZ(engine::Vector3 v) {
    return {v.x, v.y, 0};
}
engine::Vector3 ParabolaPointForTwoPoint(engine::Vector3 from, engine::Vector3 to, engine::Vector3 right,
                                         float ratio);
EnumTreeExplodeShakeDirection GetDiretion(engine::Vector3 source, engine::Vector3 tree);

void SetChildrenActive(bool active, engine::Transform* parent);
void SetChildrenUnActiveAndDestroy(engine::SceneObject* parent);
bool IsAnimationPlaying(engine::Animator* animator, const std::string& state);

}  // namespace game::BattleUtil
