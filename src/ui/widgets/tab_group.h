/*
 * Shows the chosen object of a list and hides the others, by pointer or by name. Both classes keep
 * their own list and hand it to the static Show functions, which go through all of it each time,
 * so no current tab is stored.
 */
#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

#include "core/scene/scene_graph.h"

namespace game {

// Objects of which at most one is shown.
class TabGroup {
  public:
    using Tabs = std::vector<engine::Ref<engine::Transform>>;

    void AddTab(engine::Transform* tab) { m_tab.emplace_back(tab); }
    // Removes the first match only and leaves the object shown or hidden as it was.
    void DelTab(const engine::Transform* tab) {
        auto found = std::find(m_tab.begin(), m_tab.end(), tab);
        if (found != m_tab.end()) m_tab.erase(found);
    }
    void DelAll() { m_tab.clear(); }

    void SetTab(const engine::Transform* shown) { Show(m_tab, shown); }
    void SetTab(std::string_view name) { Show(m_tab, name); }

    // Null hides all tabs; the check of shown keeps an empty reference from matching it.
    static void Show(const Tabs& tabs, const engine::Transform* shown) {
        for (const auto& tab : tabs)
            Util::SetActive(tab.Get(), shown && tab == shown);
    }
    // An empty name hides all tabs, even one whose own name is empty.
    static void Show(const Tabs& tabs, std::string_view name) {
        for (const auto& tab : tabs)
            Util::SetActive(tab.Get(), tab && !name.empty() && tab->Name() == name);
    }

  private:
    Tabs m_tab;
};

// A TabGroup as a component, with objects that are set in the screen's template.
class TabGroupGameobject : public engine::Component {
  public:
    TabGroup::Tabs m_tab;

    void SetTab(const engine::Transform* shown) { TabGroup::Show(m_tab, shown); }
    void SetTab(std::string_view name) { TabGroup::Show(m_tab, name); }
};

}  // namespace game
