#pragma once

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
    struct Candidate {
        uint32_t total;
        uint32_t cost;
        int32_t node;
        // Of equal ones, that which has come farther.
        bool Before(const Candidate& other) const {
            return total != other.total ? total < other.total : cost > other.cost;
        }
    };

    void Push(Candidate candidate);
    Candidate Pop();

    std::vector<Node> m_nodes;
    std::vector<Candidate> m_open;
    std::vector<int> m_way;
    uint32_t m_search = 0;
    int m_visited = 0;
};

}  // namespace engine
