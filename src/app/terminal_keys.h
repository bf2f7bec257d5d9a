#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/window_text.h"

namespace game {

// Keys of a terminal as what the player does: numbers touch what has them, and in a text field all keys are
// letters. A number is taken at once when no longer one begins with it, else with Enter or its next digit.
class TerminalKeys {
  public:
    // Whether keys come from the terminal that started the game, as long as it is there.
    void Listen(bool listen) { m_listens = listen; }
    bool IsListening() const { return m_listens; }

    // What was pressed since the last frame.
    std::string Read();
    // Every frame: each key waits until what the one before it does is there.
    void Use(std::string_view pressed, const std::vector<Touchable>& touchables);
    // The digits of a number that is not complete; 0 for none.
    size_t Begun() const { return m_number; }
    void Forget() { m_number = 0; }

    static bool IsTyping();

  private:
    void Type();
    void Press(char key, const std::vector<Touchable>& touchables);
    void Touch(const Touchable& target);
    bool IsDragging();

    bool m_listens = false;
    std::string m_keys;  // pressed and not yet used
    int m_next_key_frame = 0;
    size_t m_number = 0;

    // The simulated drag of a scroll key.
    struct Drag {
        int finger = 0;
        engine::Vector2 start, way;
        int frame = 0;  // from 1 on
    };
    Drag m_drag;
};

}  // namespace game
