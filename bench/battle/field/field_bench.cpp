/*
 * Sends 200 walkers across a grid and holds the allocations of 600 later frames to a limit of 0.
 * The replaced global new raises one counter for all threads, and RunField compares its value
 * before and after those frames. Time is moved by hand, a 60th of a second before each step.
 */
#include <atomic>
#include <cstdlib>
#include <new>

#include "battle/field/ai_lerp_custom.h"
#include "battle/field/astar_map.h"
#include "battle/field/describe_field.h"
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "ratio.h"

static std::atomic<long> s_allocations{0};

// The default new[] and nothrow new call this one, so they are counted as well.
void* operator new(size_t size) {
    ++s_allocations;
    if (void* place = std::malloc(size)) return place;
    throw std::bad_alloc();
}
// The memory came from malloc, so both forms of delete must hand it to free.
void operator delete(void* place) noexcept {
    std::free(place);
}
void operator delete(void* place, size_t) noexcept {
    std::free(place);
}

namespace game {
namespace {

void RunField() {
    engine::DescribeEngine();
    engine::DescribePaths();
    DescribeBattleField();
    engine::ManualClock clock;
    auto frames = [&](int count) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(1.0 / 60);
            engine::Loop::Step();
        }
    };
    engine::SceneObject::Create("ground")->Add<engine::GridGraphSource>();
    AStarMap map;
    map.Init(AStarMap::NewGridArray(), 0, 0);
    for (int i = 0; i < 200; ++i) {
        engine::SceneObject* object = engine::SceneObject::Create("walker");
        object->GetTransform().SetPosition({static_cast<float>(i % 90) + 1, 0, 1});
        object->Add<engine::Seeker>();
        auto* walker = object->Add<AILerpCustom>();
        walker->canSearch = false;
        walker->destination = {90 - static_cast<float>(i % 80), 0, 90};
        walker->SearchPath();
    }
    frames(60);
    // Setup and the first 60 frames stay out of the count.
    const long before = s_allocations;
    frames(600);
    bench::Limit("allocations of 200 walkers in 600 frames", 0, static_cast<double>(s_allocations - before));
    engine::Scene::Clear();
}

bench::Suite s_field(RunField);

}  // namespace
}  // namespace game
