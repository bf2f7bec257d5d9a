#pragma once

#include <vector>

namespace game {

// The open nodes of a path search: a heap by cost. It writes down the place of each node, so that one whose
// cost has fallen is found again.
//
// Which of several equally short ways a figure takes depends on every exchange in here. That includes Update,
// which compares neighbours in the list and not in the heap.
class PriorityQueue {
  public:
    explicit PriorityQueue(std::vector<int>& places) : m_places(places) {}

    bool IsEmpty() const { return m_items.empty(); }
    void Clear() { m_items.clear(); }

    void Push(int node, double cost) {
        m_items.emplace_back();
        size_t at = m_items.size() - 1;
        while (at > 0 && cost < m_items[(at - 1) / 2].cost) {
            Put(at, m_items[(at - 1) / 2]);
            at = (at - 1) / 2;
        }
        Put(at, {cost, node});
    }

    int Pop() {
        const int first = m_items.front().node;
        const Item last = m_items.back();
        m_items.pop_back();
        if (m_items.empty()) return first;
        const size_t count = m_items.size();
        size_t at = 0;
        while (true) {
            size_t next = at;
            double cost = last.cost;
            for (size_t child = 2 * at + 1; child < count && child <= 2 * at + 2; ++child) {
                if (m_items[child].cost < cost) {
                    next = child;
                    cost = m_items[child].cost;
                }
            }
            if (next == at) break;
            Put(at, m_items[next]);
            at = next;
        }
        Put(at, last);
        return first;
    }

    void Update(int node, double cost) {
        auto at = static_cast<size_t>(m_places[static_cast<size_t>(node)]);
        for (; at > 0 && m_items[at - 1].cost > cost; --at)
            Put(at, m_items[at - 1]);
        for (; at + 1 < m_items.size() && m_items[at + 1].cost < cost; ++at)
            Put(at, m_items[at + 1]);
        Put(at, {cost, node});
    }

  private:
    struct Item {
        double cost;
        int node;
    };
    void Put(size_t at, Item item) {
        m_items[at] = item;
        m_places[static_cast<size_t>(item.node)] = static_cast<int>(at);
    }

    std::vector<Item> m_items;
    std::vector<int>& m_places;
};

}  // namespace game
