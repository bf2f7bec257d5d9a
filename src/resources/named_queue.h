#pragma once

#include <list>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace game {

// Items in the order in which they came, each found by its name however many there are.
template <class Item>
class NamedQueue {
  public:
    NamedQueue() = default;
    NamedQueue(NamedQueue&&) = default;
    NamedQueue& operator=(NamedQueue&&) = default;

    size_t Size() const { return m_items.size(); }
    bool Empty() const { return m_items.empty(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

    Item* Find(std::string_view name) const {
        const auto place = m_places.find(name);
        return place == m_places.end() ? nullptr : &place->second->second;
    }
    // Goes behind the others, unless the name is there already.
    Item& Add(std::string_view name, Item item) {
        if (Item* known = Find(name)) return *known;
        const auto place = m_items.emplace(m_items.end(), name, std::move(item));
        m_places.emplace(place->first, place);
        return place->second;
    }
    Item Take(std::string_view name) {
        const auto place = m_places.find(name);
        if (place == m_places.end()) return {};
        const auto taken = place->second;
        Item item = std::move(taken->second);
        m_places.erase(place);
        m_items.erase(taken);
        return item;
    }
    Item TakeFirst() { return m_items.empty() ? Item() : Take(m_items.front().first); }

  private:
    using Items = std::list<std::pair<const std::string, Item>>;
    Items m_items;
    std::unordered_map<std::string_view, typename Items::iterator> m_places;  // the names are the items' own
};

}  // namespace game
