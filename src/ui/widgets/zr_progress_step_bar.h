#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "ui/lists/zr_item_pool.h"
#include "ui/widgets/pooled_widget.h"

namespace engine {
class UIProgressBar;
}

namespace game {

// A bar of equal steps, each with its value at the end. Between two of them it fills evenly.
class ZRProgressStepBar : public PooledWidget {
  public:
    // Without a list the steps stay.
    void UpdateView(int64_t slider_value, const std::optional<std::vector<int64_t>>& value_list);

  private:
    void HideOthers() override { m_item_pool.SetOtherDeactive(); }
    void SetValueList();

    ZRItemPool m_item_pool;
    engine::Ref<engine::UIProgressBar> m_slider;
    std::vector<int64_t> m_value_list{1, 2, 3};
};

}  // namespace game
