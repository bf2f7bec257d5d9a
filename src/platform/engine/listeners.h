#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

// A list of listeners, called in the order of adding. It may change during a call: a removed listener isn't
// called any more, an added one first hears the next message. Adding and removing take constant time.
//
// Hash gives equal listeners equal numbers.
template <class Item, class Hash>
class Listeners {
  public:
    Listeners() = default;
    Listeners(const Listeners& other) {
        other.Look([this](const Item& item) { Add(item); });
    }
    Listeners(Listeners&&) noexcept = default;
    Listeners& operator=(Listeners other) noexcept {
        m_crowd = std::move(other.m_crowd);
        return *this;
    }

    bool Empty() const { return Size() == 0; }
    size_t Size() const { return m_crowd ? m_crowd->items.size() - m_crowd->gone : 0; }
    const Item& Front() const {
        auto& items = m_crowd->items;
        return std::find_if(items.begin(), items.end(), IsHere)->item;
    }

    void Add(Item item) {
        if (!m_crowd) m_crowd = std::make_shared<Crowd>();
        Crowd& crowd = *m_crowd;
        crowd.items.push_back({std::move(item), crowd.next_number++, false});
        if (!crowd.places.empty()) crowd.Note(crowd.items.back());
    }

    // Removes the last or the first of several equal listeners.
    bool RemoveLatest(const Item& item) { return Remove(item, true); }
    bool RemoveFirst(const Item& item) { return Remove(item, false); }

    void Clear() {
        if (!m_crowd) return;
        const std::shared_ptr<Crowd> crowd = std::move(m_crowd);
        for (Entry& entry : crowd->items)
            entry.is_gone = true;
    }

    // Visits the listeners without calling them.
    template <class Visit>
    void Look(Visit visit) const {
        if (!m_crowd) return;
        for (const Entry& entry : m_crowd->items)
            if (!entry.is_gone) visit(entry.item);
    }

    // The call may return whether to go on.
    template <class Call>
    void ForEach(Call call) const {
        if (!m_crowd) return;
        const std::shared_ptr<Crowd> crowd = m_crowd;  // the list may be destroyed by a listener
        struct Turn {
            explicit Turn(Crowd& crowd) : crowd(crowd) { ++crowd.turns; }
            ~Turn() {
                --crowd.turns;
                crowd.Tidy();
            }
            Crowd& crowd;
        } turn(*crowd);
        for (size_t i = 0, count = crowd->items.size(); i < count; ++i) {
            if (crowd->items[i].is_gone) continue;
            const Item item = crowd->items[i].item;
            if constexpr (std::is_same_v<decltype(call(item)), bool>) {
                if (!call(item)) return;
            } else {
                call(item);
            }
        }
    }

  private:
    struct Entry {
        Item item;
        uint64_t number;  // rising, so that entries can be found after others were removed
        bool is_gone;
    };
    static bool IsHere(const Entry& entry) { return !entry.is_gone; }

    struct Crowd {
        std::vector<Entry> items;
        std::unordered_map<size_t, std::vector<uint64_t>> places;  // by hash; only where there are many
        uint64_t next_number = 0;
        size_t gone = 0;
        int turns = 0;

        void Note(const Entry& entry) { places[Hash()(entry.item)].push_back(entry.number); }
        Entry& Find(uint64_t number) {
            return *std::lower_bound(
                items.begin(), items.end(), number,
                [](const Entry& entry, uint64_t wanted) { return entry.number < wanted; });
        }
        // Erases removed entries once they are half of the list and no call is running.
        void Tidy() {
            if (turns || gone * 2 < items.size() || !gone) return;
            std::erase_if(items, [](const Entry& entry) { return entry.is_gone; });
            gone = 0;
        }
    };

    static constexpr size_t kMany = 16;

    bool Remove(const Item& item, bool latest) {
        if (!m_crowd) return false;
        const std::shared_ptr<Crowd> crowd = m_crowd;
        auto is_it = [&](const Entry& entry) { return !entry.is_gone && entry.item == item; };
        Entry* found = nullptr;
        if (crowd->items.size() < kMany) {
            auto& items = crowd->items;
            if (latest) {
                auto at = std::find_if(items.rbegin(), items.rend(), is_it);
                if (at != items.rend()) found = &*at;
            } else {
                auto at = std::find_if(items.begin(), items.end(), is_it);
                if (at != items.end()) found = &*at;
            }
            crowd->places.clear();
        } else {
            if (crowd->places.empty())
                for (const Entry& entry : crowd->items)
                    if (!entry.is_gone) crowd->Note(entry);
            auto known = crowd->places.find(Hash()(item));
            if (known == crowd->places.end()) return false;
            std::vector<uint64_t>& numbers = known->second;
            auto matches = [&](uint64_t number) { return is_it(crowd->Find(number)); };
            size_t at = numbers.size();
            if (latest) {
                auto number = std::find_if(numbers.rbegin(), numbers.rend(), matches);
                if (number != numbers.rend()) at = static_cast<size_t>(numbers.rend() - number) - 1;
            } else {
                at = static_cast<size_t>(std::find_if(numbers.begin(), numbers.end(), matches) -
                                         numbers.begin());
            }
            if (at == numbers.size()) return false;
            found = &crowd->Find(numbers[at]);
            numbers.erase(numbers.begin() + static_cast<std::ptrdiff_t>(at));
            if (numbers.empty()) crowd->places.erase(known);
        }
        if (!found) return false;
        // Destroyed last: its destructor may use this list.
        [[maybe_unused]] const Item ended = std::exchange(found->item, Item());
        found->is_gone = true;
        ++crowd->gone;
        crowd->Tidy();
        return true;
    }

    std::shared_ptr<Crowd> m_crowd;
};

}  // namespace engine
