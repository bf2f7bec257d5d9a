/*
 * Runs calls of the social network as tasks, alone or in groups. Request registers a task and
 * starts it; its answer leads to Finish, which takes it off the register, runs the step and tells
 * the listener. A group is the listener of its members and ends through the same Finish, so groups
 * can be nested.
 */
#include "services/social/social_task.h"

#include <utility>

#include "platform/system/log.h"

namespace game::Social {
namespace {

using engine::Log;

// Holds weak pointers, so being registered keeps no task alive.
std::vector<std::weak_ptr<Task>>& Requested() {
    static auto* s_tasks = new std::vector<std::weak_ptr<Task>>;
    return *s_tasks;
}

}  // namespace

// Registers before starting, because Start may finish at once and Finish must find the entry to
// remove it.
void Task::Request() {
    Requested().push_back(weak_from_this());
    Start();
}

void Task::CancelAll() {
    // Cancelling only marks the tasks; their listeners hear of the failure when the answer comes.
    for (const auto& task : std::exchange(Requested(), {}))
        if (const TaskPtr alive = task.lock()) alive->Cancel();
}

void Task::Finish(const std::function<bool()>& step) {
    // Keeps the task alive while the step and the listener run, as either may drop the last other
    // reference.
    const TaskPtr self = shared_from_this();
    std::erase_if(Requested(), [&](const auto& task) { return task.expired() || task.lock() == self; });
    bool succeeded = false;
    try {
        succeeded = !m_is_canceled && step();
    } catch (const ScriptGoneError& error) {
        Log::Warning(std::string("FacebookSDKManager : lua state is destroyed , execute callback failed , "
                                 "exception info : ") +
                     error.what());
    }
    if (m_finished_listener) m_finished_listener(succeeded);
}

void TaskGroup::AddTask(TaskPtr task) {
    if (!task) return Log::Error("FacebookSDKManager : the task add to ConcurrentAsyncTaskExecutor is null");
    task->SetFinishedListener([this](bool succeeded) { OnTaskFinished(succeeded); });
    m_tasks.push_back(std::move(task));
}

void TaskGroup::Start() {
    // The members' listeners hold a bare pointer to the group, so it must own itself until End.
    m_running = shared_from_this();
    m_finished_count = 0;
    m_has_failed = false;
    if (m_tasks.empty()) {
        Log::Info(std::string("FacebookSDKManager : task is empty in ") +
                  (m_order == Order::Serial ? "SerialAsyncTaskExecutor" : "ConcurrentAsyncTaskExecutor"));
        return End(false);
    }
    const TaskPtr self = m_running;  // they may all be over before the loop is
    for (size_t i = 0, count = m_order == Order::Serial ? 1 : m_tasks.size(); i < count; ++i)
        RequestTask(i);
}

void TaskGroup::RequestTask(size_t index) {
    const TaskPtr task = m_tasks[index];
    task->Request();
}

// A serial group stops at the first failure; a concurrent one notes it and waits for the rest. In
// a serial group the count is also the next index: after the first of three tasks it is 1, which
// requests the second.
void TaskGroup::OnTaskFinished(bool succeeded) {
    if (!succeeded && m_order == Order::Serial) return End(false);
    if (!succeeded) {
        Log::Error(
            "FacebookSDKManager : task execute failed in concurrent async task executor , failed task "
            "index : " +
            std::to_string(m_finished_count));
        m_has_failed = true;
    }
    if (++m_finished_count == m_tasks.size()) return End(!m_has_failed);
    if (m_order == Order::Serial) RequestTask(m_finished_count);
}

void TaskGroup::End(bool succeeded) {
    const TaskPtr self = std::exchange(m_running, nullptr);
    // Finish skips this step for a cancelled group, so ExecuteFinishedCallback is not called then,
    // though the listener still hears false.
    Finish([&] {
        if (ExecuteFinishedCallback) ExecuteFinishedCallback(succeeded);
        return succeeded;
    });
}

}  // namespace game::Social
