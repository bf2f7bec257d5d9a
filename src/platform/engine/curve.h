#pragma once

#include <vector>

namespace engine {

template <class T>
class Class;

struct CurveKey {
    float time = 0;
    float value = 0;
    float inTangent = 0;  // slope on the way to the key
    float outTangent = 0;
    friend bool operator==(const CurveKey&, const CurveKey&) = default;
};

// A value over time, smooth between its keys and still outside them. Without keys it is 0.
struct AnimationCurve {
    std::vector<CurveKey> keys;  // in order of time

    static AnimationCurve Linear(float from_time, float from, float to_time, float to);

    float Evaluate(float time) const;
    void AddKey(const CurveKey& key);  // replaces the one at the same time
};

void Describe(Class<CurveKey>& c);
void Describe(Class<AnimationCurve>& c);

}  // namespace engine
