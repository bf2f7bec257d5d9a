/*
 * Checks grid search, line casts, erosion, nearest-node lookup and walking along a path, largely
 * on small maps drawn as text. Draw turns rows of characters into a GridGraph whose node numbers
 * run along a row first. Neighbours, Length and Shortest form a second, plain search on the same
 * graph, and the random test holds GridSearch against it, both step by step and in total length.
 * The other tests compare fixed places and masks with known results.
 */
#include <cmath>
#include <map>
#include <random>
#include <set>

#include "engine_test.h"
#include "platform/paths/grid_graph.h"
#include "platform/paths/grid_search.h"
#include "platform/paths/path_interpolator.h"
#include "platform/system/error.h"

namespace engine {
namespace {

// '#' is blocked, a digit is a tag. The first row has the smallest z.
GridGraph Draw(const std::vector<std::string>& rows) {
    // The first row sets the width, so there must be at least one row and none may be shorter than
    // the first. Cells have size 1 and start at the origin, which puts the middle of column 2, row
    // 1 at x 2.5, z 1.5.
    GridGraph graph(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), 1, {});
    for (int node = 0; node < graph.Width() * graph.Depth(); ++node) {
        const char mark =
            rows[static_cast<size_t>(node / graph.Width())][static_cast<size_t>(node % graph.Width())];
        if (mark == '#') graph.SetWalkable(node, false);
        if (mark >= '0' && mark <= '9') graph.SetTag(node, mark - '0');
    }
    return graph;
}

std::vector<int> Neighbours(const GridGraph& graph, int node) {
    std::vector<int> found;
    const int x = node % graph.Width(), z = node / graph.Width();
    // Contains is asked first, so IndexOf sees only places inside the grid. The mask ~0u admits
    // every tag.
    auto free = [&](int at_x, int at_z) {
        return graph.Contains(at_x, at_z) && graph.MayEnter(graph.IndexOf(at_x, at_z), ~0u);
    };
    for (int dz = -1; dz <= 1; ++dz)
        for (int dx = -1; dx <= 1; ++dx)
            if ((dx || dz) && free(x + dx, z + dz) && free(x + dx, z) && free(x, z + dz))
                found.push_back(graph.IndexOf(x + dx, z + dz));
    return found;
}

int Length(const GridGraph& graph, int from, int to) {
    // Works for adjacent nodes only. In a grid of width 4, nodes 5 and 6 differ by 1 and 5 and 9
    // by 4, both straight, while 5 and 10 differ by 5 and are diagonal. A width of 2 would confuse
    // the two, since a diagonal can then differ by 1.
    const int apart = std::abs(from - to);
    return apart == 1 || apart == graph.Width() ? 1000 : 1414;
}

// The length of the shortest way, found without any cleverness; -1 without a way.
int Shortest(const GridGraph& graph, int start, int end) {
    std::map<int, int> least{{start, 0}};
    // Ordered by cost first, the set serves as a priority queue, so the first time the end is
    // taken out its cost is final.
    std::set<std::pair<int, int>> open{{0, start}};
    while (!open.empty()) {
        const auto [cost, node] = *open.begin();
        open.erase(open.begin());
        if (node == end) return cost;
        for (int next : Neighbours(graph, node)) {
            const int further = cost + Length(graph, node, next);
            const auto known = least.find(next);
            if (known != least.end() && known->second <= further) continue;
            // The old entry is found by its old cost, so it has to go before least is overwritten;
            // otherwise the node would stay queued twice.
            if (known != least.end()) open.erase({known->second, next});
            least[next] = further;
            open.insert({further, next});
        }
    }
    return -1;
}

TEST(GridSearch, FindsShortestWaysThatCutNoCorners) {
    std::mt19937 random(7);  // NOLINT: the same fields each time
    // One search object serves fields of changing size, so anything left over from an earlier
    // round would show as a wrong way.
    GridSearch search;
    int without_way = 0;
    for (int round = 0; round < 300; ++round) {
        // Widths run from 4 to 23 and depths from 3 to 19. As 20 and 17 share no factor, no pair
        // of sizes repeats within 300 rounds.
        GridGraph graph(4 + round % 20, 3 + round % 17, 1, {});
        const int count = graph.Width() * graph.Depth();
        for (int node = 0; node < count; ++node)
            if (random() % 100 < 35) graph.SetWalkable(node, false);
        // The mask keeps the numbers from being negative, so the remainders below are valid nodes.
        const int start = static_cast<int>(random()) & 0xffff, end = static_cast<int>(random()) & 0xffff;
        const int from = start % count, to = end % count;
        const std::vector<int>& way = search.Find(graph, from, to);
        if (!graph.IsWalkable(from) || !graph.IsWalkable(to)) {
            EXPECT_TRUE(way.empty());
            continue;
        }
        // No way counts as -1, the same answer that Shortest gives. A way of a single node, from a
        // place to itself, has length 0.
        int length = way.empty() ? -1 : 0;
        for (size_t i = 1; i < way.size(); ++i) {
            const std::vector<int> next = Neighbours(graph, way[i - 1]);
            ASSERT_NE(std::find(next.begin(), next.end(), way[i]), next.end());
            length += Length(graph, way[i - 1], way[i]);
        }
        ASSERT_EQ(length, Shortest(graph, from, to)) << round;
        if (way.empty()) {
            ++without_way;
        } else {
            EXPECT_EQ(way.front(), from);
            EXPECT_EQ(way.back(), to);
        }
    }
    // Makes sure that the fields include free ends without a connection, not just solvable ones.
    EXPECT_GT(without_way, 10);
}

TEST(GridGraph, TagsKeepOutWhoseMaskLacksThem) {
    const GridGraph graph = Draw({
        "..1..",
        "..2..",
        "..1..",
    });
    GridSearch search;
    const int start = graph.IndexOf(0, 0), end = graph.IndexOf(4, 0);
    // Bit n of the mask admits tag n. Mask 1 admits untagged nodes alone, so column 2 is a wall;
    // mask 5 has bits 0 and 2 and leaves the gap with tag 2 in the middle row; the default goes
    // straight through tag 1.
    EXPECT_TRUE(search.Find(graph, start, end, 1).empty());
    EXPECT_EQ(search.Find(graph, start, end, 5)[2], graph.IndexOf(2, 1));
    EXPECT_EQ(search.Find(graph, start, end)[2], graph.IndexOf(2, 0));
    EXPECT_TRUE(graph.Linecast({0.5f, 0, 1.5f}, {4.5f, 0, 1.5f}, 1));
    EXPECT_FALSE(graph.Linecast({0.5f, 0, 1.5f}, {4.5f, 0, 1.5f}, 5));
}

TEST(GridGraph, ErosionWidensWhatIsBlockedAndCanBeTakenBack) {
    GridGraph graph = Draw({".....", ".....", "..#..", ".....", "....."});
    auto blocked = [&] {
        int count = 0;
        for (int node = 0; node < 25; ++node)
            count += !graph.IsWalkable(node);
        return count;
    };
    // Around one blocked cell, one iteration adds its 4 sides (5) and the second adds 8 more (13).
    // A huge number ends with the whole field blocked. Going from 25 back to 1 shows that a new
    // setting replaces the previous one instead of adding to it.
    for (auto [iterations, count] : {std::pair(1, 5), {2, 13}, {1 << 30, 25}, {-3, 1}}) {
        graph.SetErosion(iterations);
        EXPECT_EQ(blocked(), count) << iterations;
    }
}

TEST(GridGraph, LinesMeetWhatStandsInTheirWay) {
    const GridGraph graph = Draw({
        "....",
        ".#..",
        "....",
        "...#",
    });
    const struct {
        Vector3 from, to;
        bool blocked;
    } cases[] = {
        {{0.5f, 0, 0.5f}, {3.5f, 0, 0.5f}, false},
        {{0.5f, 0, 1.5f}, {3.5f, 0, 1.5f}, true},
        {{0.5f, 0, 0.5f}, {3.5f, 0, 2.5f}, true},
        {{2.5f, 0, 0.5f}, {0.5f, 0, 2.5f}, true},   // exactly across the blocked one
        {{0.5f, 0, 1.5f}, {1.5f, 0, 0.5f}, true},   // exactly past its corner
        {{2.5f, 0, 0.5f}, {3.5f, 0, 1.5f}, false},  // exactly across free ones
        {{0.2f, 0, 0.1f}, {3.9f, 0, 0.9f}, false},
        {{0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, false},
        {{1.5f, 0, 1.5f}, {0.5f, 0, 0.5f}, true},  // begins where nobody can be
        {{0.5f, 0, 0.5f}, {-1, 0, 0.5f}, true},
        {{0.5f, 0, 0.5f}, {NAN, 0, 0.5f}, true},
    };
    for (const auto& line : cases) {
        SCOPED_TRACE(testing::Message() << line.from.x << "," << line.from.z << " to " << line.to.x);
        EXPECT_EQ(graph.Linecast(line.from, line.to), line.blocked);
        // Each line must give the same answer from either end, which also puts the outside and NAN
        // places at the start.
        EXPECT_EQ(graph.Linecast(line.to, line.from), line.blocked);
    }
}

TEST(GridGraph, TheNearestFreeNodeIsFoundFromEverywhere) {
    // With five columns, the last row begins at node 10, so the two free nodes are 13 and 14.
    const GridGraph graph = Draw({
        "#####",
        "#####",
        "###..",
    });
    const struct {
        Vector3 place;
        int node;
    } cases[] = {
        {{4.5f, 0, 2.5f}, 14}, {{0, 0, 0}, 13},   {{4.9f, 0, 0.1f}, 14},  {{1000, 0, 1000}, 14},
        {{-1e30f, 0, 2}, 13},  {{NAN, 0, 0}, -1}, {{INFINITY, 0, 0}, -1},
    };
    // Finite places far outside still find the nearest free node, while NAN and infinity give -1.
    for (const auto& [place, node] : cases)
        EXPECT_EQ(graph.NearestNode(place, ~0u), node) << place.x;
    // Mask 2 admits tag 1 only, and no node here has it.
    EXPECT_EQ(graph.NearestNode({1, 0, 1}, 2), -1);
    for (int size : {0, -1, GridGraph::kMostNodesPerSide + 1})
        EXPECT_THROW(GridGraph(size, 5, 1, {}), ArgumentError);
    EXPECT_THROW(GridGraph(5, 5, NAN, {}), ArgumentError);
    // The cell size is finite, but five such cells reach 1.5e39, beyond the largest float.
    EXPECT_THROW(GridGraph(5, 5, 3e38f, {}), ArgumentError);
    EXPECT_THROW(GridGraph(5, 5, 1, {0, 0, NAN}), ArgumentError);
}

TEST(PathInterpolator, WalksByDistance) {
    PathInterpolator walk;
    EXPECT_FALSE(walk.IsValid());
    // The repeated point makes a leg of length 0, which must not spoil the tangent. The whole path
    // is 4 + 0 + 3 = 7 long, so distance 5 lies 1 into the last leg. Distances outside 0 to 7 stop
    // at the nearer end, and NAN counts as the start.
    walk.SetPath({{0, 0, 0}, {4, 0, 0}, {4, 0, 0}, {4, 0, 3}});
    const struct {
        float distance;
        Vector3 position, tangent;
    } cases[] = {
        {1, {1, 0, 0}, {1, 0, 0}},  {5, {4, 0, 1}, {0, 0, 1}},        {-2, {0, 0, 0}, {1, 0, 0}},
        {99, {4, 0, 3}, {0, 0, 1}}, {INFINITY, {4, 0, 3}, {0, 0, 1}}, {NAN, {0, 0, 0}, {1, 0, 0}},
    };
    for (const auto& at : cases) {
        walk.SetDistance(at.distance);
        EXPECT_EQ(walk.Position(), at.position) << at.distance;
        EXPECT_EQ(walk.Tangent(), at.tangent) << at.distance;
    }
    walk.SetRemainingDistance(2);
    EXPECT_EQ(walk.Position(), Vector3(4, 0, 1));
    walk.MoveToClosestPoint({2, 5, -1});
    EXPECT_FLOAT_EQ(walk.Distance(), 2);
    // The walk stands at distance 2 and goes forward to where it leaves the circle, at x 3 and not
    // at x 1. The next circle is likewise met ahead, at z 2 on the last leg, and not behind at x
    // 2.
    walk.MoveToCircleIntersection({2, 0, 0}, 1);
    EXPECT_EQ(walk.Position(), Vector3(3, 0, 0));
    walk.MoveToCircleIntersection({4, 0, 0}, 2);
    EXPECT_EQ(walk.Position(), Vector3(4, 0, 2));
}

}  // namespace
}  // namespace engine
