/*
 * Shows the open windows as text on standard error, driven once a frame by the Draw stage of the
 * engine's loop. Draw takes the terminal if needed, uses the keys, and then has either Picture and
 * Show rewrite the last picture in place or Tell print changed lines. m_shown is the picture that
 * stands on the screen, and its line count tells how far up the cursor must go; so whatever else
 * prints has to go through MakeRoom or be followed by Leave. The saved terminal settings are
 * globals, since Restore must work without a view.
 */
#include "app/terminal_view.h"

#include <fcntl.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <utility>

#include "audio_fx/sound_manager.h"
#include "platform/engine/camera.h"
#include "platform/engine/loop.h"
#include "platform/script/script_state.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/system/terminal_write.h"
#include "screens/loading_ctl.h"
#include "screens/loading_view.h"
#include "ui/api/ui_util.h"
#include "ui/input/on_click_handle.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Time;

constexpr int kBarWidth = 40;
constexpr int kWidest = 80;  // longer lines are hard to read
constexpr double kPressedSeconds = 0.4;
constexpr double kErrorSeconds = 5;
// Indexed by LoadingCtl::Stage(), so the order and number of these texts must match its values.
constexpr const char* kStages[] = {"getting ready", "calling the server", "fetching what is new",
                                   "coming in"};

// The hooks and the click handler reach the view through this pointer. Some of them stay
// registered after the view is gone, and then find null and do nothing.
TerminalView* s_view = nullptr;
// Filled only once, before the first change. A later taking must not overwrite it, or it could
// save settings that are already altered.
std::optional<termios> s_terminal;  // as it was
// True from TakeTerminal until Restore. It makes a second Restore do nothing and tells Draw to
// take the terminal again.
std::atomic<bool> s_is_changed{false};
// Stays true once the cursor has been hidden, so that Restore knows whether to show it.
std::atomic<bool> s_is_redrawn{false};

constexpr char kHideCursor[] = "\033[?25l", kShowCursor[] = "\033[?25h";

// Flushes at once, so that no escape codes linger in the buffer when Restore writes straight to
// the descriptor.
void Write(const std::string& text) {
    const engine::TerminalWrite write;
    std::fwrite(text.data(), 1, text.size(), stderr);
    std::fflush(stderr);
}

// Writing to a terminal that belongs to other processes now would spoil their screen, or stop this one.
bool IsInFront(int terminal) {
    // For a descriptor that is no terminal tcgetpgrp gives -1, which is no process group, so the
    // answer is false.
    return tcgetpgrp(terminal) == getpgrp();
}

// The windows that are open, the uppermost last.
std::vector<SceneObject*> OpenWindows() {
    std::vector<std::pair<float, SceneObject*>> windows;
    if (!WindowManager::Root()) return {};
    for (engine::Transform* child : WindowManager::Root()->Children()) {
        if (!child->Owner().IsActive() || WindowManager::GetWindowName(child).empty()) continue;
        const engine::Camera* camera = UICameraManeger::GetInstance().GetUICameraByTrans(child);
        // A window without a camera of its own counts as depth 0.
        windows.emplace_back(camera ? camera->depth : 0, &child->Owner());
    }
    // Windows of equal depth keep the order of their parent's children. Sorting by depth alone
    // also keeps the pointers out of the comparison.
    std::ranges::stable_sort(windows, {}, &std::pair<float, SceneObject*>::first);
    std::vector<SceneObject*> sorted;
    for (const auto& [depth, window] : windows)
        sorted.push_back(window);
    return sorted;
}

// A small terminal shows windows without what only keeps their parts apart.
void Tighten(std::vector<WindowText>& texts, size_t room) {
    constexpr size_t kAround = 3;  // a frame, and an empty line above it
    size_t lines = 0;
    for (const WindowText& text : texts)
        lines += text.lines.size() + kAround;
    // Two texts of 10 and 8 lines count as 13 + 11 = 24. That is more than the 23 lines of room in
    // a terminal of 24 rows, so all texts lose their empty lines.
    if (lines > room)
        for (WindowText& text : texts)
            std::erase(text.lines, "");
}

}  // namespace

