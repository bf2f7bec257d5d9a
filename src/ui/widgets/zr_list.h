#pragma once

#include <array>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"
#include "ui/widgets/item_batch.h"

namespace game {

class RenderContainer;

// A list that shows all its items at once, as large as they need.
class ZRListBase : public engine::Component {
  public:
    engine::Ref<engine::Transform> m_objects_panel_trans;  // holds the items and their templates
    std::string m_editor_item_str_list;

    void AddItems(const std::string& name, const engine::List& data_list,
                  const ItemBatch::SetValue& callback) {
        m_items.Add(name, data_list, callback);
    }
    void UpdateView();

    // Each template once, where nothing is said.
    void SetEditorItems(const std::string& items);
    void UseEditorItems(const ItemBatch::SetValue& call_back);

  protected:
    // What the content is large without items.
    virtual engine::Vector2 EmptySize(engine::Vector2 size) const = 0;
    virtual void Arrange(RenderContainer* own, engine::Vector2 size) = 0;

    ItemBatch m_items;
};

class ZRList : public ZRListBase {
  public:
    bool m_auto_width = false;  // as wide as the items, which then begin at the left

  private:
    engine::Vector2 EmptySize(engine::Vector2 size) const override { return {size.x, 0}; }
    void Arrange(RenderContainer* own, engine::Vector2 size) override;
};

// One to five items, for each number of them at places of their own.
class ZRSelect : public ZRListBase {
  public:
    static constexpr int kMostItems = 5;
    std::array<std::vector<engine::Vector3>, kMostItems> offset_lists;

    // "x:y:z,x:y:z" for that number of items.
    void SetOffsetListData(int num, const std::string& offset);

  private:
    engine::Vector2 EmptySize(engine::Vector2) const override { return {}; }
    void Arrange(RenderContainer* own, engine::Vector2 size) override;
};

}  // namespace game
