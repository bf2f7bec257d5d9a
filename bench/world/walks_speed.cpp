/*
 * Two benchmarks, each handed to a bench::Suite at the end. The first builds one random grid
 * twice, as a SpatialAStar and as a graph for Boost's A*, puts the same 100 questions to both, and
 * compares their times and total path lengths. The second fills a street with 100 animated people
 * and measures the real time of a frame while a manual clock sets the game's time. Both searches
 * name a cell by a single index, so IndexOf, Distance and the filling of the cells must keep the
 * same layout.
 */
#include <chrono>
#include <cmath>
#include <memory>
#include <numbers>
#include <random>

#include "library_search.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/tween/tween.h"
#include "ratio.h"
#include "world/city/main_city_people_ctl.h"
#include "world/city/main_city_people_manager.h"
#include "world/city/path_finder.h"
#include "world/describe_world.h"
#include "world/walks/spatial_a_star.h"

using namespace game;

namespace {

constexpr int kSide = 200;

// Cell (2, 3) becomes 403; 403 / 200 and 403 % 200 give 2 and 3 back.
int IndexOf(int x, int y) {
    return x * kSide + y;
}

// A straight line is never longer than a way made of steps of 1 and the root of 2. As an estimate
// for A* it therefore never overshoots, and the library's length is the shortest.
double Distance(int from, int to) {
    return std::hypot(from / kSide - to / kSide, from % kSide - to % kSide);
}

// The same steps between the same cells.
bench::LibrarySearch<double> LibraryGrid(const SpatialAStar& grid) {
    bench::LibrarySearch<double> library(kSide * kSide);
    // Contains has to come first, as it keeps TargetWalkable from being asked about cells off the
    // grid. Only the target is looked at: a diagonal step may pass between two walls, and a wall
    // has edges out of it but none into it.
    for (int x = 0; x < kSide; ++x)
        for (int y = 0; y < kSide; ++y)
            for (int dx = -1; dx <= 1; ++dx)
                for (int dy = -1; dy <= 1; ++dy)
                    if ((dx || dy) && grid.Contains(x + dx, y + dy) && grid.TargetWalkable(x + dx, y + dy))
                        library.Connect(static_cast<size_t>(IndexOf(x, y)),
                                        static_cast<size_t>(IndexOf(x + dx, y + dy)),
                                        dx && dy ? std::numbers::sqrt2 : 1);
    return library;
}

// Takes neighbouring cells for granted: a step in which both coordinates change is a diagonal. A
// path with no cell or just one has length 0.
double LengthOf(const SpatialAStar::Path& path) {
    double length = 0;
    for (size_t i = 1; i < path.size(); ++i)
        length += path[i].x != path[i - 1].x && path[i].y != path[i - 1].y ? std::numbers::sqrt2 : 1;
    return length;
}

void RunPaths() {
    std::minstd_rand random(5);  // NOLINT: the same city each time
    std::vector<std::optional<PathBlockNode>> cells;
    for (int i = 0; i < kSide * kSide; ++i)
        cells.push_back(PathBlockNode{i / kSide, i % kSide, random() % 5 == 0, {}});
    SpatialAStar grid(kSide, kSide, cells);
    bench::LibrarySearch<double> library = LibraryGrid(grid);
    std::vector<std::pair<int, int>> questions;
    // Pairs that touch a wall are drawn again, so the loop ends with exactly 100 usable questions.
    while (questions.size() < 100) {
        const auto start = static_cast<int>(random() % cells.size()),
                   end = static_cast<int>(random() % cells.size());
        if (!cells[static_cast<size_t>(start)]->IsWall && !cells[static_cast<size_t>(end)]->IsWall)
            questions.emplace_back(start, end);
    }
    const auto place = [](int node) {
        return engine::Vector2{static_cast<float>(node / kSide), static_cast<float>(node % kSide)};
    };
    double ours = 0, theirs = 0;
    bench::Time(
        "city.paths / Boost.Graph's A*", 1,
        [&] {
            // Reset in each run, so that the total stays that of one pass however often the
            // function is run.
            ours = 0;
            for (const auto& [start, end] : questions)
                ours += LengthOf(grid.Search(place(start), place(end), false));
        },
        [&] {
            theirs = 0;
            for (const auto& [start, end] : questions)
                theirs += library.Length(
                    static_cast<size_t>(start), static_cast<size_t>(end),
                    [end = end](size_t node) { return Distance(static_cast<int>(node), end); });
        });
    // Its order of open cells costs a little now and then.
    bench::Limit("city.paths length / shortest", 1.001, ours / theirs);
}

void RunPeople() {
    engine::DescribeEngine();
    engine::DescribeTween();
    DescribeCity();
    // Game time moves only by the Advance below, a sixtieth of a second a frame, however long the
    // frame really takes.
    engine::ManualClock clock;
    auto* controller = engine::Scene::Make<engine::AnimatorController>();
    for (const char* state : {"Walk_", "Idle_", "Sign_"})
        for (int i = 1; i <= 5; ++i)
            controller->states.push_back({state + std::to_string(i), {}});
    SceneConfig street;
    for (int i = 0; i < 100; ++i) {
        street.vertex_list.emplace_back(static_cast<float>(i % 10) * 100, static_cast<float>(i / 10) * 100);
        // Points count from 1 and wrap after 100, while paths count from 0: path 95 joins points
        // 96, 3 and 9.
        street.total_path_list.push_back({{i + 1, (i + 7) % 100 + 1, (i + 13) % 100 + 1}});
        street.point_idx_path_idx_list.push_back({i + 1, {i}});
    }
    const auto paths = std::make_shared<PathFinder>(street);
    for (int i = 0; i < 100; ++i) {
        auto* figure = engine::SceneObject::Create("figure");
        for (int part = 0; part < 5; ++part)
            engine::SceneObject::Create("part", &figure->GetTransform())->Add<engine::SpriteRenderer>();
        figure->Add<engine::Animator>()->SetController(controller);
        auto* person = figure->Add<MainCityPeopleCtl>();
        person->SetModel(&figure->GetTransform());
        person->pathFinder = paths;
        person->Appear(i + 1, {});
    }
    double fastest = 1000;
    for (int round = 0; round < 50; ++round) {
        constexpr int kFrames = 60;
        const auto start = std::chrono::steady_clock::now();
        for (int frame = 0; frame < kFrames; ++frame) {
            clock.Advance(1.0 / 60);
            engine::Loop::RunFrame();
        }
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        // The mean of 60 frames smooths single ones, and the best of 50 rounds drops those that
        // other work on the machine slowed down.
        fastest = std::min(fastest, time.count() / kFrames);
    }
    bench::Limit("city.100_people, ms a frame", 1, fastest);
    engine::Scene::Clear();
}

bench::Suite s_paths(RunPaths);
bench::Suite s_people(RunPeople);

}  // namespace
