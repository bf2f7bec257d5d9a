/*
 * Runs the nodes of a behaviour tree. Tick starts a task on its first call, updates it until the
 * status is no longer Running, then ends it. Composite::Update ticks one child at a time and goes
 * on to the next within the same pass. Stop goes down through the current child, so the innermost
 * task ends first.
 */
#include "platform/trees/task.h"

#include <utility>

#include "platform/system/error.h"
#include "platform/system/guard.h"

namespace engine {

TaskStatus Task::Tick() {
    // Stays like this when Start or Update throws, so the task counts as failed.
    TaskStatus status = TaskStatus::Failure;
    Guarded(name, [&] {
        if (!m_is_running) {
            m_is_running = true;
            Start();
        }
        // Start may have stopped the tree, and then Update must not run.
        if (m_is_running) status = Update();
    });
    // Its own code may have stopped the whole tree.
    if (!m_is_running || status == TaskStatus::Running) return TaskStatus::Running;
    Finish();
    return status;
}

void Task::Stop() {
    if (!m_is_running) return;
    StopChild();
    Finish();
}

void Task::Finish() {
    // Cleared before End, so that a Stop called from there returns at once.
    m_is_running = false;
    Guarded(name, [this] { End(); });
}

void Composite::Add(std::shared_ptr<Task> child) {
    if (m_children.size() >= static_cast<size_t>(MaxChildren()))
        throw ArgumentError(name + " takes no more than " + std::to_string(MaxChildren()) + " children");
    m_children.push_back(std::move(child));
}

void Composite::Start() {
    m_reached = TaskStatus::Failure;
}

TaskStatus Composite::Update() {
    while (true) {
        if (!m_current) {
            const bool may_run = MayRun();
            if (!IsRunning()) return TaskStatus::Running;  // MayRun has stopped the tree
            if (!may_run) break;
            const auto index = static_cast<size_t>(CurrentChild());
            // An index of -1 becomes a huge size_t and ends the loop as well.
            if (index >= m_children.size() || m_children[index]->disabled) break;
            m_current = m_children[index].get();
        }
        const TaskStatus status = m_current->Tick();
        if (!IsRunning() || status == TaskStatus::Running) return TaskStatus::Running;
        m_current = nullptr;
        m_reached = status;
        ChildFinished(status);
    }
    return FinalStatus(m_reached);
}

void Composite::StopChild() {
    if (Task* child = std::exchange(m_current, nullptr)) child->Stop();
}

void OrderedTask::Start() {
    Composite::Start();
    m_next = 0;
}

bool OrderedTask::SkipDisabled() {
    const auto& children = Children();
    while (m_next < children.size() && children[m_next]->disabled)
        ++m_next;
    return m_next < children.size();
}

bool OrderedTask::MayRun() {
    return SkipDisabled();
}

void OrderedTask::ChildFinished(TaskStatus status) {
    // With three children, the deciding status sets 3, so MayRun finds none left.
    m_next = status == m_deciding ? Children().size() : m_next + 1;
}

void Sequence::Start() {
    OrderedTask::Start();
    // Composite::Start has set Failure, which would otherwise be the result without an enabled
    // child.
    if (!SkipDisabled()) m_reached = TaskStatus::Success;
}

}  // namespace engine
