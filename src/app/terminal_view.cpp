#include "app/terminal_view.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <mutex>

#include "platform/engine/clock.h"
#include "platform/engine/device.h"
#include "platform/engine/log.h"
#include "platform/engine/loop.h"
#include "platform/script/script_state.h"
#include "platform/toolkit/ui_label.h"
#include "screens/loading_view.h"
#include "ui/window_manager.h"

namespace game {
namespace {

constexpr int kBarWidth = 36;

TerminalView* s_view = nullptr;

// What a window says, from top to bottom.
std::vector<std::string> TextsOf(const engine::SceneObject& window) {
    std::vector<std::pair<float, std::string>> lines;
    for (engine::UILabel* label : window.GetAllBelow<engine::UILabel>())
        if (!label->Text().empty()) lines.emplace_back(-label->GetTransform().Position().y, label->Text());
    std::stable_sort(lines.begin(), lines.end(), [](const auto& a, const auto& b) { return a.first < b.first - 1e-4f; });
    std::vector<std::string> texts;
    for (auto& [height, text] : lines) texts.push_back(std::move(text));
    return texts;
}

}  // namespace

struct TerminalView::Log {
    explicit Log(const std::string& path) : file(std::fopen(path.c_str(), "w")) {
        tap = engine::Log::AddTap([this](engine::LogLevel level, std::string_view text) {
            if (!file) return;
            std::fprintf(file, "%d %.*s\n", static_cast<int>(level), static_cast<int>(text.size()), text.data());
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
};

TerminalView::TerminalView(bool on) : m_on(on) {
    if (!on) return;
    s_view = this;
    m_is_terminal = isatty(STDERR_FILENO) != 0;
    m_log = std::make_unique<Log>(engine::Device::Facts()->persistent_folder + "/client.log");
    engine::ScriptState::BeforePrint = [] {
        if (s_view) s_view->EndBar();
    };
    engine::Loop::At(engine::Loop::Stage::Draw, [] {
        if (s_view) s_view->Draw();
    });
}

TerminalView::~TerminalView() {
    if (!m_on) return;
    EndBar();
    engine::ScriptState::BeforePrint = nullptr;
    s_view = nullptr;
}

void TerminalView::Draw() {
    if (engine::Time::UnscaledNow() < m_next) return;
    m_next = engine::Time::UnscaledNow() + 0.1;
    DrawBar();
    DrawWindows();
}

void TerminalView::DrawBar() {
    engine::Transform* window = WindowManager::GetPluginTrans("Loading", false);
    auto* loading = window && window->Owner().IsActive() ? window->Owner().Get<LoadingView>() : nullptr;
    if (!loading) {
        if (!m_bar.empty()) EndBar();
        return;
    }
    const int percent = static_cast<int>(loading->Progress() * 100 + 0.5f);
    std::string bar = "  [";
    for (int i = 0; i < kBarWidth; ++i) bar += i * 100 < percent * kBarWidth ? "█" : "·";
    bar += "] " + std::to_string(percent) + " %  " + loading->DownloadText();
    if (bar == m_bar) return;
    // Where nothing can be written over, every step would be a line of its own.
    if (m_is_terminal) std::fprintf(stderr, "\r\033[K%s", bar.c_str());
    else if (m_bar.empty()) std::fprintf(stderr, "  starting\n");
    m_bar = bar;
}

void TerminalView::EndBar() {
    m_last_drawn.clear();
    if (m_is_terminal && !m_bar.empty()) std::fputc('\n', stderr);
    m_bar.clear();
}

void TerminalView::DrawWindows() {
    if (!WindowManager::Root()) return;
    std::map<std::string, std::vector<std::string>> windows;
    for (engine::Transform* child : WindowManager::Root()->Children()) {
        const std::string name = WindowManager::GetWindowName(child);
        if (name.empty() || name == "Loading" || !child->Owner().IsActive()) continue;
        windows[name] = TextsOf(child->Owner());
        auto known = m_windows.find(name);
        if (known != m_windows.end() && known->second == windows[name]) continue;
        if (m_is_terminal && m_last_drawn == name && known != m_windows.end()) {
            // Written over where it stands, title and blank line too.
            std::fprintf(stderr, "\033[%zuF\033[J", known->second.size() + 2);
        } else {
            EndBar();
        }
        m_last_drawn = name;
        std::fprintf(stderr, "\n  ── %s ──\n", name.c_str());
        for (const std::string& text : windows[name]) std::fprintf(stderr, "  %s\n", text.c_str());
    }
    m_windows = std::move(windows);
}

}  // namespace game
