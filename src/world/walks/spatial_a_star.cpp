/*
 * Finds shortest ways with A* over flat arrays in which a node, its cell and its place in the heap
 * share one index. Search takes the cheapest open node, Expand reaches or improves its neighbours,
 * and PathTo follows the came_from links back from the end. Each search has its own number, so
 * marks left by earlier ones count as unreached and nothing needs to be reset.
 */
#include "world/walks/spatial_a_star.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/system/error.h"

namespace game {
namespace {

struct Way {
    int x, y;
    bool IsDiagonal() const { return x != 0 && y != 0; }
};
// In the order in which equally good neighbours are preferred.
constexpr Way kWays[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};

}  // namespace

SpatialAStar::SpatialAStar(int width, int height, const std::vector<std::optional<PathBlockNode>>& cells)
    : m_width(width), m_height(height), m_column(height + 2) {
    if (width < 1 || height < 1 || cells.size() != static_cast<size_t>(width) * static_cast<size_t>(height))
        throw engine::ArgumentError("a grid of " + std::to_string(width) + " by " + std::to_string(height) +
                                    " with " + std::to_string(cells.size()) + " cells");
    // Nodes of the rim keep their default of not being walkable. A grid of 3 by 2 takes 5 * 4 = 20
    // nodes.
    const size_t count = static_cast<size_t>(width + 2) * static_cast<size_t>(m_column);
    m_nodes.resize(count);
    m_cells.resize(count);
    m_places.resize(count);
    auto cell = cells.begin();
    for (int x = 0; x < width; ++x) {
        for (int y = 0; y < height; ++y, ++cell) {
            if (!*cell)
                throw engine::ArgumentError("cell " + std::to_string(x) + ", " + std::to_string(y) +
                                            " is missing");
            ChangeNodeProperty(x, y, **cell);
        }
    }
}

int SpatialAStar::IndexOf(int x, int y) const {
    if (!Contains(x, y))
        throw engine::OutOfRangeError("no cell " + std::to_string(x) + ", " + std::to_string(y));
    // The added ones step over the rim: with a height of 2, m_column is 4, and cell (2, 1) has
    // index 3 * 4 + 2 = 14.
    return (x + 1) * m_column + y + 1;
}

int SpatialAStar::IndexOf(engine::Vector2 place) const {
    // The cast cuts off the fraction, so 2.7 becomes 2. NaN and values out of range become -1,
    // which IndexOf refuses; casting NaN would be undefined.
    const auto whole = [](float value) { return value > -1 && value < 1e6f ? static_cast<int>(value) : -1; };
    return IndexOf(whole(place.x), whole(place.y));
}

void SpatialAStar::ChangeNodeProperty(int x, int y, const PathBlockNode& cell) {
    const auto index = static_cast<size_t>(IndexOf(x, y));
    m_cells[index] = cell;
    m_nodes[index].is_walkable = cell.IsWalkable();
}

bool SpatialAStar::TargetWalkable(int x, int y) const {
    return m_nodes[static_cast<size_t>(IndexOf(x, y))].is_walkable;
}

SpatialAStar::Path SpatialAStar::Search(engine::Vector2 start, engine::Vector2 end, bool ignore_diagonal) {
    const int first = IndexOf(start), last = IndexOf(end);
    // Holds even when that cell is a wall.
    if (first == last) return {m_cells[static_cast<size_t>(first)]};
    // Nothing leads into a wall, however far one looks.
    if (!m_nodes[static_cast<size_t>(last)].is_walkable) return {};
    ++m_search;
    m_open.Clear();
    Node& begin = m_nodes[static_cast<size_t>(first)];
    begin.cost = 0;
    // Marks the start, where PathTo ends its walk back.
    begin.came_from = -1;
    begin.search = m_search;
    begin.is_closed = false;
    m_open.Push(first, 0);
    while (!m_open.IsEmpty()) {
        const int at = m_open.Pop();
        // The end counts only when it is taken from the heap, since a cheaper way to it may turn
        // up while it is open.
        if (at == last) return PathTo(last);
        Expand(at, last, ignore_diagonal);
    }
    return {};
}

void SpatialAStar::Expand(int at, int end, bool ignore_diagonal) {
    Node& from = m_nodes[static_cast<size_t>(at)];
    from.is_closed = true;
    // The rim is part of both indices and cancels out in the difference.
    const int x = at / m_column - end / m_column, y = at % m_column - end % m_column;
    for (const Way way : kWays) {
        if (ignore_diagonal && way.IsDiagonal()) continue;
        const int next = at + way.x * m_column + way.y;
        Node& to = m_nodes[static_cast<size_t>(next)];
        const bool is_reached = to.search == m_search;
        // A closed node already has its lowest cost, because the straight distance never exceeds
        // what the steps cost.
        if (!to.is_walkable || (is_reached && to.is_closed)) continue;
        const double cost = from.cost + (way.IsDiagonal() ? std::numbers::sqrt2 : 1);
        // At equal cost the earlier way stays, so the order of kWays has a say in the result.
        if (is_reached && cost >= to.cost) continue;
        to.cost = cost;
        to.came_from = at;
        const int aside = x + way.x, ahead = y + way.y;
        // Only the heap sees the estimate: 3 columns and 4 rows from the end add 5. The node
        // itself keeps the cost from the start.
        const double total = cost + std::sqrt(static_cast<double>(aside * aside + ahead * ahead));
        if (is_reached) {
            // A node that is reached but not closed is still in the heap, so its noted place is
            // valid.
            m_open.Update(next, total);
        } else {
            to.search = m_search;
            to.is_closed = false;
            m_open.Push(next, total);
        }
    }
}

SpatialAStar::Path SpatialAStar::PathTo(int end) const {
    Path path;
    for (int at = end; at >= 0; at = m_nodes[static_cast<size_t>(at)].came_from)
        path.push_back(m_cells[static_cast<size_t>(at)]);
    std::ranges::reverse(path);
    return path;
}

}  // namespace game
