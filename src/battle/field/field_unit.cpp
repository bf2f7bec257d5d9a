/*
 * Works out where a unit's rectangle of cells lies on the map. GetFootprint takes a snapshot of
 * position and size; the corner methods step from its centre to a side, and OuterGridList walks
 * the border from the corner cell with the smallest x and y.
 */
#include "battle/field/field_unit.h"

#include "battle/field/astar_map.h"
#include "platform/engine/transform.h"

namespace game {

using engine::Vector3;

namespace {

// From the middle to a side, as a share of the size.
Vector3 Away(float x_side, float z_side, float width, float height) {
    // With a width of 3 and x_side -1 the point lies 1.5 cells from the centre towards smaller x.
    return Vector3(x_side * width / 2, 0, z_side * height / 2) * AStarMap::GridUnit;
}

}  // namespace

Vector3 Footprint::Corner(float x_side, float z_side) const {
    return center + Away(x_side, z_side, static_cast<float>(width), static_cast<float>(height));
}

Grid* Footprint::CornerGrid(const AStarMap* map, float x_side, float z_side) const {
    if (!map) return nullptr;
    // One cell less in size puts the point in the middle of the corner cell instead of on its
    // outer edge: a width of 3 gives 1 cell from the centre, not 1.5.
    return map->GetGridByPosition(
        center + Away(x_side, z_side, static_cast<float>(width - 1), static_cast<float>(height - 1)));
}

std::vector<Grid*> Footprint::OuterGridList(const AStarMap* map) const {
    std::vector<Grid*> border;
    const Grid* first = TopRightGrid(map);
    if (!first) return border;
    // Right is the side with the smaller x, so left is the larger one: right 4 and width 3 give
    // left 6.
    const int right = first->x, top = first->y, left = right + width - 1, bottom = top + height - 1;
    for (int y = top; y <= bottom; ++y)
        border.push_back(map->GetGrid(right, y));
    for (int x = right + 1; x <= left; ++x)
        border.push_back(map->GetGrid(x, bottom));
    for (int y = bottom - 1; y >= top; --y)
        border.push_back(map->GetGrid(left, y));
    // Stops before right, as the first loop has already added that corner. A footprint of 3 by 2
    // gives 2 + 2 + 1 + 1 = 6 cells.
    for (int x = left - 1; x > right; --x)
        border.push_back(map->GetGrid(x, top));
    return border;
}

Footprint FieldUnit::GetFootprint() const {
    return {GetTransform().Position(), GetWidth(), GetHeight()};
}

}  // namespace game
