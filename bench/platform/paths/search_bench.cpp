#include <boost/graph/adjacency_list.hpp>
#include <boost/graph/astar_search.hpp>
#include <random>
#include <vector>

#include "platform/paths/grid_graph.h"
#include "platform/paths/grid_search.h"
#include "ratio.h"

namespace {

constexpr int kSide = 100;
constexpr int kNodes = kSide * kSide;
constexpr int kSearches = 1000;

struct Question {
    int start, end;
};

int Octile(int from, int to) {
    const int aside = std::abs(from % kSide - to % kSide), ahead = std::abs(from / kSide - to / kSide);
    return std::max(aside, ahead) * 1000 + std::min(aside, ahead) * 414;
}

// The same steps between the same nodes, for the library's search.
class LibraryGrid {
  public:
    using Graph = boost::adjacency_list<boost::vecS, boost::vecS, boost::directedS, boost::no_property,
                                        boost::property<boost::edge_weight_t, int>>;

    explicit LibraryGrid(const engine::GridGraph& grid) : m_graph(kNodes), m_from(kNodes), m_cost(kNodes) {
        auto free = [&](int x, int z) { return grid.Contains(x, z) && grid.IsWalkable(grid.IndexOf(x, z)); };
        for (int z = 0; z < kSide; ++z)
            for (int x = 0; x < kSide; ++x)
                for (int dz = -1; dz <= 1; ++dz)
                    for (int dx = -1; dx <= 1; ++dx)
                        if ((dx || dz) && free(x, z) && free(x + dx, z + dz) && free(x + dx, z) &&
                            free(x, z + dz))
                            boost::add_edge(grid.IndexOf(x, z), grid.IndexOf(x + dx, z + dz),
                                            dx && dz ? 1414 : 1000, m_graph);
    }

    int Length(Question question) {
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
                m_graph, static_cast<size_t>(question.start),
                [&](size_t node) { return Octile(static_cast<int>(node), question.end); },
                boost::predecessor_map(m_from.data())
                    .distance_map(m_cost.data())
                    .visitor(Visitor(static_cast<size_t>(question.end))));
        } catch (Arrived) {
            return m_cost[static_cast<size_t>(question.end)];
        }
        return 0;
    }

  private:
    Graph m_graph;
    std::vector<size_t> m_from;
    std::vector<int> m_cost;
};

void RunSearches() {
    std::mt19937 random(5);  // NOLINT: the same field each time
    engine::GridGraph grid(kSide, kSide, 1, {});
    for (int node = 0; node < kNodes; ++node)
        if (random() % 5 == 0) grid.SetWalkable(node, false);
    std::vector<Question> questions;
    while (questions.size() < kSearches) {
        const Question question{static_cast<int>(random() % kNodes), static_cast<int>(random() % kNodes)};
        if (grid.IsWalkable(question.start) && grid.IsWalkable(question.end)) questions.push_back(question);
    }

    engine::GridSearch search;
    LibraryGrid library(grid);
    int64_t ours = 0, theirs = 0;
    bench::Time(
        "1,000 paths on 100 x 100 nodes / Boost.Graph's A*", 1,
        [&] {
            ours = 0;
            for (const Question& question : questions) {
                const std::vector<int>& way = search.Find(grid, question.start, question.end);
                for (size_t i = 1; i < way.size(); ++i)
                    ours += Octile(way[i - 1], way[i]);
            }
        },
        [&] {
            theirs = 0;
            for (const Question& question : questions)
                theirs += library.Length(question);
        });
    bench::Limit("difference between the lengths of both", 0, static_cast<double>(std::abs(ours - theirs)));
}

bench::Suite s_searches(RunSearches);

}  // namespace
