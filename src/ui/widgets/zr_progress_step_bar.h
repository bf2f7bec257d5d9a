#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "ui/lists/zr_item_pool.h"

namespace engine {
class UIProgressBar;
}

namespace game {

// A bar of equal steps, each with its value at the end. Between two of them it fills evenly.
class ZRProgressStepBar : public engine::Component {
  public:
    // Without a list the steps stay.
    void UpdateView(int64_t slider_value, const std::optional<std::vector<int64_t>>& value_list);

    void SwitchedOn() override { TreeSwitchedOn(); }
    void TreeSwitchedOn() override { m_item_pool.SetOtherDeactive(); }

  private:
    void SetValueList();

    ZRItemPool m_item_pool;
    engine::Ref<engine::UIProgressBar> m_slider;
    std::vector<int64_t> m_value_list{1, 2, 3};
};

}  // namespace game
