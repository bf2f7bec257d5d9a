#pragma once

namespace engine {

// How a change spreads over its time. Scripts pass the numbers.
enum class Ease {
    Unset = 0,  // as OutQuad
    Linear = 1,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
};

// The progress at a time, both from 0 to 1; elastic and back go beyond on the way. Unknown numbers are Unset.
float Evaluate(Ease ease, float time);

}  // namespace engine
