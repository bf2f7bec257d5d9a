#include <algorithm>
#include <chrono>
#include <ctime>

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

// What this thread has worked. A frame runs on one thread, and other programs' work doesn't count.
double Worked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

double FrameOf(int units) {
    constexpr int kFrames = 900;
    Crowd crowd(units / 2, 1'000'000, 3, 20);  // nobody falls
    const double start = Worked();
    crowd.Frames(kFrames, kFrame);
    return (Worked() - start) / kFrames;
}

void RunGrowth() {
    constexpr int kRounds = 15;
    double few = 1000, many = 1000;
    for (int round = 0; round < kRounds; ++round) {
        few = std::min(few, FrameOf(50));
        many = std::min(many, FrameOf(200));
    }
    bench::Limit("battle.frame of 200 units / of 50 units", 6, many / few);
}

bench::Suite s_battle(RunBattle);
bench::Suite s_growth(RunGrowth);

}  // namespace
}  // namespace game
