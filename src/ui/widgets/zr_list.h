#pragma once

#include "ui/widgets/zr_list_base.h"

namespace game {

// A list whose items are placed by layout.
class ZRList : public ZRListBase {
  public:
    bool m_auto_width = false;  // as wide as the items, which then begin at the left

  private:
    engine::Vector2 EmptySize(engine::Vector2 size) const override { return {size.x, 0}; }
    void Arrange(RenderContainer* own, engine::Vector2 size) override;
    bool BeginsAtCorner() const override { return true; }
};

}  // namespace game
