/*
 * Registers the list, grid, reward and progress components with the engine, so that their members
 * can be reached by name. DescribeFilledWidgets hands the classes to DescribeAll; for each there
 * is a Describe overload, told apart by its Class<T> argument, that states the base and pairs
 * strings with member pointers. A new component needs both an overload and an entry in that list.
 * The strings are independent of the C++ identifiers: renaming a member leaves its registered name
 * as it was.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "ui/widgets/animated_fill_amount.h"
#include "ui/widgets/describe_widgets.h"
#include "ui/widgets/my_offset_progress.h"
#include "ui/widgets/my_progress.h"
#include "ui/widgets/progress_animation.h"
#include "ui/widgets/zr_grid.h"
#include "ui/widgets/zr_list.h"
#include "ui/widgets/zr_list_base.h"
#include "ui/widgets/zr_marquee.h"
#include "ui/widgets/zr_percent.h"
#include "ui/widgets/zr_progress.h"
#include "ui/widgets/zr_progress_step_bar.h"
#include "ui/widgets/zr_reward.h"
#include "ui/widgets/zr_select.h"

namespace game {

using engine::Class;
using engine::Component;

// Holds what ZRList and ZRSelect share. Both name this class as their base, and unlike them it
// doesn't call ForScripts itself.
void Describe(Class<ZRListBase>& c) {
    c.Base<Component>()
        .Field("m_objects_panel_trans", &ZRListBase::m_objects_panel_trans)
        .Field("m_editor_item_str_list", &ZRListBase::m_editor_item_str_list)
        .Method("AddItems", &ZRListBase::AddItems)
        .Method("UpdateView", &ZRListBase::UpdateView);
}

void Describe(Class<ZRList>& c) {
    c.Base<ZRListBase>().Field("m_auto_width", &ZRList::m_auto_width).ForScripts();
}

// The number is a template argument so that the lambdas below capture nothing. Only then can the
// unary plus turn them into plain function pointers; an index known at run time would need a
// capture and wouldn't compile.
template <size_t kNumber>
void DescribeOffsets(Class<ZRSelect>& c) {
    using Places = std::vector<engine::Vector3>;
    // Names count from 1 and the array from 0: offset_list_1 is offset_lists[0]. The getter
    // returns a copy, so a changed list takes effect only when it is set again as a whole.
    c.StoredAccessor(
        "offset_list_" + std::to_string(kNumber),
        +[](ZRSelect& select) -> Places { return select.offset_lists[kNumber - 1]; },
        +[](ZRSelect& select, Places places) { select.offset_lists[kNumber - 1] = std::move(places); });
}

void Describe(Class<ZRSelect>& c) {
    c.Base<ZRListBase>().Method("SetOffsetListData", &ZRSelect::SetOffsetListData).ForScripts();
    // Expands to one DescribeOffsets call for each index, left to right. If kMostItems were 3, the
    // calls would be for 1, 2 and 3. offset_lists must have at least kMostItems elements.
    [&]<size_t... kIndex>(std::index_sequence<kIndex...>) {
        (DescribeOffsets<kIndex + 1>(c), ...);
    }
    (std::make_index_sequence<ZRSelect::kMostItems>());
}

// Built on Component, not on ZRListBase, so AddItems, UpdateView and the panel field are named
// here again. A member added to the ZRListBase description doesn't appear here.
void Describe(Class<ZRMarquee>& c) {
    c.Base<Component>()
        .Field("m_objects_panel_trans", &ZRMarquee::m_objects_panel_trans)
        .Field("m_editor_item_param", &ZRMarquee::m_editor_item_param)
        .Field("m_editor_item_str_list", &ZRMarquee::m_editor_item_str_list)
        .Field("m_editor_data", &ZRMarquee::m_editor_data)
        .Method("AddItems", &ZRMarquee::AddItems)
        .Method("UpdateView", &ZRMarquee::UpdateView)
        .Method("SetActiveIndex", &ZRMarquee::SetActiveIndex)
        .ForScripts();
}

// AddItems is registered together with a null default argument, UpdateView without one.
void Describe(Class<ZRGrid>& c) {
    c.Base<Component>()
        .Field("m_objects_panel_trans", &ZRGrid::m_objects_panel_trans)
        .Field("m_grid_root_trans", &ZRGrid::m_grid_root_trans)
        .Field("m_grid_pool_root", &ZRGrid::m_grid_pool_root)
        .Field("m_col_num", &ZRGrid::m_col_num)
        .Field("m_interlace", &ZRGrid::m_interlace)
        .Field("m_cell_tb_padding", &ZRGrid::m_cell_tb_padding)
        .Field("m_row_min_height", &ZRGrid::m_row_min_height)
        .Field("m_row_width", &ZRGrid::m_row_width)
        .Field("m_col_style", &ZRGrid::m_col_style)
        .Method("AddItems", &ZRGrid::AddItems, engine::Defaults(nullptr))
        .Method("UpdateView", &ZRGrid::UpdateView)
        .ForScripts();
}

// UpdateView is overloaded, so its bare address would be ambiguous. The casts pick the form with
// two callbacks and the one with the text alone; both go under one name.
void Describe(Class<ZRReward>& c) {
    using Update = void (ZRReward::*)(const std::string&, ZRReward::Callback, ZRReward::Callback);
    c.Base<Component>()
        .State("m_trans_callback", &ZRReward::m_trans_callback)
        .State("m_clk_callback", &ZRReward::m_clk_callback)
        .Field("scale", &ZRReward::scale)
        .Static("Init", &ZRReward::Init)
        .Static("GetRewardSizeByType", &ZRReward::GetRewardSizeByType)
        .Method("UpdateView", static_cast<Update>(&ZRReward::UpdateView))
        .Method("UpdateView", static_cast<void (ZRReward::*)(const std::string&)>(&ZRReward::UpdateView))
        .Method("OnHandleClick", &ZRReward::OnHandleClick)
        .ForScripts();
}

// The editor fields stand beside the ones they resemble, m_editor_count beside m_count for
// example, and each keeps a name of its own.
void Describe(Class<ZRPercent>& c) {
    c.Base<Component>()
        .Field("m_select_index", &ZRPercent::m_select_index)
        .Field("m_chance_list", &ZRPercent::m_chance_list)
        .Field("m_count", &ZRPercent::m_count)
        .Field("m_editor_count", &ZRPercent::m_editor_count)
        .Field("m_editor_chance_list", &ZRPercent::m_editor_chance_list)
        .Field("m_editor_select_index", &ZRPercent::m_editor_select_index)
        .Method("SetData", &ZRPercent::SetData)
        .Method("UpdateView", &ZRPercent::UpdateView)
        .ForScripts();
}

void Describe(Class<ZRProgress>& c) {
    c.Base<Component>().Method("UpdateView", &ZRProgress::UpdateView).ForScripts();
}

void Describe(Class<ZRProgressStepBar>& c) {
    c.Base<Component>()
        .Method("UpdateView", &ZRProgressStepBar::UpdateView, engine::Defaults(nullptr))
        .ForScripts();
}

void Describe(Class<MyProgress>& c) {
    c.Base<Component>();
}

// The offset is a share of the bar's width kept free at each end: 0.1 leaves the middle 80 percent
// for the marks.
void Describe(Class<MyOffsetProgress>& c) {
    c.Base<Component>().Field("offset", &MyOffsetProgress::offset);
}

void Describe(Class<ProgressAnimation>& c) {
    c.Base<Component>().Field("m_slider", &ProgressAnimation::m_slider);
}

void Describe(Class<AnimatedFillAmount>& c) {
    c.Base<Component>().Field("fillAmount", &AnimatedFillAmount::fillAmount);
}

// ZRListBase comes ahead of ZRList and ZRSelect, which name it as their base.
void DescribeFilledWidgets() {
    engine::DescribeAll<ZRListBase, ZRList, ZRSelect, ZRMarquee, ZRGrid, ZRReward, ZRPercent, ZRProgress,
                        ZRProgressStepBar, MyProgress, MyOffsetProgress, ProgressAnimation,
                        AnimatedFillAmount>();
}

}  // namespace game
