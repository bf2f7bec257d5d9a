#include "app/terminal_view.h"

#include <poll.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <utility>

#include "app/window_text.h"
#include "audio_fx/sound_manager.h"
#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/engine/input.h"
#include "platform/engine/loop.h"
#include "platform/script/script_state.h"
#include "platform/services/edit_plugin.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "screens/loading_ctl.h"
#include "screens/loading_view.h"
#include "ui/api/ui_util.h"
#include "ui/input/on_click_handle.h"
#include "ui/text/native_edit_box.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Time;

constexpr int kBarWidth = 40;
constexpr int kWidest = 80;  // longer lines are hard to read
constexpr double kPressedSeconds = 0.4;
constexpr const char* kStages[] = {"getting ready", "calling the server", "fetching what is new",
                                   "coming in"};

TerminalView* s_view = nullptr;
std::optional<termios> s_terminal;  // as it was
std::atomic<bool> s_is_changed{false};

constexpr char kHideCursor[] = "\033[?25l", kShowCursor[] = "\033[?25h";

void Write(const std::string& text) {
    std::fwrite(text.data(), 1, text.size(), stderr);
    std::fflush(stderr);
}

// Who writes to a terminal that belongs to other processes now spoils their screen, or is stopped.
bool IsInFront(int terminal) {
    return tcgetpgrp(terminal) == getpgrp();
}

// The windows that are open, the uppermost last.
std::vector<SceneObject*> OpenWindows() {
    std::vector<std::pair<float, SceneObject*>> windows;
    if (!WindowManager::Root()) return {};
    for (engine::Transform* child : WindowManager::Root()->Children()) {
        if (!child->Owner().IsActive() || WindowManager::GetWindowName(child).empty()) continue;
        const engine::Camera* camera = UICameraManeger::GetInstance().GetUICameraByTrans(child);
        windows.emplace_back(camera ? camera->depth : 0, &child->Owner());
    }
    std::ranges::stable_sort(windows, {}, &std::pair<float, SceneObject*>::first);
    std::vector<SceneObject*> sorted;
    for (const auto& [depth, window] : windows)
        sorted.push_back(window);
    return sorted;
}

// Whether keys are letters now, for an input or for a text field of the device.
bool IsTyping() {
    const SceneObject* selected = engine::UICamera::SelectedObject();
    const auto* input = selected ? selected->Get<engine::UIInput>() : nullptr;
    return engine::EditPlugin::Get().IsTyping() || (input && !input->edit_box);
}

}  // namespace

struct TerminalView::Log {
    explicit Log(const std::string& path) : file(std::fopen(path.c_str(), "w")) {
        tap = engine::Log::AddTap([this](engine::LogLevel level, std::string_view text) {
            if (level == engine::LogLevel::Exception) is_disturbed = true;
            if (!file) return;
            std::fprintf(file, "%d %.*s\n", static_cast<int>(level), static_cast<int>(text.size()),
                         text.data());
            std::fflush(file);
        });
        engine::Log::SetPrinted(engine::LogLevel::Exception);
    }
    ~Log() {
        engine::Log::RemoveTap(tap);
        if (file) std::fclose(file);
    }
    std::FILE* file;
    int tap;
    std::atomic<bool> is_disturbed{false};  // something was printed below the picture
};

TerminalView::TerminalView() {
    s_view = this;
    const char* kind = std::getenv("TERM");
    m_is_terminal = isatty(STDERR_FILENO) != 0 && kind && std::string_view(kind) != "dumb";
    const char* no_colour = std::getenv("NO_COLOR");
    m_is_coloured = !no_colour || !*no_colour;
    m_log = std::make_unique<Log>(engine::Device::Facts()->persistent_folder + "/client.log");
    engine::ScriptState::BeforePrint = [] {
        if (s_view) s_view->MakeRoom();
    };
    engine::Loop::At(engine::Loop::Stage::Draw, [] {
        if (s_view) s_view->Draw();
    });
    OnClickHandle::onHandled.Add([](engine::Transform* button) {
        if (!s_view) return;
        s_view->m_pressed = &button->Owner();
        s_view->m_pressed_until = Time::UnscaledNow() + kPressedSeconds;
        s_view->m_next = 0;
    });
}

TerminalView::~TerminalView() {
    Restore();
    engine::ScriptState::BeforePrint = nullptr;
    s_view = nullptr;
}

void TerminalView::TakeTerminal() {
    termios keys{};
    m_reads_keys = IsInFront(STDIN_FILENO) && tcgetattr(STDIN_FILENO, &keys) == 0;
    if (m_reads_keys && !s_terminal) s_terminal = keys;
    s_is_changed = true;
    if (m_reads_keys) {
        keys.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO);
        tcsetattr(STDIN_FILENO, TCSANOW, &keys);
    }
    Write(kHideCursor);
    Leave();
}

void TerminalView::Restore() {
    if (!s_is_changed.exchange(false)) return;
    if (s_terminal && IsInFront(STDIN_FILENO)) tcsetattr(STDIN_FILENO, TCSANOW, &*s_terminal);
    [[maybe_unused]] const auto written = write(STDERR_FILENO, kShowCursor, sizeof kShowCursor - 1);
}

void TerminalView::MakeRoom() {
    // Once given back, the lines above are the shell's.
    if (!m_shown.empty() && s_is_changed) Write("\033[" + std::to_string(m_shown.size()) + "F\033[J");
    Leave();
    m_next = 0;
}

std::string TerminalView::Dimmed(const std::string& text) const {
    return m_is_coloured ? "\033[2m" + text + "\033[0m" : text;
}

