#pragma once

#include <functional>
#include <span>
#include <vector>

#include "platform/engine/math.h"
#include "world/territory/block_dict.h"

namespace game {

// A corner where a border turns. The block (x, y) lies between the corners (x, y) and (x + 1, y + 1).
struct BorderTurn {
    enum LineDirection : uint8_t { Upward, Rightward, Downward, Leftward };  // up is along z

    int x, y;
    LineDirection from, to;
};

// Where the tile's borders lie in the world: its place among the server tiles.
struct TilePlace {
    int row = 0;
    int col = 0;
    engine::Vector3 PositionOf(const BorderTurn& corner) const;
};

// Finds the areas of neighbouring blocks with the same owner, and hands out each border of each area as the
// corners on the way once around, with the area on the right. A hole has a border of its own. Where an area
// touches itself at a corner, the way goes on upward, rightward, downward or leftward, the first that is
// open.
void TraceBorders(const BlockDict& blocks, bool (*is_shown)(const BlockOwner&),
                  const std::function<void(const BlockOwner&, std::span<const BorderTurn>)>& visit);

// A band along the inside of a border.
struct OverviewMeshData {
    std::vector<engine::Vector3> vertices;
    std::vector<int> triangles;
    std::vector<engine::Vector2> uv;
};
OverviewMeshData MakeBorderBand(std::span<const BorderTurn> turns, float width, const TilePlace& tile);

}  // namespace game
