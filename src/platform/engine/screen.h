#pragma once

#include "platform/engine/math.h"

namespace engine {

// The window's surface in pixels, from the lower left corner.
class Screen {
  public:
    static int Width();
    static int Height();
    static Vector2 Size() { return {static_cast<float>(Width()), static_cast<float>(Height())}; }
    static void SetResolution(int width, int height, bool full_screen);

    // Whether the device may dim and lock itself while the client runs.
    static bool MaySleep() { return s_may_sleep; }
    static void SetMaySleep(bool may_sleep) { s_may_sleep = may_sleep; }

    // The ways up that the screen may turn to by itself.
    struct Rotation {
        bool portrait = false;
        bool portrait_upside_down = false;
        bool landscape_left = false;
        bool landscape_right = false;
    };
    static inline Rotation rotation{true, true, true, true};

  private:
    static inline bool s_may_sleep = true;
};

}  // namespace engine
