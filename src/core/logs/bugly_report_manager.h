#pragma once

#include <exception>
#include <functional>
#include <string>

#include "platform/engine/component.h"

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
    // What higher layers hand in at start-up.
    struct FromAbove {
        // Tells the crash-report service. Until it is set, what is queued waits.
        std::function<void(const CaughtException&, const std::string& message)> report;
    };
    static FromAbove& HandedIn();

    // Forgets when each type was last seen; what is queued stays. From now on the helper object reports.
    static void Init(engine::SceneObject& helper);
    static void AddException(const std::exception& exception);
    static bool NeedReportException(const std::exception& exception);
    // Reports the oldest and removes it.
    static void ReportException();
};

// Every fifth frame reports one exception.
class BuglyReportHelper : public engine::Component {
  public:
    void Update() override;
};

}  // namespace game