// Copies the log to a file through a tap that holds a pointer to this object. It must therefore
// stay at one address, which the view's unique_ptr ensures.
struct TerminalView::Log {
    // Readable by its owner only, since it records what the player does.
    static std::FILE* Open(const std::string& path) {
        const int log = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
        if (log < 0) return nullptr;
        // The mode passed to open counts only for a file that is created; this also narrows one
        // left from an earlier run.
        fchmod(log, 0600);
        return fdopen(log, "w");
    }
    explicit Log(const std::string& name) : path(name), file(Open(path)) {
        tap = engine::Log::AddTap([this](engine::LogLevel level, std::string_view text) {
            if (engine::Log::IsRepetition()) return;
            // Noted before the check for a file, since an exception spoils the picture even when
            // no log file could be opened.
            if (level == engine::LogLevel::Exception) is_disturbed = true;
            if (!file) return;
            // fprintf gives a negative number when it fails, which must not lower the size.
            size += std::max(0, std::fprintf(file, "%d %.*s\n", static_cast<int>(level),
                                             static_cast<int>(text.size()), text.data()));
            // Flushed line by line, so that the log is complete up to the last message if the
            // process dies.
            std::fflush(file);
            if (size >= kLongest) BeginAnew();
        });
        engine::Log::SetPrinted(engine::LogLevel::Exception);
    }
    ~Log() {
        // The tap goes first, since a message that came after fclose would be written to a closed
        // file.
        engine::Log::RemoveTap(tap);
        if (file) std::fclose(file);
    }
    // Needs an open file. The rename replaces an older ".before", so at most two files remain,
    // each little longer than kLongest. If the new one can't be opened, file is null and the tap
    // stops writing.
    void BeginAnew() {
        std::fclose(file);
        std::rename(path.c_str(), (path + ".before").c_str());
        file = Open(path);
        size = 0;
    }
    static constexpr int kLongest = 50'000'000;  // what a day without the game server would fill many times
    std::string path;
    std::FILE* file;
    int size = 0;
    int tap;
    std::atomic<bool> is_disturbed{false};  // something was printed below the picture
};

TerminalView::TerminalView() {
    s_view = this;
    const char* kind = std::getenv("TERM");
    m_is_terminal = isatty(STDERR_FILENO) != 0;
    // Without TERM, or with "dumb", cursor movements can't be relied on, and Tell prints lines
    // instead.
    m_can_redraw = m_is_terminal && kind && std::string_view(kind) != "dumb";
    const char* no_colour = std::getenv("NO_COLOR");
    // NO_COLOR turns colours off only when it is set to something; set but empty, it counts as not
    // set.
    m_is_coloured = !no_colour || !*no_colour;
    m_log = std::make_unique<Log>(engine::Device::Facts()->persistent_folder + "/client.log");
    engine::ScriptState::BeforeExit = Restore;
    engine::ScriptState::BeforePrint = [] {
        if (s_view) s_view->MakeRoom();
    };
    engine::Log::BeforePrint = [] {
        if (s_view) s_view->MakeRoomForError();
    };
    engine::Loop::At(engine::Loop::Stage::Draw, [] {
        if (s_view) s_view->Draw();
    });
    OnClickHandle::onHandled.Add([](engine::Transform* button) {
        if (!s_view) return;
        s_view->m_pressed = &button->Owner();
        s_view->m_pressed_until = Time::UnscaledNow() + kPressedSeconds;
        // Makes the picture due in the next frame, so that the pressed button is marked without
        // waiting out the rest of a tenth of a second.
        s_view->m_next = 0;
    });
}

// BeforeExit may stay set: Restore is static and does nothing once the terminal has been given
// back.
TerminalView::~TerminalView() {
    Restore();
    engine::ScriptState::BeforePrint = nullptr;
    engine::Log::BeforePrint = nullptr;
    s_view = nullptr;
}

