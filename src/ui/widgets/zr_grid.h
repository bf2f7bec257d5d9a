#pragma once

#include <string>
#include <vector>

#include "platform/engine/function.h"
#include "platform/engine/transform.h"
#include "ui/lists/zr_item_pool.h"

namespace game {

// A table of cells in rows, with lines between columns and rows. The first row is its head. Everything in it
// is made of templates that lie below the root of its pool.
class ZRGrid : public engine::Component {
  public:
    using Transform = engine::Transform;
    using SetValue = engine::Function<void(Transform*, engine::Value, int)>;
    using Adapter = engine::Function<void(Transform*, int /*width of the column*/)>;

    static constexpr const char* grid_row_item_name = "grid_list_item";
    static constexpr const char* grid_row_line_name = "row_line_item";

    engine::Ref<Transform> m_objects_panel_trans;  // the table
    engine::Ref<Transform> m_grid_root_trans;      // laid out again with it
    engine::Ref<Transform> m_grid_pool_root;
    int m_col_num = 1;
    bool m_interlace = false;  // for scripts
    int m_cell_tb_padding = 0;
    int m_row_min_height = 0;
    int m_row_width = 0;
    std::string m_col_style = "1:1";  // how much of a row the first column takes; the others share the rest
    int m_editor_rhl = 0, m_editor_row_num = 0;

    // Cells go from left to right and then down. Without an adapter the texts take the width of the column.
    void AddItems(const std::string& name, const engine::List& data_list, const SetValue& callback,
                  const Adapter& adapter_callback);
    // The cells added since the last time make up the table. One row may be highlighted; -1 for none.
    void UpdateView(int col_num, int rhl);

    void SetEditorItems(int col_num, int highlight_row_idx, int row_num);
    void UseEditorItems();

    void SwitchedOn() override { TreeSwitchedOn(); }
    void TreeSwitchedOn() override;

  private:
    struct Item {
        int m_idx = 0;
        std::string m_name;
        engine::Value m_data;
        SetValue m_set_value_func;
        Adapter m_adapter_func;
        engine::Ref<Transform> m_trans;  // while it is shown
    };
    void CalColsWidthByColstyle();
    int ColumnLine(int column) const;  // behind the column; the first one is 1
    int ColumnCenter(int column) const;
    Transform* Take(const char* name, const std::string& full_name, Transform* parent, int x);
    void Return(Transform* part);
    void ReCollectItem();
    void UpdateItemsView();
    Transform* AddRow(int row);
    void ProcessRowStyle(Transform& row, int number) const;
    void LayOut();

    std::vector<Item> m_item_list, m_item_temp_list;
    ZRItemPool m_grid_pool;
    bool m_cell_content_pool_init = false;
    int m_highlight_row_idx = -1;
    int m_first_col_width = 0, m_other_col_width = 0;
    int m_round = 0;
};

}  // namespace game
