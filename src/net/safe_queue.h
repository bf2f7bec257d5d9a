#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <utility>

namespace game {

// First in, first out, between threads. Every operation is atomic and holds only this queue's lock.
template <typename T>
class SafeQueue {
  public:
    void Push(T item) {
        std::lock_guard hold(m_lock);
        m_items.push_back(std::move(item));
    }

    std::optional<T> Pop() {
        std::lock_guard hold(m_lock);
        if (m_items.empty()) return std::nullopt;
        std::optional<T> item(std::move(m_items.front()));
        m_items.pop_front();
        return item;
    }

    // Appends only while fewer than `max` elements are held; otherwise the item is released.
    bool LimitPush(T item, int max) {
        std::lock_guard hold(m_lock);
        if (static_cast<int>(m_items.size()) >= max) return false;
        m_items.push_back(std::move(item));
        return true;
    }

    void Clear() {
        std::deque<T> dropped;  // destroyed after the lock is given back
        std::lock_guard hold(m_lock);
        dropped.swap(m_items);
    }

    int Count() const {
        std::lock_guard hold(m_lock);
        return static_cast<int>(m_items.size());
    }

  private:
    mutable std::mutex m_lock;
    std::deque<T> m_items;
};

}  // namespace game