void TerminalView::Draw() {
    if (m_is_terminal) {
        // The terminal doesn't steer this session: there is no foreground to hand over.
        if (tcgetpgrp(STDERR_FILENO) != -1 && !IsInFront(STDERR_FILENO)) return;
        if (!s_is_changed) TakeTerminal();
    }
    ReadKeys();
    std::vector<SceneObject*> windows = OpenWindows();
    if (windows != m_windows) {
        // A window that opens is filled by the end of its first frame; the next one shows it.
        m_windows = std::move(windows);
        m_next = 0;
        return;
    }
    if (Time::UnscaledNow() < m_next) return;
    m_next = Time::UnscaledNow() + 0.1;
    if (!m_is_terminal) return Tell();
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
    const int width = std::min(kBarWidth, m_columns - 34);
    std::string bar = "  ";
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

// What plays, and what the player can do.
std::string TerminalView::Footer() const {
    std::string line = "  ";
    const engine::AudioSource* track = SoundManager::CurrentBG();
    if (track && track->clip && track->Volume() > 0) {
        std::string name = track->clip->name;
        std::ranges::replace(name, '_', ' ');
        line += "♪ " + name + "    ";
    }
    if (IsTyping())
        line += "type; Enter leaves the field";
    else if (!m_touchables.empty())
        line += "number keys press buttons, Ctrl-C leaves";
    return ColumnsOf(line) < m_columns ? Dimmed(line) : "";
}

std::vector<std::string> TerminalView::Picture() {
    std::vector<std::string> lines = Start();
    const bool is_starting = !lines.empty();
    m_touchables.clear();
    WindowText::Style style;
    style.columns = std::max(m_columns - 6, 1);
    style.is_coloured = m_is_coloured;
    if (Time::UnscaledNow() < m_pressed_until) style.pressed = m_pressed.Get();
    for (SceneObject* window : m_windows) {
        if (window->Get<LoadingView>()) continue;
        // Touches reach the uppermost window first, and so do the keys.
        style.first_key = m_reads_keys && window == m_windows.back() ? 1 : 0;
        const WindowText text(*window, style);
        if (style.first_key > 0) m_touchables = text.touchables;
        lines.emplace_back();
        for (const std::string& line : Framed(text.lines, style))
            lines.push_back(" " + line);
    }
    if (m_windows.size() > (is_starting ? 1 : 0)) lines.push_back(Footer());
    const size_t room = static_cast<size_t>(std::max(m_rows - 1, 1));
    if (lines.size() > room) lines.erase(lines.begin(), lines.end() - static_cast<std::ptrdiff_t>(room));
    for (std::string& line : lines)
        line = FirstColumns(line, m_columns);
    return lines;
}

void TerminalView::Show(std::vector<std::string> lines) {
    if (m_log->is_disturbed.exchange(false)) Leave();
    if (lines == m_shown || lines.empty()) return;
    std::string text = m_shown.empty() ? "" : "\033[" + std::to_string(m_shown.size()) + "F";
    for (const std::string& line : lines)
        text += line + "\033[K\n";
    Write(text + "\033[J");
    m_shown = std::move(lines);
}

void TerminalView::Leave() {
    m_shown.clear();
}

// For files and pipes: how the start goes on, each window when it opens, and later what is new in it.
void TerminalView::Tell() {
    std::map<std::string, std::vector<std::string>> windows;
    for (SceneObject* window : m_windows) {
        const std::string name = WindowManager::GetWindowName(&window->GetTransform());
        std::vector<std::string>& lines = windows[name];
        const auto before = m_told.find(name);
        if (window->Get<LoadingView>()) {
            lines = {kStages[static_cast<int>(LoadingCtl::Stage())]};
        } else {
            lines = WindowText(*window, {}).lines;
            if (before == m_told.end()) Write("\n" + name + "\n");
        }
        for (const std::string& line : lines) {
            const bool is_known = before != m_told.end() && std::ranges::count(before->second, line) > 0;
            if (!is_known && !line.empty()) Write("  " + line.substr(line.find_first_not_of(' ')) + "\n");
        }
    }
    m_told = std::move(windows);
}

void TerminalView::ReadKeys() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    while (m_reads_keys && poll(&input, 1, 0) > 0) {
        char key = 0;
        if (read(STDIN_FILENO, &key, 1) != 1)
            m_reads_keys = false;  // the terminal is gone
        else
            m_keys += key;
    }
    // Pasted text comes at once, but what a key does is only there in the next frame.
    // So they wait for a touch to arrive and for a text field to open.
    if (Time::FrameCount() < m_next_key_frame || NativeEditBox::IsHandling()) return;
    const bool types = IsTyping();
    const size_t end = types ? m_keys.find_first_of("\t\n") : 0;
    if (end > 0) {
        std::string text = m_keys.substr(0, end);
        std::ranges::replace(text, '\177', '\b');
        if (!text.empty()) engine::Input::Type(text);
        m_keys.erase(0, end);
    } else if (!m_keys.empty()) {
        const char key = m_keys.front();
        m_keys.erase(0, 1);
        if (engine::EditPlugin::Get().IsTyping())
            engine::Input::Type("\n");
        else if (types)
            engine::UICamera::Select(nullptr);
        else if (key >= '1' && key <= '9')
            Touch(static_cast<size_t>(key - '1'));
    }
}

void TerminalView::Touch(size_t number) {
    SceneObject* target = number < m_touchables.size() ? m_touchables[number].Get() : nullptr;
    const auto* camera =
        target ? UICameraManeger::GetInstance().GetUICameraByTrans(&target->GetTransform()) : nullptr;
    if (!camera) return;
    const engine::Vector3 place = camera->WorldToScreen(target->GetTransform().Position());
    engine::Input::Release(engine::Input::Press({place.x, place.y}));
    constexpr int kTouchFrames = 4;
    m_next_key_frame = Time::FrameCount() + kTouchFrames;
}

}  // namespace game
