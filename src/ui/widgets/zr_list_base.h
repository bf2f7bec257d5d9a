#pragma once

#include <optional>
#include <string>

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

    // For the test window. An empty text stands for one item of each template.
    void SetEditorItems(const std::string& items);
    void UseEditorItems(const ItemBatch::SetValue& call_back);

    void SwitchedOn() override { TreeSwitchedOn(); }
    void TreeSwitchedOn() override { m_items.HideOthers(m_objects_panel_trans.Get()); }

  protected:
    // The size of the content when there are no items.
    virtual engine::Vector2 EmptySize(engine::Vector2 size) const = 0;
    virtual void Arrange(RenderContainer* own, engine::Vector2 size) = 0;
    // Whether the items begin at the panel's upper left corner. Else they are counted from its middle.
    virtual bool BeginsAtCorner() const = 0;

    ItemBatch m_items;

  private:
    std::optional<engine::Vector2> m_panel_size;  // while the list is empty: what its items are laid out in
};

}  // namespace game
