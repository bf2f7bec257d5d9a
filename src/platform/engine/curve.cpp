/*
 * Evaluates a curve through timed keys, flat before the first and after the last and cubic in
 * between. Evaluate finds its two keys by binary search, so keys has to stay sorted by time;
 * AddKey keeps that order, and code that sets keys directly must do so itself. The descriptions at
 * the end offer both types to scripts.
 */
#include "platform/engine/curve.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/class_builder.h"

namespace engine {
namespace {

bool Earlier(const CurveKey& key, float time) {
    return key.time < time;
}

}  // namespace

AnimationCurve AnimationCurve::Linear(float from_time, float from, float to_time, float to) {
    // from_time must lie before to_time: the slope divides by their distance, and the keys are
    // stored in this order.
    float slope = (to - from) / (to_time - from_time);
    return {{{from_time, from, slope, slope}, {to_time, to, slope, slope}}};
}

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    auto next = std::lower_bound(keys.begin(), keys.end(), time, Earlier);
    if (next == keys.begin()) return next->value;
    if (next == keys.end()) return keys.back().value;
    const CurveKey& a = *(next - 1);
    const CurveKey& b = *next;
    // An endless slope holds the value until the next key.
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;
    float span = b.time - a.time;
    float t = (time - a.time) / span;
    float t2 = t * t;
    float t3 = t2 * t;
    // Tangents are slopes per unit of time, so span scales them to t. Linear(0, 0, 2, 10) has
    // slope 5; at time 1, t is 0.5 and the terms give 0 + 1.25 + 5 - 1.25 = 5.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inTangent;
}

void AnimationCurve::AddKey(const CurveKey& key) {
    auto place = std::lower_bound(keys.begin(), keys.end(), key.time, Earlier);
    // A key at exactly the same time is replaced, so two neighbours never have a span of 0 between
    // them through AddKey.
    if (place != keys.end() && place->time == key.time)
        *place = key;
    else
        keys.insert(place, key);
}

void Describe(Class<CurveKey>& c) {
    c.Field("time", &CurveKey::time)
        .Field("value", &CurveKey::value)
        .Field("inTangent", &CurveKey::inTangent)
        .Field("outTangent", &CurveKey::outTangent)
        .ConstructorBy(
            [](float time, float value, float in, float out) {
                return CurveKey{time, value, in, out};
            },
            Defaults(0, 0))
        .ForScripts();
}

void Describe(Class<AnimationCurve>& c) {
    c.Field("keys", &AnimationCurve::keys)
        .Constructor<>()
        .Method("Evaluate", &AnimationCurve::Evaluate)
        .Method("AddKey", &AnimationCurve::AddKey)
        .ForScripts();
}

}  // namespace engine
