#include "resources/load_queue.h"

#include <algorithm>

#include "platform/system/guard.h"

namespace game {

void LoadQueue::Add(Job job, Callback callback) {
    auto place = std::ranges::find(m_jobs, job.path, &Job::path);
    if (place == m_jobs.end()) place = m_jobs.insert(place, std::move(job));
    place->waiting.push_back(std::move(callback));
}

bool LoadQueue::Has(std::string_view path) const {
    return std::ranges::find(m_jobs, path, &Job::path) != m_jobs.end();
}

void LoadQueue::StartDue(int limit) {
    for (; m_running < limit && m_running < std::ssize(m_jobs); ++m_running) {
        Job& job = m_jobs[m_running];
        // One that cannot start is over at once, with nothing.
        engine::Guarded(job.path, [&] { job.request = job.start(); });
    }
}

std::vector<std::string> LoadQueue::Finished() const {
    std::vector<std::string> paths;
    for (int i = 0; i < m_running; ++i)
        if (m_jobs[i].request.IsDone()) paths.push_back(m_jobs[i].path);
    return paths;
}

LoadQueue::Job LoadQueue::Take(std::string_view path) {
    const auto place = std::ranges::find(m_jobs, path, &Job::path);
    if (place == m_jobs.end()) return {};
    Job job = std::move(*place);
    if (place - m_jobs.begin() < m_running) --m_running;
    m_jobs.erase(place);
    return job;
}

}  // namespace game
