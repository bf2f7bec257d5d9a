#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/math.h"

namespace engine {

// A finger on the screen, in pixels from the lower left corner. One that has ended is still there in the
// frame of its end.
struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Cancelled };

    int id = 0;  // the lowest that no other touch has
    Phase phase = Phase::Began;
    Vector2 position;
    Vector2 delta;     // since the last frame
    int tapCount = 1;  // taps in a row at the same place

    bool IsOver() const { return phase == Phase::Ended || phase == Phase::Cancelled; }
};

// What the player does. Reports come from the window, a replay or a test, and take effect with the next
// frame; a touch never begins and ends in the same one.
class Input {
  public:
    static const std::vector<Touch>& Touches();

    static int Press(Vector2 position);  // the id of the touch
    static void Move(int id, Vector2 position);
    static void Release(int id);
    static void Cancel(int id);  // the system took it away

    // What was typed since the last frame; '\b' takes a character back, '\n' ends the entry.
    static const std::string& TypedText();
    static void Type(std::string_view text);

    // Between tests: no touch is under way, and none was.
    static void Clear();

    // For the frame loop.
    static void BeginFrame();
};

}  // namespace engine
