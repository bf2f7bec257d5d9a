/*
 * Prints lines to standard error and hands every line to the registered taps, on the thread that
 * logs. Errors are first counted by their text; the count decides whether the line is printed, and
 * a flag per thread tells the taps about it. LogCapture is itself a tap, which gathers the texts
 * in a list under a lock of its own.
 */
#include "platform/system/log.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <functional>
#include <mutex>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/system/terminal_write.h"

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

// Counts how often each error text has recurred, at intervals below a second.
class Repetitions {
  public:
    size_t Count(std::string_view text) {
        const auto now = std::chrono::steady_clock::now();
        std::lock_guard hold(m_lock);
        // Bounds the memory; after this, every text counts from one again.
        if (m_errors.size() > kMostErrors) m_errors.clear();
        // The hash stands for the text, so texts with equal hashes share a count.
        Error& error = m_errors[std::hash<std::string_view>()(text)];
        // An error every half second keeps counting up, while one every two seconds starts at one
        // each time and is always new.
        if (now - error.last > std::chrono::seconds(1)) error.count = 0;
        error.last = now;
        return ++error.count;
    }

  private:
    static constexpr size_t kMostErrors = 1000;
    struct Error {
        std::chrono::steady_clock::time_point last;
        size_t count = 0;
    };
    std::mutex m_lock;
    std::unordered_map<size_t, Error> m_errors;
};

// The count must not be 0, which would loop forever. 100 shrinks to 1 and passes; 20 stops at 2
// and doesn't.
bool IsPowerOfTen(size_t count) {
    while (count % 10 == 0)
        count /= 10;
    return count == 1;
}

std::atomic<LogLevel> s_printed{LogLevel::Info};
thread_local bool s_repeats = false;

// Indexed by LogLevel, so the order must follow that enum.
constexpr const char* kMarks[] = {"info ", "warn ", "error", "error"};

}  // namespace

void Log::Write(LogLevel level, std::string_view text) {
    static auto* s_repetitions = new Repetitions;  // never destroyed: statics may log at exit
    const size_t count = level >= LogLevel::Error ? s_repetitions->Count(text) : 1;
    // Set before the taps run, since they ask for it through IsRepetition.
    s_repeats = !IsPowerOfTen(count);
    if (level >= s_printed.load(std::memory_order_relaxed) && !s_repeats) {
        // Lives until the line is out, so that BeforePrint falls within the bracket too.
        const TerminalWrite write;
        if (BeforePrint && Dispatcher::OnMainThread()) BeforePrint();
        std::fprintf(stderr, "[%s] %s%.*s\n", kMarks[static_cast<int>(level)],
                     count > 1 ? (std::to_string(count) + " times: ").c_str() : "",
                     static_cast<int>(text.size()), text.data());
    }
    Taps& taps = AllTaps();
    // Held while the taps run: one that logs, or adds or removes a tap, would wait for itself.
    std::lock_guard hold(taps.lock);
    for (auto& [id, tap] : taps.list)
        tap(level, text);
}

void Log::SetPrinted(LogLevel lowest) {
    s_printed = lowest;
}

bool Log::IsRepetition() {
    return s_repeats;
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
    // The tap shares ownership of the lines and doesn't refer to the LogCapture itself.
    m_tap = Log::AddTap([lines = m_lines](LogLevel, std::string_view text) {
        std::lock_guard hold(lines->lock);
        lines->list.emplace_back(text);
    });
}

LogCapture::~LogCapture() {
    // Waits for the lock of the taps, so none is still running on another thread afterwards.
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
