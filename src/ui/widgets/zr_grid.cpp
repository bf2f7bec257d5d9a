/*
 * Builds a table out of pooled parts. AddItems queues cells, and UpdateView sends the old table's
 * parts back to the pool, makes the queue the current list, fills rows with cells and then lays
 * the whole out. Rows and cells get numbered names, by which later steps find them again. Cell
 * callbacks may call UpdateView themselves, so a round counter tells the outer call that its table
 * is out of date.
 */
#include "ui/widgets/zr_grid.h"

#include <algorithm>
#include <cmath>

#include "core/bus/name_params.h"
#include "platform/engine/scene_object.h"
#include "platform/system/guard.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "ui/layout/render_util.h"
#include "ui/lists/pressed_row.h"
#include "ui/widgets/item_batch.h"
#include "ui/widgets/zr_tab_group.h"

namespace game {
namespace {

using engine::Ref;
using engine::Transform;
using engine::UIWidget;

constexpr const char* kCell = "cell_item";
constexpr const char* kColumnLine = "cell_line";
constexpr const char* kCells = "cell_content/cell_item_content";
constexpr const char* kColumnLines = "cell_content/cell_line_content";
constexpr int kHighlightRise = 2;  // by which the highlighted background is higher than its row
constexpr int kMostColumns = 1000;

// The copy lets callers move children to another parent while they go through the list.
std::vector<Ref<Transform>> ChildrenOf(const Transform* parent) {
    if (!parent) return {};
    return {parent->Children().begin(), parent->Children().end()};
}

// Labels keep the column's width and grow in height.
void ProcessCellDefaultStyle(Transform* content, int cell_width) {
    for (auto* label : content->Owner().GetAllBelow<engine::UILabel>(true)) {
        label->SetOverflow(engine::UILabel::Overflow::ResizeHeight);
        // A tenth of the column stays free: a width of 200 gives labels of 180.
        label->SetWidth(static_cast<int>(cell_width * 0.9));
    }
}

}  // namespace

void ZRGrid::AddItems(const std::string& name, const engine::List& data_list, const SetValue& callback,
                      const Adapter& adapter_callback) {
    // The index runs on over several calls: three cells and then two more get 0 to 4, until
    // UpdateView takes the queue.
    for (const engine::Value& data : data_list)
        m_item_temp_list.push_back({static_cast<int>(m_item_temp_list.size()), name, data, callback,
                                    adapter_callback ? adapter_callback : Adapter(ProcessCellDefaultStyle)});
}

// ---- Columns

void ZRGrid::CalColsWidthByColstyle() {
    const auto parts = ReadPairs(m_col_style);
    // In a row of 600 with three columns, a part of 1 and a whole of 4 give the first column 150
    // and the others (600 - 150) / 2 = 225. An unreadable style or a zero whole gives the first
    // column the full row.
    const auto [part, whole] = parts.empty() || parts[0].second == 0 ? std::pair(1, 1) : parts[0];
    m_first_col_width = static_cast<int>(static_cast<float>(m_row_width) *
                                         (static_cast<float>(part) / static_cast<float>(whole)));
    m_other_col_width = m_col_num > 1 ? (m_row_width - m_first_col_width) / (m_col_num - 1) : 0;
}

// Positions count from the row's middle. With a row of 600 and columns of 150 and 225, the line
// behind column 1 is at 150 - 300 = -150 and the one behind column 2 at 75.
int ZRGrid::ColumnLine(int column) const {
    return m_first_col_width - m_row_width / 2 + (column - 1) * m_other_col_width;
}

// With the same widths, column 1 is centred at -300 + 75 = -225, and column 2 at -150 + 0.5 * 225
// = -37.5, which is cut to -37.
int ZRGrid::ColumnCenter(int column) const {
    const int half = -m_row_width / 2;
    if (column == 1) return static_cast<int>(half + m_first_col_width * 0.5);
    return static_cast<int>(m_first_col_width + half + (column - 1.5) * m_other_col_width);
}

// ---- Parts

Transform* ZRGrid::Take(const char* name, const std::string& full_name, Transform* parent, int x) {
    Transform* part = m_grid_pool.GetItem(name, 0, true);
    if (!part) return nullptr;
    part->SetParent(parent);
    part->SetLocalScale(engine::Vector3::One());
    part->SetLocalPosition({static_cast<float>(x), 0, 0});
    part->Owner().name = full_name;
    return part;
}

void ZRGrid::Return(Transform* part) {
    part->SetParent(m_grid_pool_root.Get());
    part->Owner().SetActive(false);
    m_grid_pool.AddItem(part, false, ZRItemPool::NO_INDEX);
}

// Takes the table apart from the inside out: contents, column lines, whatever else lies in the
// cells, the cells, and last the row. A row returned earlier would carry its parts into the pool
// with it. The panel's children include the lines between rows; where Find gives null, ChildrenOf
// gives an empty list and just the part itself is returned.
void ZRGrid::ReCollectItem() {
    for (const Item& item : std::exchange(m_item_list, {})) {
        if (!item.m_trans) continue;
        item.m_trans->Owner().name = item.m_name;  // scripts may have renamed it
        Return(item.m_trans.Get());
    }
    const auto return_all = [this](const Transform* parent) {
        for (const auto& part : ChildrenOf(parent))
            if (part) Return(part.Get());
    };
    for (const auto& row : ChildrenOf(m_objects_panel_trans.Get())) {
        if (!row) continue;
        return_all(row->Find(kColumnLines));
        const Transform* cells = row->Find(kCells);
        for (const auto& cell : ChildrenOf(cells))
            return_all(cell.Get());
        return_all(cells);
        Return(row.Get());
    }
}

// Until the first UpdateView the pool isn't set up, so the templates are hidden directly.
void ZRGrid::TreeSwitchedOn() {
    m_cell_content_pool_init ? m_grid_pool.SetOtherDeactive()
                             : ZRItemPool::HideTemplates(m_grid_pool_root.Get());
}

// ---- The table

void ZRGrid::UpdateView(int col_num, int rhl) {
    if (!m_objects_panel_trans || !m_grid_pool_root) return;
    // UpdateItemsView divides by the number of columns, so it must be at least 1.
    m_col_num = std::clamp(col_num, 1, kMostColumns);
    m_highlight_row_idx = rhl;
    CalColsWidthByColstyle();
    if (!std::exchange(m_cell_content_pool_init, true)) m_grid_pool.Init(m_grid_pool_root.Get());
    // What is pressed waits outside the rows, which are switched off as they return to the pool.
    KeepPressedRows(m_item_list, m_item_temp_list, &GetTransform());
    // The old parts go back before the new table is built, so that it can use them again.
    ReCollectItem();
    m_item_list = std::exchange(m_item_temp_list, {});
    // If this is round 5 and a cell's callback calls UpdateView, that call makes it 6 and finishes
    // its own table. Back here 5 no longer matches, and the rest is skipped, as it would work on
    // rows that have been replaced.
    const int round = ++m_round;
    UpdateItemsView();
    if (round != m_round) return;  // a cell's callback has built the next table
    LayOut();
    m_grid_pool.SetOtherDeactive();
    const std::string highlight =
        std::string(grid_row_item_name) + Util::AddParam(rhl) + "/row_bg_status/highlight_bg";
    const Transform* background = m_objects_panel_trans ? m_objects_panel_trans->Find(highlight) : nullptr;
    // ProcessRowStyle sets the background to the row's height in each update, so the extra height
    // doesn't add up.
    if (auto* sprite = background ? background->Owner().Get<engine::UISprite>() : nullptr)
        sprite->SetHeight(sprite->Height() + kHighlightRise);
}

// Makes the full number of cells even when fewer items are left: seven items in three columns give
// three rows, the last with two empty cells. Column lines stand between columns, so there is one
// fewer of them.
Transform* ZRGrid::AddRow(int number) {
    Transform* content = m_objects_panel_trans.Get();
    Transform* row = Take(grid_row_item_name, grid_row_item_name + Util::AddParam(number), content, 0);
    Take(grid_row_line_name, grid_row_line_name + Util::AddParam(number), content, 0);
    if (!row) return nullptr;
    Transform *cells = row->Find(kCells), *lines = row->Find(kColumnLines);
    for (int column = 1; column <= m_col_num; ++column) {
        if (cells) Take(kCell, Util::AddParam(column) + kCell, cells, ColumnCenter(column));
        if (lines && column < m_col_num)
            Take(kColumnLine, Util::AddParam(column) + kColumnLine, lines, ColumnLine(column));
    }
    return row;
}

void ZRGrid::UpdateItemsView() {
    const int round = m_round;
    std::vector<Ref<Transform>> rows;
    for (size_t i = 0; i < m_item_list.size(); ++i) {
        const int column = static_cast<int>(i) % m_col_num;
        if (column == 0) rows.emplace_back(AddRow(static_cast<int>(rows.size())));
        // This is a copy because the callback may call UpdateView, which replaces m_item_list
        // while the item is still in use.
        const Item item = m_item_list[i];
        Transform* place =
            rows.back() ? rows.back()->Find(std::string(kCells) + "/" + Util::AddParam(column + 1) + kCell)
                        : nullptr;
        if (!place) continue;
        // An item that already has its object keeps it; the others take one from the pool. If
        // there is none, the cell stays empty and the next item still goes to the next cell.
        Transform* content = item.m_trans ? item.m_trans.Get() : m_grid_pool.GetItem(item.m_name, 0, true);
        if (!content) continue;
        m_item_list[i].m_trans = content;
        content->SetParent(place);
        content->SetLocalPosition({});
        content->SetLocalScale(engine::Vector3::One());
        // The callback may destroy the content, so the adapter runs only if this reference still
        // holds.
        const Ref<Transform> shown(content);
        engine::Guarded("cell callback", [&] { item.m_set_value_func(content, item.m_data, item.m_idx); });
        if (round != m_round) return;
        if (shown)
            engine::Guarded("cell adapter", [&] {
                item.m_adapter_func(content, column == 0 ? m_first_col_width : m_other_col_width);
            });
        if (round != m_round) return;
    }
    // Row heights depend on the contents, so rows are styled once their cells are filled and
    // adapted.
    for (size_t i = 0; i < rows.size(); ++i)
        if (rows[i]) ProcessRowStyle(*rows[i], static_cast<int>(i));
}

void ZRGrid::ProcessRowStyle(Transform& row, int number) const {
    int height = m_row_min_height;
    if (const Transform* cells = row.Find(kCells)) {
        const float content = UIWidget::RelativeBounds(*cells).Size().y;
        // With a minimum of 40 and a padding of 5, contents 50 high give 60, and contents 20 high
        // give 40.
        height = std::max(height, static_cast<int>(std::nearbyint(content)) + 2 * m_cell_tb_padding);
    }
    if (const Transform* lines = row.Find(kColumnLines))
        for (auto* line : lines->Owner().GetAllBelow<engine::UISprite>(true))
            line->SetHeight(height);
    const Transform* status = row.Find("row_bg_status");
    if (!status) return;
    for (const char* name : {"dark_bg", "highlight_bg", "normal_bg", "header_bg"}) {
        const Transform* background = status->Find(name);
        if (auto* widget = background ? background->Owner().Get<UIWidget>() : nullptr)
            widget->SetSize(m_row_width, height);
    }
    // The highlight wins over the head, so row 0 can be highlighted. Below the head, odd rows are
    // normal and even ones dark.
    if (auto* group = status->Owner().Get<ZRTabGroup>())
        group->Active(number == m_highlight_row_idx ? "highlight_bg"
                      : number == 0                 ? "header_bg"
                      : number % 2 == 1             ? "normal_bg"
                                                    : "dark_bg");
}

void ZRGrid::LayOut() {
    const auto tree = m_grid_root_trans ? RenderUtil::GenerateRenderTree(m_grid_root_trans.Get()) : nullptr;
    if (!tree) return;
    const float width = tree->m_node->m_size.x;
    RenderUtil::SetRenderTreeDirty(*tree);
    RenderUtil::UpdateUI(*tree, true);
    // An empty table will need its width again.
    if (tree->m_node && !tree->m_node->m_auto_width) tree->m_node->m_size.x = width;
    auto* own = Owner().Get<RenderContainer>();
    if (!own || !tree->m_node) return;
    const float height = tree->m_node->m_size.y;
    const Transform* parent = GetTransform().Parent();
    // The comparison needs the old height, so it comes before the new one is stored. The parent is
    // laid out again only when the height has changed.
    if (auto* above = parent ? parent->Owner().Get<RenderContainer>() : nullptr;
        above && own->m_size.y != height)
        above->SetDirty();
    own->m_size.y = height;
}

// ---- Tests

void ZRGrid::SetEditorItems(int col_num, int highlight_row_idx, int row_num) {
    m_col_num = col_num;
    m_editor_rhl = highlight_row_idx;
    m_editor_row_num = row_num;
}

// Fills the table in turn with the templates that aren't rows, cells or lines: two templates in
// three columns and two rows make six cells, A B A B A B. Without such templates no cell is added,
// which also avoids dividing by zero. The highlighted row counts from 1 here, so 0 becomes -1,
// none.
void ZRGrid::UseEditorItems() {
    m_item_temp_list.clear();
    std::vector<std::string> contents;
    for (const auto& part : ChildrenOf(m_grid_pool_root.Get())) {
        const std::string& name = part->Name();
        if (name != kColumnLine && name != kCell && name != grid_row_item_name && name != grid_row_line_name)
            contents.push_back(name);
    }
    for (int i = 0; !contents.empty() && i < m_col_num * m_editor_row_num; ++i)
        AddItems(contents[static_cast<size_t>(i) % contents.size()], engine::List(1), {}, {});
    UpdateView(m_col_num, m_editor_rhl - 1);
}

}  // namespace game
