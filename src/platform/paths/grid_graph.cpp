/*
 * Divides a rectangle of ground into square nodes and answers which node lies where, which may be
 * entered and whether a straight way is free. What callers asked for (m_own_walkable, m_own_tags,
 * m_erosion) is kept apart from m_tags, which is worked out from it and is all that MayEnter
 * reads. Each setter changes the first and then brings m_tags up to date. Methods that take a
 * node's number don't check it.
 */
#include "platform/paths/grid_graph.h"

#include <algorithm>
#include <cmath>

#include "platform/system/error.h"

namespace engine {

GridGraph::GridGraph(int width, int depth, float node_size, Vector3 corner)
    : m_width(width), m_depth(depth), m_node_size(node_size), m_corner(corner) {
    if (width < 1 || depth < 1 || width > kMostNodesPerSide || depth > kMostNodesPerSide ||
        !(node_size > 0) || !std::isfinite(node_size))
        throw ArgumentError("a graph can't have this size");
    const Vector3 last = CenterOf(width * depth - 1);
    if (!std::isfinite(last.x) || !std::isfinite(last.z))
        throw ArgumentError("a graph can't reach beyond all numbers");
    size_t count = static_cast<size_t>(width) * static_cast<size_t>(depth);
    m_own_walkable.assign(count, true);
    m_own_tags.assign(count, 0);
    m_tags.assign(count, 0);
}

// Nodes are numbered row by row: with a width of 10, node 23 is column 3 of row 2, and its centre
// is 3.5 and 2.5 node sizes from the corner. The height is the corner's.
Vector3 GridGraph::CenterOf(int node) const {
    return m_corner +
           Vector3(static_cast<float>(node % m_width) + 0.5f, 0, static_cast<float>(node / m_width) + 0.5f) *
               m_node_size;
}

int GridGraph::NodeAt(Vector3 place) const {
    // Rounded down before the check: a cast alone would turn -0.3 into 0 and so put a place beside
    // the graph into its first column.
    float x = std::floor((place.x - m_corner.x) / m_node_size);
    float z = std::floor((place.z - m_corner.z) / m_node_size);
    // Written so that a place that is no number lies beside the graph.
    if (!(x >= 0 && z >= 0 && x < static_cast<float>(m_width) && z < static_cast<float>(m_depth))) return -1;
    return IndexOf(static_cast<int>(x), static_cast<int>(z));
}

int GridGraph::NearestNode(Vector3 place, uint32_t mask) const {
    int below = NodeAt(place);
    if (below >= 0 && MayEnter(below, mask)) return below;
    if (!std::isfinite(place.x) || !std::isfinite(place.z)) return -1;
    // In nodes; a place far off counts as one on the border, so that the rings around it stay few.
    float x = std::clamp((place.x - m_corner.x) / m_node_size, 0.0f, static_cast<float>(m_width));
    float z = std::clamp((place.z - m_corner.z) / m_node_size, 0.0f, static_cast<float>(m_depth));
    int column = std::min(static_cast<int>(x), m_width - 1);
    int row = std::min(static_cast<int>(z), m_depth - 1);

    int nearest = -1;
    float least = 0;
    auto consider = [&](int node_x, int node_z) {
        if (!Contains(node_x, node_z)) return;
        int node = IndexOf(node_x, node_z);
        if (!MayEnter(node, mask)) return;
        float aside = static_cast<float>(node_x) + 0.5f - x;
        float ahead = static_cast<float>(node_z) + 0.5f - z;
        float distance = aside * aside + ahead * ahead;
        if (nearest >= 0 && distance >= least) return;
        nearest = node;
        least = distance;
    };
    for (int ring = 0; ring <= std::max(m_width, m_depth); ++ring) {
        // No centre in this ring can be nearer than that.
        float closest = static_cast<float>(ring) - 0.5f;
        // With a node found at a squared distance of 4.5, ring 2 is still searched (1.5 squared is
        // 2.25), but ring 3 is not (6.25).
        if (nearest >= 0 && closest > 0 && closest * closest > least) break;
        for (int step = -ring; step <= ring; ++step) {
            consider(column + step, row - ring);
            consider(column + step, row + ring);
            consider(column - ring, row + step);
            consider(column + ring, row + step);
        }
    }
    return nearest;
}

void GridGraph::SetWalkable(int node, bool walkable) {
    m_own_walkable[static_cast<size_t>(node)] = walkable;
    // With erosion one change can reach nodes several steps away, and a blocked node doesn't tell
    // which neighbour blocked it, so everything is worked out anew.
    if (m_erosion > 0)
        Erode();
    else
        m_tags[static_cast<size_t>(node)] = walkable ? m_own_tags[static_cast<size_t>(node)] : kBlocked;
}

void GridGraph::SetErosion(int iterations) {
    iterations = std::clamp(iterations, 0, std::max(m_width, m_depth));
    if (iterations == m_erosion) return;
    m_erosion = iterations;
    Erode();
}

void GridGraph::Erode() {
    // Begins with what SetWalkable said, not with the last result, so fewer iterations free nodes
    // again.
    std::vector<bool> walkable = m_own_walkable;
    for (int i = 0; i < m_erosion; ++i) {
        // Each round reads a copy. Otherwise a node blocked in this round would block the next one
        // at once, and one round would run through the whole row.
        const std::vector<bool> before = walkable;
        for (int z = 0; z < m_depth; ++z) {
            for (int x = 0; x < m_width; ++x) {
                if (before[static_cast<size_t>(IndexOf(x, z))]) continue;
                // Only the four sides count: one blocked node in the open becomes 5 after one
                // round and 13 after two.
                for (auto [to_x, to_z] : {std::pair(x - 1, z), {x + 1, z}, {x, z - 1}, {x, z + 1}})
                    if (Contains(to_x, to_z)) walkable[static_cast<size_t>(IndexOf(to_x, to_z))] = false;
            }
        }
        if (walkable == before) break;
    }
    for (size_t node = 0; node < m_tags.size(); ++node)
        m_tags[node] = walkable[node] ? m_own_tags[node] : kBlocked;
}

void GridGraph::SetTag(int node, int tag) {
    auto index = static_cast<size_t>(node);
    // Kept within 0 to 31, so 33 becomes 1 and no tag can equal kBlocked. A blocked node keeps its
    // new tag here until it is free.
    m_own_tags[index] = static_cast<uint8_t>(tag & 31);
    if (m_tags[index] != kBlocked) m_tags[index] = m_own_tags[index];
}

bool GridGraph::Linecast(Vector3 from, Vector3 to, uint32_t mask) const {
    int node = NodeAt(from);
    int end = NodeAt(to);
    if (node < 0 || end < 0 || !MayEnter(node, mask) || !MayEnter(end, mask)) return true;

    int x = node % m_width, z = node / m_width;
    const int end_x = end % m_width, end_z = end / m_width;
    const int step_x = end_x > x ? 1 : -1, step_z = end_z > z ? 1 : -1;
    const float way_x = std::fabs(to.x - from.x) / m_node_size;
    const float way_z = std::fabs(to.z - from.z) / m_node_size;
    // Share of the way at which the next border on each axis is crossed.
    auto first_border = [this](float place, float corner, int cell, int step, float way) {
        float inside = (place - corner) / m_node_size - static_cast<float>(cell);
        // A quarter into its node, with 3 nodes to go towards larger numbers, the first border is
        // at 0.75 / 3 = 0.25. Without movement on an axis, 2 lies beyond the end of the way, which
        // is at 1.
        return way > 0 ? (step > 0 ? 1 - inside : inside) / way : 2;
    };
    float next_x = first_border(from.x, m_corner.x, x, step_x, way_x);
    float next_z = first_border(from.z, m_corner.z, z, step_z, way_z);
    constexpr float kSame = 1e-5f;
    while (x != end_x || z != end_z) {
        bool across = x != end_x && z != end_z && std::fabs(next_x - next_z) < kSame;
        if (across && (!MayEnter(IndexOf(x + step_x, z), mask) || !MayEnter(IndexOf(x, z + step_z), mask)))
            return true;
        // Towards the end only: rounding may not lead past it.
        bool along_x = z == end_z || (x != end_x && next_x < next_z);
        // Borders on one axis are 1 / way apart. Every round brings at least one axis nearer to
        // its end, so the loop comes to a stop.
        if (across || along_x) x += step_x, next_x += 1 / way_x;
        if (across || !along_x) z += step_z, next_z += 1 / way_z;
        if (!MayEnter(IndexOf(x, z), mask)) return true;
    }
    return false;
}

}  // namespace engine
