#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace game {

// Lets somebody at a terminal watch the game: a bar while it starts, then what its windows say. Everything
// goes to standard error; the log goes to a file meanwhile.
class TerminalView {
  public:
    explicit TerminalView(bool on);
    ~TerminalView();
    TerminalView(const TerminalView&) = delete;
    TerminalView& operator=(const TerminalView&) = delete;

  private:
    struct Log;
    void Draw();
    void DrawBar();
    void DrawWindows();
    void EndBar();

    bool m_on;
    bool m_is_terminal = false;
    double m_next = 0;
    std::string m_bar;
    std::map<std::string, std::vector<std::string>> m_windows;
    std::string m_last_drawn;  // the window whose text stands at the end of the terminal
    std::unique_ptr<Log> m_log;
};

}  // namespace game
