#pragma once

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

namespace standin {

// What a server saw, in order. Servers write from their threads while tests read.
template <class T>
class Journal {
  public:
    void Add(T entry) {
        {
            std::lock_guard lock(m_mutex);
            m_entries.push_back(std::move(entry));
        }
        m_added.notify_all();
    }

    std::vector<T> All() const {
        std::lock_guard lock(m_mutex);
        return m_entries;
    }

    template <class Matches>
    size_t Count(Matches matches) const {
        std::lock_guard lock(m_mutex);
        return std::count_if(m_entries.begin(), m_entries.end(), matches);
    }

    size_t Size() const {
        std::lock_guard lock(m_mutex);
        return m_entries.size();
    }

    void Clear() {
        std::lock_guard lock(m_mutex);
        m_entries.clear();
    }

    // The first matching entry, old or new; none when none came in time.
    template <class Matches>
    std::optional<T> Wait(Matches matches, double seconds = 10) const {
        auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        std::unique_lock lock(m_mutex);
        for (size_t next = 0;;) {
            for (; next < m_entries.size(); ++next) {
                if (matches(m_entries[next])) return m_entries[next];
            }
            if (m_added.wait_until(lock, deadline) == std::cv_status::timeout && next >= m_entries.size())
                return std::nullopt;
            next = std::min(next, m_entries.size());
        }
    }

  private:
    mutable std::mutex m_mutex;
    mutable std::condition_variable m_added;
    std::vector<T> m_entries;
};

}  // namespace standin
