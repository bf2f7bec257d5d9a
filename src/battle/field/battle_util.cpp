/*
 * Measures distances, tests simple shapes and sorts units into kinds for the battle code, and
 * switches or destroys the children of scene objects. Distances to units go through Gaps, which
 * gives the way from a point to a footprint along each axis. Attack ranges add the two gaps, while
 * the circle test takes the straight line, so the two can disagree off a corner. No function here
 * keeps state between calls.
 */
#include "battle/field/battle_util.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "battle/data/rts_battle_game_data.h"
#include "battle/data/rts_battle_util.h"
#include "battle/field/astar_map.h"
#include "battle/field/field_unit.h"
#include "core/logs/debuger.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene.h"
#include "platform/paths/grid_graph.h"
#include "platform/paths/paths.h"

namespace game::BattleUtil {

using engine::Vector3;

namespace {

constexpr float kUnit = AStarMap::GridUnit;

template <class Kind>
bool IsOneOf(Kind kind, std::initializer_list<Kind> kinds) {
    return std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
}

// How far a value lies outside a range.
float Gap(float value, float low, float high) {
    // For a range from 2 to 5, a value of 1 gives 1, 7 gives 2, and 3 gives 0.
    return std::max({low - value, value - high, 0.0f});
}

// From a place to a footprint, along each axis.
engine::Vector2 Gaps(Vector3 place, const Footprint& footprint) {
    // Top right is the corner with the smallest x and z, bottom left the one with the largest. The
    // y of the result holds the gap along z.
    const Vector3 low = footprint.TopRightPosition(), high = footprint.BottomLeftPosition();
    return {Gap(place.x, low.x, high.x), Gap(place.z, low.z, high.z)};
}

float GridDistance(const FieldUnit& attacker, const FieldUnit& target) {
    // Measured from the attacker if it is a troop, otherwise from the target to the attacker's
    // footprint. A troop and a structure thus get the same distance whichever of them attacks.
    return IsTroopType(attacker.GetCharacterType()) ? GetAttackPointGridDistance(attacker, target)
                                                    : GetAttackPointGridDistance(target, attacker);
}

}  // namespace

float GetAttackPointGridDistance(const FieldUnit& from, const FieldUnit& to) {
    const engine::Vector2 gaps = Gaps(from.GetTransform().Position(), to.GetFootprint());
    return (gaps.x + gaps.y) / kUnit;
}

float GetSqrDistanceBetweenAttackerAndTarget(const FieldUnit& attacker, const FieldUnit& target) {
    // The square of the summed gaps, not of the straight line: 3 cells give 2.976 squared, about
    // 8.86. It can be compared with GridLengthToSqrWorldLength.
    const float distance = GridDistance(attacker, target) * kUnit;
    return distance * distance;
}

bool IsTargetInRange(const FieldUnit& attacker, const FieldUnit& target, float range) {
    return range >= GridDistance(attacker, target);
}

bool IsCircleIntersectRect(Vector3 center, int range, const FieldUnit& unit) {
    // Gaps of 3 and 4 cells make 5 here, where GetAttackPointGridDistance would say 7. A negative
    // range touches nothing.
    return range >= 0 && Gaps(center, unit.GetFootprint()).Length() <= static_cast<float>(range) * kUnit;
}

float GridLengthToSqrWorldLength(int length) {
    const float world = static_cast<float>(length) * kUnit;
    return world * world;
}

float GetSqrDistanceBetweenGrids(const Grid* a, const Grid* b) {
    return a && b ? GetSqrDistance(a->Pos, b->Pos) : 10000;
}

bool IsGridInRange(const Grid* a, const Grid* b, float range) {
    return a && b && GetSqrDistance(a->Pos, b->Pos) <= kUnit * range * (kUnit * range);
}

int GetGridDistance(const Grid* cell, const FieldUnit& building) {
    if (!cell) return 10000;
    int least = std::numeric_limits<int>::max();
    // Border cells off the field are skipped. If none is left, the result is the largest int, so a
    // caller must not add to it.
    for (const Grid* border : building.GetFootprint().OuterGridList(building.GetAStarMap()))
        if (border) least = std::min(least, std::abs(border->x - cell->x) + std::abs(border->y - cell->y));
    return least;
}

std::vector<Grid*> GenerateGridByRange(int range, const AStarMap& map, const Grid& center) {
    std::vector<Grid*> ring;
    // No two cells of the field are more than 200 steps apart, so a larger range would loop for
    // nothing.
    if (range < 0 || range > AStarMap::Width + AStarMap::Height) return ring;
    auto add = [&](int x, int y) {
        if (Grid* cell = map.GetGrid(center.x + x, center.y + y)) ring.push_back(cell);
    };
    // The four loops below do nothing at range 0, so the centre is added here.
    if (range == 0) add(0, 0);
    // Each loop walks one side of the diamond and stops before the next corner, so no cell comes
    // twice. Range 2 gives (0, -2), (-1, -1), (-2, 0), (-1, 1), (0, 2), (1, 1), (2, 0), (1, -1),
    // less those off the field.
    for (int step = 0; step < range; ++step)
        add(-step, step - range);
    for (int step = 0; step < range; ++step)
        add(step - range, step);
    for (int step = 0; step < range; ++step)
        add(step, range - step);
    for (int step = 0; step < range; ++step)
        add(range - step, -step);
    return ring;
}

std::vector<engine::Vector2> GetBuildingGridPosList(int top_right_id, int width, int height) {
    std::vector<engine::Vector2> cells;
    const engine::Vector2 corner = RTSBattleUtil::Id2Coord(top_right_id);
    // Goes row by row from the corner with the smallest coordinates: 2 by 2 from (5, 7) gives (5,
    // 7), (6, 7), (5, 8), (6, 8). Sizes are capped at the field's, but the coordinates aren't
    // checked against its edge.
    for (int row = 0; row < std::min(height, AStarMap::Height); ++row)
        for (int column = 0; column < std::min(width, AStarMap::Width); ++column)
            cells.emplace_back(corner.x + static_cast<float>(column), corner.y + static_cast<float>(row));
    return cells;
}

bool PointInCircle(Vector3 point, Vector3 center, float radius) {
    return GetSqrDistance(point, center) <= radius * radius;
}

bool IntersectCircle(Vector3 center, float radius, Vector3 start, Vector3 end) {
    const Vector3 way = end - start;
    const float length = way.SquaredLength();
    // Where the centre falls on the line, 0 being the start and 1 the end. A segment without
    // length uses its start, which avoids dividing by zero.
    const float part = length > 0 ? Vector3::Dot(center - start, way) / length : 0;
    if (!PointInCircle(start + way * part, center, radius)) return false;
    // The line passes through the circle, but the segment may stop short of it. From x = 0 to 10
    // with the centre at 12, part is 1.2: a radius of 3 reaches the end, a radius of 1 doesn't.
    return (part >= 0 && part <= 1) || PointInCircle(start, center, radius) ||
           PointInCircle(end, center, radius);
}

bool PointInRectangle(Vector3 point, Vector3 a, Vector3 b, Vector3, Vector3 d) {
    auto within = [&](Vector3 side) {
        // Compared with the squared length because the product already contains the side's length
        // once; this saves a root and a division.
        const float along = Vector3::Dot(point - a, side);
        return along >= 0 && along <= side.SquaredLength();
    };
    // With all corners in one place both products would be 0 and any point would count as inside.
    if (a == b && a == d) return point == a;
    return within(b - a) && within(d - a);
}

bool IsObstacleBlockedBetweenTwoPos(Vector3 a, Vector3 b) {
    const auto graph = engine::Paths::Graph(0);
    // Without a graph the way counts as blocked. The answer comes from graph 0, whichever graph
    // the asking unit walks on.
    return !graph || graph->Linecast(a, b);
}

bool IsTroopType(EnumAICharacterType type) {
    // This test and IsBuildingType rely on the order of the enum's values; TroopEnd itself is
    // neither a troop nor a building.
    return type >= EnumAICharacterType::Solider && type < EnumAICharacterType::TroopEnd;
}

bool IsBuildingType(EnumAICharacterType type) {
    return type > EnumAICharacterType::TroopEnd && type <= EnumAICharacterType::LandMine;
}

bool IsTank(EnumAICharacterType type) {
    return IsOneOf(type, {EnumAICharacterType::Tank, EnumAICharacterType::ArmoredVehicle});
}

bool IsNeedSendTroopAnimation(EnumAICharacterType type) {
    return type != EnumAICharacterType::Plane;
}

bool IsHuman(const FieldUnit& unit) {
    return IsOneOf(unit.GetCharacterType(), {EnumAICharacterType::Solider, EnumAICharacterType::Rocket});
}

bool IsSameHeight(const FieldUnit& a, const FieldUnit& b) {
    // True for two planes and for two units of which neither is a plane.
    return (a.GetCharacterType() == EnumAICharacterType::Plane) ==
           (b.GetCharacterType() == EnumAICharacterType::Plane);
}

bool IsBush(EnumAIBuildingType type) {
    using enum EnumAIBuildingType;
    return IsOneOf(type, {Bush1, Bush2, Bush4, Bush5});
}

bool IsGeneralTower(EnumAIBuildingType type) {
    using enum EnumAIBuildingType;
    return IsOneOf(type, {GeneralTower1, GeneralTower2, GeneralTower3});
}

int GetSendTroopColumn(EnumAICharacterType type) {
    return IsOneOf(type, {EnumAICharacterType::Solider, EnumAICharacterType::Rocket}) ? 2 : 1;
}

EnumAICharacterType GetAICharacterTypeByBuildingType(int code) {
    using enum EnumAICharacterType;
    // The code is the index, so the order matters: 2 is a LandMine, and both 1 and 4 are a
    // Building. Codes outside the table are logged and treated as a Tower.
    constexpr std::array kTypes = {Tower, Building, LandMine, Barrier, Building, Wall, OilDrum, Bush};
    if (code >= 0 && code < static_cast<int>(kTypes.size())) return kTypes[static_cast<size_t>(code)];
    Debuger::LogError("erro building type: " + std::to_string(code));
    return Tower;
}

std::string GetRTSTroopAssetName(int troop_id, bool is_attacker) {
    const int type = static_cast<int>(RTSBattleGameData::GetTroopTypeByTroopId(troop_id));
    // Type 1 with id 7 gives "rts_troop_1_7_player" for the attacker; the name has to match the
    // asset's exactly.
    return "rts_troop_" + std::to_string(type) + "_" + std::to_string(troop_id) +
           (is_attacker ? "_player" : "_enemy");
}

Vector3 ParabolaPointForTwoPoint(Vector3 from, Vector3 to, Vector3 right, float ratio) {
    const Vector3 way = to - from;
    // The midpoint, moved at right angles to the way by a share of its length. From (0, 0, 0) to
    // (10, 0, 0) with right (0, 0, -1) and ratio 0.2 it is (5, 2, 0); turning right round puts it
    // on the other side.
    return (from + to) / 2 + Vector3::Cross(way, right).Normalized() * (ratio * way.Length());
}

EnumTreeExplodeShakeDirection GetDiretion(Vector3 source, Vector3 tree) {
    using enum EnumTreeExplodeShakeDirection;
    // Picks one of four quadrants around the source, with ties going to the larger side: a tree 3
    // further in x and 1 back in z gives Down, one at the same place Left.
    const bool ahead = tree.z >= source.z;
    if (tree.x >= source.x) return ahead ? Left : Down;
    return ahead ? Up : Right;
}

void SetChildrenActive(bool active, engine::Transform* parent) {
    if (!parent) return;
    const std::vector<engine::Transform*> children = parent->Children();  // switching may change the family
    // Switching one child may destroy another, so each is held by a reference that is tested
    // before use.
    std::vector<engine::Ref<engine::Transform>> living(children.begin(), children.end());
    for (const auto& child : living)
        if (child) child->Owner().SetActive(active);
}

void SetChildrenUnActiveAndDestroy(engine::SceneObject* parent) {
    if (!parent) return;
    // Switched off before the children are listed for destruction, since switching may add or
    // remove some.
    SetChildrenActive(false, &parent->GetTransform());
    // At once: what is due in the rest of this frame would bring new things.
    const std::vector<engine::Transform*> children = parent->GetTransform().Children();
    const std::vector<engine::Ref<engine::Transform>> living(children.begin(), children.end());
    for (const auto& child : living)
        if (child) engine::Scene::DestroyNow(&child->Owner());
}

bool IsAnimationPlaying(engine::Animator* animator, const std::string& state) {
    return animator && animator->IsInState(state);
}

}  // namespace game::BattleUtil
