#pragma once

#include "platform/engine/math.h"

namespace engine {

// A pointer with buttons and a wheel, in pixels from the lower left corner. Reports come from the window, a
// replay or a test, and take effect with the next frame; a button never goes down and up in the same one.
class Mouse {
  public:
    static constexpr int kButtons = 3;
    static constexpr int kFirstKey = 323;  // the key code of button 0; the others follow

    static Vector2 Position();
    static bool IsDown(int button);
    static bool WentDown(int button);  // in this frame
    static bool WentUp(int button);
    static float Wheel();  // turned since the last frame

    static void MoveTo(Vector2 position);
    static void Press(int button);
    static void Release(int button);
    static void Turn(float wheel);

    static void Clear();       // for Input
    static void BeginFrame();  // for Input
};

}  // namespace engine
