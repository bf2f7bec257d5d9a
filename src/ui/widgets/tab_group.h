#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

#include "core/scene/scene_graph.h"

namespace game {

// Objects of which at most one is shown.
class TabGroup {
  public:
    void AddTab(engine::Transform* tab) { m_tab.emplace_back(tab); }
    void DelTab(const engine::Transform* tab) {
        auto found = std::find(m_tab.begin(), m_tab.end(), tab);
        if (found != m_tab.end()) m_tab.erase(found);
    }
    void DelAll() { m_tab.clear(); }

    void SetTab(const engine::Transform* shown) {
        for (const auto& tab : m_tab)
            Util::SetActive(tab.Get(), shown && tab == shown);
    }
    void SetTab(std::string_view name) {
        for (const auto& tab : m_tab)
            Util::SetActive(tab.Get(), tab && !name.empty() && tab->Name() == name);
    }

  private:
    std::vector<engine::Ref<engine::Transform>> m_tab;
};

}  // namespace game
