/*
 * Keeps jobs by path in a due and a running queue and starts due ones while the limit allows. A
 * finished job holds its place among the running until Take removes it.
 */
#include "resources/load_queue.h"

#include <utility>

#include "platform/system/guard.h"

namespace game {

void LoadQueue::Add(Job job, Callback callback) {
    Job* known = m_running.Find(job.path);
    // For a path that is already running, only the callback is kept; the rest of the new job is
    // dropped.
    if (!known) {
        const std::string path = job.path;
        known = &m_due.Add(path, std::move(job));
    }
    known->waiting.push_back(std::move(callback));
}

bool LoadQueue::Has(std::string_view path) const {
    return m_running.Find(path) || m_due.Find(path);
}

void LoadQueue::StartDue(int limit) {
    while (static_cast<int>(m_running.Size()) < limit && !m_due.Empty()) {
        Job due = m_due.TakeFirst();
        const std::string path = due.path;
        // Entered before start is called, so Has finds the path during that call.
        Job& job = m_running.Add(path, std::move(due));
        // One that cannot start is over at once, with nothing.
        engine::Guarded(path, [&] { job.request = job.start(); });
    }
}

std::vector<std::string> LoadQueue::Finished() const {
    std::vector<std::string> paths;
    for (const auto& [path, job] : m_running)
        if (job.request.IsDone()) paths.push_back(path);
    return paths;
}

LoadQueue::Job LoadQueue::Take(std::string_view path) {
    return m_running.Find(path) ? m_running.Take(path) : m_due.Take(path);
}

}  // namespace game
