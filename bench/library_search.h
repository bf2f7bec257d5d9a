#pragma once

#include <boost/graph/adjacency_list.hpp>
#include <boost/graph/astar_search.hpp>
#include <vector>

namespace bench {

// Boost.Graph's A*, which knows nothing of grids: what our searches are compared with.
template <class Cost>
class LibrarySearch {
  public:
    explicit LibrarySearch(size_t nodes) : m_graph(nodes), m_from(nodes), m_cost(nodes) {}

    void Connect(size_t from, size_t to, Cost cost) { boost::add_edge(from, to, cost, m_graph); }

    // Of the shortest way; 0 when there is none. The estimate says how far a node is from the end, at least.
    template <class Estimate>
    Cost Length(size_t start, size_t end, const Estimate& estimate) {
        struct Arrived {};
        struct Visitor : boost::default_astar_visitor {
            explicit Visitor(size_t end) : end(end) {}
            void examine_vertex(size_t node, const Graph&) const {
                if (node == end) throw Arrived();
            }
            size_t end;
        };
        try {
            boost::astar_search(
                m_graph, start, estimate,
                boost::predecessor_map(m_from.data()).distance_map(m_cost.data()).visitor(Visitor(end)));
        } catch (Arrived) {
            return m_cost[end];
        }
        return 0;
    }

  private:
    using Graph = boost::adjacency_list<boost::vecS, boost::vecS, boost::directedS, boost::no_property,
                                        boost::property<boost::edge_weight_t, Cost>>;
    Graph m_graph;
    std::vector<size_t> m_from;
    std::vector<Cost> m_cost;
};

}  // namespace bench
