#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

namespace engine {

// A list that may change while it is walked through, as lists of listeners do: what is removed is met no
// more, and what is added is met the next time. A walk goes on when the list itself has ended.
template <class T>
class LiveList {
  public:
    LiveList() = default;
    LiveList(const LiveList& other) : m_items(other.m_items) {}
    LiveList& operator=(const LiveList& other) {
        m_items = other.m_items;
        return *this;
    }
    ~LiveList() {
        for (Walk* walk = m_newest; walk; walk = walk->outer)
            walk->list = nullptr;
    }

    const std::vector<T>& Items() const { return m_items; }
    bool Empty() const { return m_items.empty(); }
    void Add(T item) { m_items.push_back(std::move(item)); }
    // The last one that is equal, and the first one; false when there is none.
    bool Remove(const T& item) {
        const auto found = std::find(m_items.rbegin(), m_items.rend(), item);
        return found != m_items.rend() && Erase(std::next(found).base());
    }
    bool RemoveFirst(const T& item) {
        const auto found = std::find(m_items.begin(), m_items.end(), item);
        return found != m_items.end() && Erase(found);
    }
    void Clear() {
        m_items.clear();
        for (Walk* walk = m_newest; walk; walk = walk->outer)
            walk->left.clear();
    }

    // Calls back with each item, until that gives false.
    template <class Visit>
    void ForEach(Visit visit) const {
        if (m_items.empty()) return;
        Walk walk(*this);
        while (walk.next < walk.left.size()) {
            const std::optional<T> item = std::exchange(walk.left[walk.next++], std::nullopt);
            if (item && !visit(*item)) return;
        }
    }

  private:
    bool Erase(typename std::vector<T>::iterator place) {
        for (Walk* walk = m_newest; walk; walk = walk->outer)
            walk->Forget(*place);
        m_items.erase(place);
        return true;
    }

    struct Walk {
        explicit Walk(const LiveList& list)
            : list(&list), outer(list.m_newest), left(list.m_items.begin(), list.m_items.end()) {
            list.m_newest = this;
        }
        ~Walk() {
            if (list) list->m_newest = outer;
        }
        Walk(const Walk&) = delete;
        void Forget(const T& item) {
            for (size_t i = left.size(); i-- > next;)
                if (left[i] && *left[i] == item) return left[i].reset();
        }
        const LiveList* list;
        Walk* outer;
        std::vector<std::optional<T>> left;
        size_t next = 0;
    };

    std::vector<T> m_items;
    mutable Walk* m_newest = nullptr;  // of the walks that are on, one inside the other
};

}  // namespace engine
