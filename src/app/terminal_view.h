#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "app/terminal_keys.h"
#include "app/window_text.h"
#include "platform/engine/scene_object.h"

namespace game {

// Shows the game in a terminal, where number keys press its buttons: a bar while it starts, then its windows
// and what tools draw over them. Everything goes to standard error; the log goes to a file meanwhile. Where
// nothing can be written over, it tells what changes, line by line.
class TerminalView {
  public:
    TerminalView();
    ~TerminalView();
    TerminalView(const TerminalView&) = delete;
    TerminalView& operator=(const TerminalView&) = delete;

    // Gives the terminal back as it was, also from a signal handler. The next picture takes it again.
    static void Restore();
    // No picture follows: what is printed now is the last thing to be read.
    static void End();

  private:
    struct Log;
    void Draw();
    void TakeTerminal();
    void MakeRoom();  // for what is printed: the next picture stands below it
    void MakeRoomForError();
    std::string Dimmed(const std::string& text) const;
    std::vector<std::string> Picture();
    std::vector<std::string> Start();
    // The windows that are open and the tools, with numbers for all that can be touched.
    std::vector<WindowText> Texts(WindowText::Style style);
    std::string Footer() const;
    void Show(std::vector<std::string> lines);
    void Tell();
    void Leave();  // what stands there stays, and the next picture begins below

    bool m_is_terminal = false;
    bool m_can_redraw = false;
    bool m_is_coloured = true;
    TerminalKeys m_keys;
    int m_columns = 80, m_rows = 24;
    double m_next = 0;
    double m_small_until = 0;  // the picture leaves room for an error above it
    bool m_has_ended = false;
    std::vector<std::string> m_shown;
    std::vector<Touchable> m_touchables;
    bool m_has_told_keys = false;
    std::vector<engine::SceneObject*> m_windows;  // as they are now, the uppermost last
    engine::Ref<engine::SceneObject> m_pressed;
    double m_pressed_until = 0;
    static constexpr double kSaid = -1;
    // Each line, and since when it has been waiting to be printed.
    using Told = std::map<std::string, double>;
    std::map<std::string, Told> m_told;  // by window
    std::unique_ptr<Log> m_log;
};

}  // namespace game