void TerminalView::TakeTerminal() {
    termios keys{};
    // Standard input must be a terminal that this process group owns. With a pipe or in the
    // background no keys are read and the buttons get no numbers.
    m_keys.Listen(IsInFront(STDIN_FILENO) && tcgetattr(STDIN_FILENO, &keys) == 0);
    if (m_keys.IsListening() && !s_terminal) s_terminal = keys;
    // Set before the settings change, so that a signal arriving in between still finds something
    // to restore.
    s_is_changed = true;
    if (!m_can_redraw) return;
    if (m_keys.IsListening()) {
        // Without ICANON keys arrive without waiting for Enter, and without ECHO they don't appear
        // in the picture. ISIG is untouched, so Ctrl-C still sends its signal.
        keys.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO);
        tcsetattr(STDIN_FILENO, TCSANOW, &keys);
    }
    s_is_redrawn = true;
    Write(kHideCursor);
    Leave();
}

void TerminalView::Restore() {
    if (!s_is_changed.exchange(false)) return;
    // From the background this call would stop the process with SIGTTOU.
    if (s_terminal && IsInFront(STDIN_FILENO)) tcsetattr(STDIN_FILENO, TCSANOW, &*s_terminal);
    if (!s_is_redrawn) return;
    // Uses write because stdio isn't allowed in a signal handler. The size leaves out the
    // terminating zero.
    [[maybe_unused]] const auto written = write(STDERR_FILENO, kShowCursor, sizeof kShowCursor - 1);
}

// For a picture of 12 lines this goes up to the start of its first line and clears everything from
// there down, so that the printed text takes its place.
void TerminalView::MakeRoom() {
    // Once given back, the lines above are the shell's.
    if (!m_shown.empty() && s_is_changed) Write("\033[" + std::to_string(m_shown.size()) + "F\033[J");
    Leave();
    m_next = 0;
}

// Until the time is over, Picture uses only half the rows, and the error above it stays in sight.
void TerminalView::MakeRoomForError() {
    MakeRoom();
    m_small_until = Time::UnscaledNow() + kErrorSeconds;
}

void TerminalView::End() {
    if (!s_view) return;
    s_view->MakeRoom();
    s_view->m_has_ended = true;
}

std::string TerminalView::Dimmed(const std::string& text) const {
    return m_is_coloured ? "\033[2m" + text + "\033[0m" : text;
}

void TerminalView::Draw() {
    if (m_has_ended) return;
    if (m_is_terminal) {
        // The terminal doesn't steer this session: there is no foreground to hand over.
        if (tcgetpgrp(STDERR_FILENO) != -1 && !IsInFront(STDERR_FILENO)) return;
        // Happens in the first frame and again after each Restore, such as when the process comes
        // back to the foreground.
        if (!s_is_changed) TakeTerminal();
    }
    // Keys are used in every frame, not just when a picture is due. The touchables are those
    // numbered by the last picture, so a number means what the player saw.
    m_keys.Use(m_keys.Read(), m_touchables);
    std::vector<SceneObject*> windows = OpenWindows();
    if (windows != m_windows) {
        // A window that opens is filled by the end of its first frame; the next one shows it.
        m_windows = std::move(windows);
        // The numbers are about to be given out anew, so a half-typed one would touch something
        // else.
        m_keys.Forget();
        m_next = 0;
        return;
    }
    if (Time::UnscaledNow() < m_next) return;
    m_next = Time::UnscaledNow() + 0.1;
    if (!m_can_redraw) return Tell();
    winsize size{};
    const bool is_known = ioctl(STDERR_FILENO, TIOCGWINSZ, &size) == 0;
    const int columns = is_known && size.ws_col > 0 ? std::min<int>(size.ws_col, kWidest) : kWidest;
    if (columns != m_columns) Leave();  // the terminal has broken the lines anew
    m_columns = columns;
    m_rows = is_known && size.ws_row > 0 ? size.ws_row : 24;
    Show(Picture());
}

