#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/paths/grid_graph.h"

namespace engine {

// Finds shortest ways from node to node. A step goes to one of eight neighbours, across a corner only when
// both nodes beside it may be entered. Equal questions get equal answers. Keeps its memory from one search to
// the next.
class GridSearch {
  public:
    // The nodes from start to end, both included; empty when no way leads there.
    const std::vector<int>& Find(const GridGraph& graph, int start, int end, uint32_t mask = ~0u);

    int VisitedNodes() const { return m_visited; }  // by the last search

  private:
    struct Node {
        uint32_t search = 0;  // which search wrote the rest
        uint32_t cost = 0;
        int32_t from = -1;
        bool closed = false;
    };
    // A node to look at, with the way that led there.
    struct Candidate {
        int32_t node;
        uint32_t cost;
        int32_t next;  // in its bucket
    };

    // Whole ways grow by less than kBuckets from one node to the next, so each length among those that wait
    // has a bucket of its own: nothing needs sorting.
    static constexpr uint32_t kBuckets = 4096;

    void Push(uint32_t total, int node, uint32_t cost);
    int Pop(uint32_t& total);  // of the shortest; the last to come of equals. -1: none is left

    std::vector<Node> m_nodes;
    std::vector<Candidate> m_candidates;
    std::array<int32_t, kBuckets> m_buckets;            // the first candidate of each
    std::array<uint64_t, kBuckets / 64> m_filled = {};  // a bit for each bucket that has one
    std::vector<int> m_way;
    uint32_t m_search = 0;
    int m_visited = 0;
};

}  // namespace engine
