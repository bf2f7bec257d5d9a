#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "world/walks/path_block_node.h"
#include "world/walks/priority_queue.h"

namespace game {

// Finds ways over a rectangular grid of cells. A step leads to one of the eight neighbours, also between two
// walls that touch at their corners, or to one of four when diagonals are ignored.
class SpatialAStar {
  public:
    using Path = std::vector<PathBlockNode>;

    // The cells column by column: (0, 0), (0, 1) ... An ArgumentError when one is missing.
    SpatialAStar(int width, int height, const std::vector<std::optional<PathBlockNode>>& cells);
    SpatialAStar(const SpatialAStar&) = delete;
    SpatialAStar& operator=(const SpatialAStar&) = delete;

    // From the start to the end, both included; empty when there is no way. The start need not be
    // walkable. Places between cells belong to the cell before them.
    Path Search(engine::Vector2 start, engine::Vector2 end, bool ignore_diagonal);

    // Another cell takes the place of the one at (x, y).
    void ChangeNodeProperty(int x, int y, const PathBlockNode& cell);
    bool TargetWalkable(int x, int y) const;

    bool Contains(int x, int y) const { return x >= 0 && x < m_width && y >= 0 && y < m_height; }

  private:
    struct Node {
        double cost = 0;  // of the way from the start
        int came_from = -1;
        uint32_t search = 0;  // that last reached it
        bool is_closed = false;
        bool is_walkable = false;
    };

    int IndexOf(int x, int y) const;  // an OutOfRangeError outside the grid
    int IndexOf(engine::Vector2 place) const;
    void Expand(int at, int end, bool ignore_diagonal);
    Path PathTo(int end) const;

    int m_width;
    int m_height;
    // With a rim of walls around the grid, which spares the search the question where the grid ends.
    int m_column;
    std::vector<Node> m_nodes;
    std::vector<PathBlockNode> m_cells;
    std::vector<int> m_places;
    PriorityQueue m_open{m_places};
    uint32_t m_search = 0;
};

}  // namespace game