std::vector<std::string> TerminalView::Start() {
    const auto window =
        std::ranges::find_if(m_windows, [](SceneObject* item) { return item->Get<LoadingView>(); });
    if (window == m_windows.end()) return {};
    const auto* loading = (*window)->Get<LoadingView>();
    const int percent = static_cast<int>(loading->Progress() * 100 + 0.5f);
    // The 34 columns hold two spaces, 8 characters for the figure and the longest stage of 20,
    // with 4 to spare. 80 columns give a bar of 40 and 60 give 26; at 34 or fewer there is no bar.
    const int width = std::min(kBarWidth, m_columns - 34);
    std::string bar = "  ";
    // At 50 % and a width of 40, cells 0 to 19 are filled. At 1 % the first one already is.
    for (int i = 0; i < width; ++i)
        bar += i * 100 < percent * width ? "█" : "░";
    char number[16];
    std::snprintf(number, sizeof number, " %3d %%  ", percent);
    std::vector<std::string> lines{"", bar + number + kStages[static_cast<int>(LoadingCtl::Stage())]};
    const std::string download = loading->DownloadText();
    if (!download.empty()) lines.push_back("  " + download);
    const std::string info = UiUtil::GetLabel((*window)->GetTransform().Find("body/info_root/info_lb"));
    if (!info.empty() && ColumnsOf(info) < m_columns - 2) lines.push_back("  " + Dimmed(info));
    return lines;
}

// Entry i belongs to window i, and the last entry holds the tools. A loading window keeps an empty
// entry so that the indices still match.
std::vector<WindowText> TerminalView::Texts(WindowText::Style style) {
    std::vector<WindowText> texts(m_windows.size() + 1);
    m_touchables.clear();
    // Number n stands for m_touchables[n - 1]. If the uppermost window has three touchables, the
    // next text begins with 4. A first key of 0 means no numbers and stays 0.
    auto number = [&](WindowText& text, WindowText made) {
        text = std::move(made);
        m_touchables.insert(m_touchables.end(), text.touchables.begin(), text.touchables.end());
        if (style.first_key > 0) style.first_key = static_cast<int>(m_touchables.size()) + 1;
    };
    style.first_key = m_keys.IsListening() ? 1 : 0;
    // The first numbers are those of the uppermost window, and they stay when another one behind it changes.
    for (size_t i = m_windows.size(); i-- > 0;) {
        if (m_windows[i]->Get<LoadingView>()) continue;
        number(texts[i], WindowText(*m_windows[i], style));
        style.is_behind = true;
    }
    number(texts.back(), ToolText(style));
    return texts;
}

// What plays, and what the player can do.
std::string TerminalView::Footer() const {
    std::string line = "  ";
    const engine::AudioSource* track = SoundManager::CurrentBG();
    if (track && track->clip && track->Volume() > 0) {
        std::string name = track->clip->name;
        std::ranges::replace(name, '_', ' ');
        line += "♪ " + name + "    ";
    }
    if (TerminalKeys::IsTyping())
        line += "type; Enter leaves the field";
    else if (m_keys.Begun() > 0)
        line += std::to_string(m_keys.Begun()) + "_  its next digit, or Enter";
    else if (!m_touchables.empty())
        line += "number keys press buttons, Ctrl-C leaves";
    // A footer that doesn't fit is left out rather than cut, which leaves an empty line.
    return ColumnsOf(line) < m_columns ? Dimmed(line) : "";
}

