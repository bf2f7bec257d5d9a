#pragma once

#include <cstdint>
#include <deque>
#include <exception>
#include <functional>
#include <mutex>
#include <string>
#include <unordered_map>

namespace game {

// What the crash-report service is told about an exception that client code caught.
struct CaughtException {
    std::string type;
    std::string message;
};

// Queues caught exceptions from any thread and reports them from the main thread. A failure that repeats in a
// loop does not flood the service: six wait at most, and a type passes once in half a minute.
class BuglyReportManager {
  public:
    using Reporter = std::function<void(const CaughtException&, const std::string& message)>;

    static void SetReporter(Reporter reporter);

    // Forgets when each type was last seen. What is queued stays.
    static void Init();
    static void AddException(const std::exception& exception);
    static bool NeedReportException(const std::exception& exception);
    // Reports the oldest and removes it.
    static void ReportException();
    // Once a frame: every fifth one reports.
    static void Flush(int64_t frame_count);
};

}  // namespace game
