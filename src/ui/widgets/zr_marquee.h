#pragma once

#include <map>
#include <optional>
#include <string>

#include "platform/engine/math.h"
#include "platform/tween/tween.h"
#include "ui/widgets/item_batch.h"

namespace game {

// Lets items cross its area one after the other, from the right to the left or from the top to the bottom.
// Long texts take longer.
class ZRMarquee : public engine::Component {
  public:
    engine::Ref<engine::Transform> m_objects_panel_trans;  // holds the items and their templates
    // For the templates in their order: "h:8" crosses sideways in 8 seconds, "v:5" downwards in 5.
    std::string m_editor_item_param;
    std::string m_editor_item_str_list;
    std::string m_editor_data;  // pause and number of passes, for the test window

    void AddItems(const std::string& name, const engine::List& data_list, const ItemBatch::SetValue& callback,
                  bool need_clear);
    // Seconds before each item sets off, and how often the row of items passes: -1 for ever, 0 not at all.
    void UpdateView(float interval, int loop);
    // Shows that item alone.
    void SetActiveIndex(int index);

    void SetEditorItems(float interval, int loop, const std::string& items, const std::string& item_param);
    void UseEditorItems();

    void SwitchedOn() override { TreeSwitchedOn(); }
    void TreeSwitchedOn() override;

  private:
    struct Parameters {
        bool is_horizontal = true;
        float seconds = 10;
    };
    void ReadParameters();
    struct Run {
        engine::Vector3 start, end;
        float seconds;
    };
    void BeginDisplay();
    Run RunOf(const engine::Transform& item) const;
    void Arrived();

    ItemBatch m_items;
    std::map<std::string, Parameters> m_item_param_dict;  // by template
    float m_interval = 0;
    int m_loop = 0;
    int m_current_loop = 0;
    size_t m_current_index = 0;
    std::optional<int> m_active_index;  // the one item that is shown, if any
    engine::Vector3 m_original_position;
    engine::Tween m_move;
};

}  // namespace game
