#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/math.h"

namespace engine {

// Square nodes side by side on the ground, `width` along x and `depth` along z, which paths lead over. A
// walker may enter a node that is walkable and whose tag (0 to 31) is in the walker's mask: bit n for tag n.
class GridGraph {
  public:
    static constexpr int kMostNodesPerSide = 2048;

    // The corner is that with the smallest x and z. Sizes outside 1 to the most are an ArgumentError.
    GridGraph(int width, int depth, float node_size, Vector3 corner);

    int Width() const { return m_width; }
    int Depth() const { return m_depth; }

    bool Contains(int x, int z) const { return x >= 0 && z >= 0 && x < m_width && z < m_depth; }
    int IndexOf(int x, int z) const { return z * m_width + x; }
    Vector3 CenterOf(int node) const;
    // The node below a place; -1 beside the graph.
    int NodeAt(Vector3 place) const;
    // The node nearest to a place that the walker may enter; -1 when there is none, or no such place.
    int NearestNode(Vector3 place, uint32_t mask) const;

    bool IsWalkable(int node) const { return m_tags[node] != kBlocked; }
    void SetWalkable(int node, bool walkable);
    // Nodes next to blocked ones are blocked too, and those next to these, as often as asked. What
    // SetWalkable said is kept: 0 brings it back.
    void SetErosion(int iterations);

    int Tag(int node) const { return m_own_tags[node]; }
    // From a work item only (see Paths): no search may see half a change.
    void SetTag(int node, int tag);

    bool MayEnter(int node, uint32_t mask) const { return mask >> (m_tags[node] & 31) & (m_tags[node] < 32); }

    // Whether something on the straight way between two places keeps the walker out. Beside the graph
    // everything does. A way that passes exactly between two nodes needs both.
    bool Linecast(Vector3 from, Vector3 to, uint32_t mask = ~0u) const;

  private:
    static constexpr uint8_t kBlocked = 255;

    void Erode();

    int m_width;
    int m_depth;
    float m_node_size;
    Vector3 m_corner;
    int m_erosion = 0;
    std::vector<bool> m_own_walkable;
    std::vector<uint8_t> m_own_tags;
    std::vector<uint8_t> m_tags;  // what searches read: the tag, or blocked
};

}  // namespace engine
