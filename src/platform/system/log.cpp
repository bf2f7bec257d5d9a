#include "platform/system/log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <utility>
#include <vector>

namespace engine {
namespace {

struct Taps {
    std::mutex lock;
    std::vector<std::pair<int, Log::Tap>> list;
    int next = 1;
};

Taps& AllTaps() {
    static Taps* taps = new Taps;  // outlives every static that may still log at exit
    return *taps;
}

std::atomic<LogLevel> s_printed{LogLevel::Info};

constexpr const char* kMarks[] = {"info ", "warn ", "error", "error"};

}  // namespace

void Log::Write(LogLevel level, std::string_view text) {
    if (level >= s_printed.load(std::memory_order_relaxed))
        std::fprintf(stderr, "[%s] %.*s\n", kMarks[static_cast<int>(level)], static_cast<int>(text.size()),
                     text.data());
    Taps& taps = AllTaps();
    std::lock_guard hold(taps.lock);
    for (auto& [id, tap] : taps.list)
        tap(level, text);
}

void Log::SetPrinted(LogLevel lowest) {
    s_printed = lowest;
}

int Log::AddTap(Tap tap) {
    Taps& taps = AllTaps();
    std::lock_guard hold(taps.lock);
    taps.list.emplace_back(taps.next, std::move(tap));
    return taps.next++;
}

void Log::RemoveTap(int id) {
    Taps& taps = AllTaps();
    std::lock_guard hold(taps.lock);
    std::erase_if(taps.list, [id](const auto& tap) { return tap.first == id; });
}

struct LogCapture::Lines {
    mutable std::mutex lock;
    std::vector<std::string> list;
};

LogCapture::LogCapture() : m_lines(std::make_shared<Lines>()) {
    m_tap = Log::AddTap([lines = m_lines](LogLevel, std::string_view text) {
        std::lock_guard hold(lines->lock);
        lines->list.emplace_back(text);
    });
}

LogCapture::~LogCapture() {
    Log::RemoveTap(m_tap);
}

int LogCapture::Count(std::string_view part) const {
    std::lock_guard hold(m_lines->lock);
    int count = 0;
    for (const std::string& line : m_lines->list)
        count += line.find(part) != std::string::npos;
    return count;
}

bool LogCapture::Contains(std::string_view part) const {
    return Count(part) > 0;
}

std::string LogCapture::Text() const {
    std::lock_guard hold(m_lines->lock);
    std::string text;
    for (const std::string& line : m_lines->list)
        text += line + "\n";
    return text;
}

}  // namespace engine
