/*
 * Computes how far a change has come at a given time. The table holds one curve per family, and
 * Evaluate derives the other forms from it: Out is the curve turned round, InOut is both halves
 * joined at half size.
 */
#include "platform/tween/ease.h"

#include <cmath>
#include <iterator>
#include <numbers>

namespace engine {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// Each family by its first half: slow at the start.
using In = float (*)(float);
// In the order of the families in Ease, which the division by 3 in Evaluate relies on.
constexpr In kFamilies[] = {
    [](float t) { return 1 - std::cos(t * kPi / 2); },
    [](float t) { return t * t; },
    [](float t) { return t * t * t; },
    [](float t) { return t * t * t * t; },
    [](float t) { return t * t * t * t * t; },
    [](float t) { return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1)); },
    [](float t) { return 1 - std::sqrt(1 - t * t); },
    [](float t) {
        // At 0 the formula itself gives about -0.0005.
        if (t <= 0 || t >= 1) return t;
        constexpr float kPeriod = 0.3f;
        return -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1 - kPeriod / 4) * 2 * kPi / kPeriod);
    },
    [](float t) {
        constexpr float kOvershoot = 1.70158f;  // a tenth of the way
        return t * t * ((kOvershoot + 1) * t - kOvershoot);
    },
    [](float t) {
        // Four arcs, seen from their end.
        constexpr float kWidth = 2.75f;
        float u = (1 - t) * kWidth;
        float middle = u < 1 ? 0 : u < 2 ? 1.5f : u < 2.5f ? 2.25f : 2.625f;
        float floor = u < 1 ? 0 : u < 2 ? 0.75f : u < 2.5f ? 0.9375f : 0.984375f;
        // At t = 0.5, u is 1.375, in the second arc: 1 - (0.125 * 0.125 + 0.75) is about 0.234.
        return 1 - ((u - middle) * (u - middle) + floor);
    },
};

}  // namespace

float Evaluate(Ease ease, float time) {
    if (ease == Ease::Linear) return time;
    int number = static_cast<int>(ease);
    constexpr int kFirst = static_cast<int>(Ease::InSine);
    if (number < kFirst || number >= kFirst + 3 * static_cast<int>(std::size(kFamilies)))
        number = static_cast<int>(Ease::OutQuad);
    // InOutQuad is 7 and InSine 2: 5 / 3 picks the second family, 5 % 3 the InOut form.
    In in = kFamilies[(number - kFirst) / 3];
    switch ((number - kFirst) % 3) {
        case 0:
            return in(time);
        case 1:
            return 1 - in(1 - time);
        default:
            return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
    }
}

}  // namespace engine
