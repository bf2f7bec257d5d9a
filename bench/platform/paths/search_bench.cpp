/*
 * Compares the engine's grid search with Boost.Graph's A* in time and in the lengths of the ways
 * found. Both answer the same 1,000 questions on one random field, whose steps are copied into the
 * library's graph. Lengths are whole numbers, 1,000 for a straight step and 1,414 for a diagonal
 * one, so the two totals can be compared exactly.
 */
#include <random>
#include <vector>

#include "library_search.h"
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

// The length on an empty grid: 3 aside and 5 ahead give 5 x 1,000 + 3 x 414 = 6,242, the same as 3
// diagonal and 2 straight steps. Obstacles can only make a way longer, so as an estimate it never
// exceeds the true length, which A* needs to find the shortest. It also prices the steps of our
// ways.
int Octile(int from, int to) {
    const int aside = std::abs(from % kSide - to % kSide), ahead = std::abs(from / kSide - to / kSide);
    return std::max(aside, ahead) * 1000 + std::min(aside, ahead) * 414;
}

// The same steps between the same nodes.
bench::LibrarySearch<int> LibraryGrid(const engine::GridGraph& grid) {
    bench::LibrarySearch<int> library(kNodes);
    // Contains goes first, since neighbours of the border lie outside: x - 1 is -1 in the first
    // column.
    auto free = [&](int x, int z) { return grid.Contains(x, z) && grid.IsWalkable(grid.IndexOf(x, z)); };
    // A diagonal step needs both cells beside it free, so no way cuts a corner. Edges have one
    // direction; the way back is added when the loop reaches the other cell.
    for (int z = 0; z < kSide; ++z)
        for (int x = 0; x < kSide; ++x)
            for (int dz = -1; dz <= 1; ++dz)
                for (int dx = -1; dx <= 1; ++dx)
                    if ((dx || dz) && free(x, z) && free(x + dx, z + dz) && free(x + dx, z) &&
                        free(x, z + dz))
                        library.Connect(static_cast<size_t>(grid.IndexOf(x, z)),
                                        static_cast<size_t>(grid.IndexOf(x + dx, z + dz)),
                                        dx && dz ? 1414 : 1000);
    return library;
}

void RunSearches() {
    std::mt19937 random(5);  // NOLINT: the same field each time
    engine::GridGraph grid(kSide, kSide, 1, {});
    for (int node = 0; node < kNodes; ++node)
        if (random() % 5 == 0) grid.SetWalkable(node, false);
    std::vector<Question> questions;
    // Blocked cells are drawn again, but an end may still be out of reach; Length then gives 0.
    while (questions.size() < kSearches) {
        const Question question{static_cast<int>(random() % kNodes), static_cast<int>(random() % kNodes)};
        if (grid.IsWalkable(question.start) && grid.IsWalkable(question.end)) questions.push_back(question);
    }

    engine::GridSearch search;
    bench::LibrarySearch<int> library = LibraryGrid(grid);
    int64_t ours = 0, theirs = 0;
    bench::Time(
        "1,000 paths on 100 x 100 nodes / Boost.Graph's A*", 1,
        [&] {
            // Each run starts from 0, so the totals compared at the end are those of one run,
            // however often it is repeated.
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
                theirs +=
                    library.Length(static_cast<size_t>(question.start), static_cast<size_t>(question.end),
                                   [&](size_t node) { return Octile(static_cast<int>(node), question.end); });
        });
    bench::Limit("difference between the lengths of both", 0, static_cast<double>(std::abs(ours - theirs)));
}

bench::Suite s_searches(RunSearches);

}  // namespace
