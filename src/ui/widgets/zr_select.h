#pragma once

#include <array>
#include <string>
#include <vector>

#include "ui/widgets/zr_list_base.h"

namespace game {

// Shows one to five items. Their places depend on how many there are.
class ZRSelect : public ZRListBase {
  public:
    static constexpr int kMostItems = 5;
    std::array<std::vector<engine::Vector3>, kMostItems> offset_lists;

    // Sets the places for that number of items, as "x:y:z,x:y:z".
    void SetOffsetListData(int num, const std::string& offset);

  private:
    engine::Vector2 EmptySize(engine::Vector2) const override { return {}; }
    void Arrange(RenderContainer* own, engine::Vector2 size) override;
    bool BeginsAtCorner() const override { return false; }
};

}  // namespace game
