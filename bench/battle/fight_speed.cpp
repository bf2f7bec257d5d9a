#include <algorithm>
#include <chrono>

#include "crowd.h"
#include "ratio.h"

namespace game {
namespace {

constexpr double kFrame = 1.0 / 30;
using Seconds = std::chrono::duration<double>;

// The time that a whole battle takes, beside the time that it lasts.
void RunBattle() {
    double fastest = 0;
    for (int round = 0; round < 3; ++round) {
        Crowd crowd(40, 1500, 3, 20);
        int frames = 0;
        const auto start = std::chrono::steady_clock::now();
        for (; frames < 9000 && !crowd.IsDecided(); ++frames)
            crowd.Frames(1, kFrame);
        const Seconds time = std::chrono::steady_clock::now() - start;
        fastest = std::max(fastest, frames * kFrame / time.count());
    }
    // Below one, it is faster than it has to be.
    bench::Limit("battle.40_against_40, 50 / times real time", 1, 50 / fastest);
}

double FrameOf(int units) {
    double fastest = 1000;
    for (int round = 0; round < 3; ++round) {
        constexpr int kFrames = 900;
        Crowd crowd(units / 2, 1'000'000, 3, 20);  // nobody falls
        const auto start = std::chrono::steady_clock::now();
        crowd.Frames(kFrames, kFrame);
        fastest = std::min(fastest, Seconds(std::chrono::steady_clock::now() - start).count() / kFrames);
    }
    return fastest;
}

void RunGrowth() {
    bench::Limit("battle.frame of 200 units / of 50 units", 6, FrameOf(200) / FrameOf(50));
}

bench::Suite s_battle(RunBattle);
bench::Suite s_growth(RunGrowth);

}  // namespace
}  // namespace game
