/*
 * Compares frames in which 300 tweens run with 300 direct calls of an easing function and a
 * setter. The clock is moved by hand, 0.01 s a frame, so the time that passes for the tweens
 * doesn't depend on the machine.
 */
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/system/clock.h"
#include "platform/tween/tween.h"
#include "ratio.h"

using namespace engine;

namespace {

void RunTweens() {
    DescribeEngine();
    ManualClock clock;
    std::vector<float> alphas(300);
    for (float& alpha : alphas)
        Tween::To<float>([&alpha] { return alpha; }, [&alpha](float value) { alpha = value; }, 1, 1e6f);
    std::vector<std::function<void(float)>> setters;
    for (float& alpha : alphas)
        setters.emplace_back([&alpha](float value) { alpha = value; });
    bench::Time(
        "frame with 300 tweens / 300 eased calls", 6,
        [&] {
            for (int i = 0; i < 100; ++i) {
                clock.Advance(0.01);
                Loop::RunFrame();
            }
        },
        [&] {
            for (int i = 0; i < 100; ++i)
                for (const auto& setter : setters)
                    setter(Evaluate(Ease::OutQuad, static_cast<float>(i) / 100));
        });
    // The tweens hold references into alphas, which ends with this function, so they must not
    // outlive it.
    Tween::KillAll();
}

bench::Suite s_tweens(RunTweens);

}  // namespace
