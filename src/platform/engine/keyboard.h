#pragma once

#include <string_view>

namespace engine {

// Keys by name: "a", "return", "space", "left ctrl", "left cmd" … Reports come from the window, a replay or a
// test, and take effect with the next frame.
class Keyboard {
  public:
    static bool IsDown(std::string_view key);
    static bool WentDown(std::string_view key);  // in this frame

    static void Press(std::string_view key);
    static void Release(std::string_view key);

    static void Clear();       // for Input
    static void BeginFrame();  // for Input
};

}  // namespace engine