std::vector<std::string> TerminalView::Picture() {
    std::vector<std::string> lines = Start();
    const bool is_starting = !lines.empty();
    WindowText::Style style;
    style.columns = std::max(m_columns - 6, 1);
    style.is_coloured = m_is_coloured;
    if (Time::UnscaledNow() < m_pressed_until) style.pressed = m_pressed.Get();
    std::vector<WindowText> texts = Texts(style);
    const int rows = Time::UnscaledNow() < m_small_until ? m_rows / 2 : m_rows;
    // One row stays free for the cursor, which stands below the picture after its last line break.
    // A picture as high as the terminal would scroll, and moving up would miss its first line.
    const size_t room = static_cast<size_t>(std::max(rows - 1, 1));
    Tighten(texts, room);
    for (size_t i = 0; i < m_windows.size(); ++i) {
        if (m_windows[i]->Get<LoadingView>()) continue;
        lines.emplace_back();
        for (const std::string& line : Framed(texts[i].lines, style))
            lines.push_back(" " + line);
    }
    for (const std::string& line : texts.back().lines)
        lines.push_back("  " + line);
    if (texts.back().has_marks) lines.push_back("  " + Dimmed("c holds Control or lets it go"));
    // While only the loading window is open and nothing can be touched, there is no footer.
    if (m_windows.size() > (is_starting ? 1 : 0) || !m_touchables.empty()) lines.push_back(Footer());
    // Cuts from the top, so the footer survives: of 30 lines in a room of 23 the first 7 go.
    if (lines.size() > room) lines.erase(lines.begin(), lines.end() - static_cast<std::ptrdiff_t>(room));
    // A line wider than the terminal would take two rows, and m_shown.size() would no longer be
    // the height of the picture.
    for (std::string& line : lines)
        line = FirstColumns(line, m_columns);
    return lines;
}

void TerminalView::Show(std::vector<std::string> lines) {
    // An exception was printed since the last picture, so moving up by the old height would
    // overwrite the message.
    if (m_log->is_disturbed.exchange(false)) Leave();
    if (lines == m_shown) return;
    std::string text = m_shown.empty() ? "" : "\033[" + std::to_string(m_shown.size()) + "F";
    // Each line is cleared to its end, since the old one may have been longer. The last code
    // clears the rows left over from a higher picture.
    for (const std::string& line : lines)
        text += line + "\033[K\n";
    Write(text + "\033[J");
    m_shown = std::move(lines);
}

void TerminalView::Leave() {
    // An empty m_shown also differs from any picture with lines, so the next one is written even
    // if nothing in it has changed.
    m_shown.clear();
}

// For files and pipes: how the start goes on, each window when it opens, and later what is new in it.
void TerminalView::Tell() {
    // A changed line is printed only once it has been stable for a moment, or animations would flood the
    // output.
    constexpr double kMoment = 0.4;
    const double now = Time::UnscaledNow();
    // Holds only what is there now and replaces m_told at the end. A line that disappears is
    // forgotten, and is told again if it comes back.
    std::map<std::string, Told> all;
    auto tell = [&](const std::string& name, const std::vector<std::string>& lines) {
        const auto before = m_told.find(name);
        for (const std::string& line : lines) {
            double since = now - kMoment;  // a new window is printed at once
            if (before != m_told.end()) {
                const auto known = before->second.find(line);
                since = known == before->second.end() ? now : known->second;
            }
            // A line first seen at 10.0 in a known window is printed by the first call from 10.4
            // on, then marked with kSaid. If it changes before that, the new text starts waiting
            // from its own time.
            if (since != kSaid && now - since >= kMoment) {
                const size_t start = line.find_first_not_of(' ');
                if (start != std::string::npos) Write("  " + line.substr(start) + "\n");
                since = kSaid;
            }
            all[name][line] = since;
        }
        // Creates the entry even without lines. Otherwise an empty window would count as new at
        // each call and its name would be printed again.
        all[name];
    };
    std::vector<WindowText> texts = Texts({});
    if (!m_touchables.empty() && !std::exchange(m_has_told_keys, true))
        Write("\nA number and Enter press a button.\n");
    for (size_t i = 0; i < m_windows.size(); ++i) {
        const std::string name = WindowManager::GetWindowName(&m_windows[i]->GetTransform());
        if (m_windows[i]->Get<LoadingView>()) {
            tell(name, {kStages[static_cast<int>(LoadingCtl::Stage())]});
            continue;
        }
        // m_told knows just the windows of the last call, so one that closes and opens again gets
        // its heading again.
        if (!m_told.contains(name)) Write("\n" + name + "\n");
        tell(name, texts[i].lines);
    }
    // The figures of tools change all the time.
    std::erase_if(texts.back().lines, [](const std::string& line) { return !line.starts_with('['); });
    // The tools have no window name and are kept under the empty one.
    tell("", texts.back().lines);
    m_told = std::move(all);
}

}  // namespace game
