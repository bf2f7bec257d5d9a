/*
 * Checks that neither a battle at a standstill nor 200 walkers on a grid allocate on this thread
 * once they have run for a while. Both functions play some frames first, note the counter that the
 * replaced new raises, play 600 more and hold the difference to a limit of 0.
 */
#include "allocations.h"
#include "battle/field/ai_lerp_custom.h"
#include "crowd.h"
#include "ratio.h"

namespace game {
namespace {

// Units that see each other and can't walk.
void RunRest() {
    // Speed 0 stops the riders too, as they get twice the speed. Twenty on a side fill a single
    // row, so the armies stand at 50 - 60 / 2 = 20 and 50 + 60 / 2 = 80.
    Crowd crowd(20, 1000, 0, 60);
    crowd.Frames(100);
    const long before = s_allocations;
    crowd.Frames(600);
    bench::Limit("battle.at_rest, allocations in 600 frames", 0, static_cast<double>(s_allocations - before));
}

void RunWalkers() {
    engine::DescribeEngine();
    engine::DescribePaths();
    DescribeBattle();
    engine::ManualClock clock;
    const auto frames = [&](int count) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(1.0 / 60);
            engine::Loop::RunFrame();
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
        // Walker 199 starts at x 20 and heads for x 51.
        walker->destination = {90 - static_cast<float>(i % 80), 0, 90};
        walker->SearchPath();
    }
    frames(60);
    const long before = s_allocations;
    frames(600);
    bench::Limit("allocations of 200 walkers in 600 frames", 0, static_cast<double>(s_allocations - before));
    engine::Scene::Clear();
}

bench::Suite s_rest(RunRest);
bench::Suite s_walkers(RunWalkers);

}  // namespace
}  // namespace game
