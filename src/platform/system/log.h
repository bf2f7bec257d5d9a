#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel { Info, Warning, Error, Exception };

// The engine's own log. Every line goes to standard error; standard output belongs to the scripts.
// Callable from any thread.
class Log {
  public:
    using Tap = std::function<void(LogLevel, std::string_view text)>;

    static void Info(std::string_view text) { Write(LogLevel::Info, text); }
    static void Warning(std::string_view text) { Write(LogLevel::Warning, text); }
    static void Error(std::string_view text) { Write(LogLevel::Error, text); }
    static void Write(LogLevel level, std::string_view text);

    // Called on the main thread before a line is printed, for a program that draws on the same terminal.
    static inline void (*BeforePrint)() = nullptr;

    // The lowest level that is printed. Taps see every line.
    static void SetPrinted(LogLevel lowest);

    // Taps run on the thread that logs and must not log themselves.
    static int AddTap(Tap tap);
    static void RemoveTap(int id);
    // For taps: whether this line repeats a recent error and isn't printed. Such an error is printed the 1st,
    // 10th, 100th … time, with its count.
    static bool IsRepetition();
};

// Collects what is logged while it lives, so that a test or an overlay can read it.
class LogCapture {
  public:
    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;

    bool Contains(std::string_view part) const;
    int Count(std::string_view part) const;
    std::string Text() const;

  private:
    struct Lines;
    std::shared_ptr<Lines> m_lines;
    int m_tap;
};

}  // namespace engine
