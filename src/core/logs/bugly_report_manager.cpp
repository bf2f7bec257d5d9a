#include "core/logs/bugly_report_manager.h"

#include <deque>
#include <mutex>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/error.h"

namespace game {
namespace {

constexpr size_t kLongestQueue = 6;
constexpr int64_t kQuietSeconds = 30;

struct State {
    std::mutex lock;
    std::unordered_map<std::string, int64_t> last_seen;
    std::deque<CaughtException> waiting;
};

// Settings are read before the managers start, and workers may outlive the last of them.
State& Queue() {
    static auto* s_state = new State;
    return *s_state;
}

}  // namespace

BuglyReportManager::FromAbove& BuglyReportManager::HandedIn() {
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

void BuglyReportManager::Init(engine::SceneObject& helper) {
    {
        const std::lock_guard guard(Queue().lock);
        Queue().last_seen.clear();
    }
    helper.Add<BuglyReportHelper>();
}

void BuglyReportManager::AddException(const std::exception& exception) {
    State& queue = Queue();
    const std::lock_guard guard(queue.lock);
    if (!NeedReportException(exception) || queue.waiting.size() >= kLongestQueue) return;
    const std::string type = engine::ShortNameOf(exception);
    const int64_t now = engine::Time::UnixSeconds();
    const auto seen = queue.last_seen.find(type);
    if (seen != queue.last_seen.end()) {
        const int64_t age = now - seen->second;  // negative when the device's clock was set back
        if (age >= 0 && age < kQuietSeconds) return;
        queue.last_seen.clear();
    }
    queue.last_seen[type] = now;
    queue.waiting.push_back({type, exception.what()});
}

bool BuglyReportManager::NeedReportException(const std::exception& exception) {
    return std::string_view(exception.what()).find("WebConnectionStream") == std::string_view::npos;
}

void BuglyReportManager::ReportException() {
    State& queue = Queue();
    std::unique_lock guard(queue.lock);
    if (queue.waiting.empty() || !HandedIn().report) return;
    const CaughtException oldest = std::move(queue.waiting.front());
    queue.waiting.pop_front();
    // The service may log, and a log may offer an exception again.
    guard.unlock();
    HandedIn().report(oldest, "catch a exception in new thread");
}

void BuglyReportHelper::Update() {
    if (engine::Time::FrameCount() % 5 == 0) BuglyReportManager::ReportException();
}

}  // namespace game
