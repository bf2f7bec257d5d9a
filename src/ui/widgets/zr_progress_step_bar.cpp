/*
 * Fills a bar towards a value and marks the ends of its equal steps with pooled items. UpdateView
 * finds the bar and sets up the pool on its first call, rebuilds the steps then or when a list
 * comes, and sets the filling last, from the stored list.
 */
#include "ui/widgets/zr_progress_step_bar.h"

#include "core/text/numbers.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_slider.h"
#include "ui/api/ui_util.h"
#include "ui/widgets/filled_part.h"

namespace game {

using engine::Transform;

void ZRProgressStepBar::UpdateView(int64_t slider_value,
                                   const std::optional<std::vector<int64_t>>& value_list) {
    const bool is_first = !m_slider;
    if (is_first) {
        m_slider = Owner().Get<engine::UIProgressBar>();
        m_item_pool.Init(GetTransform().Find("step_root"));
    }
    if (!m_slider || !m_slider->foregroundWidget) return;
    if (value_list) m_value_list = *value_list;
    if (value_list || is_first) SetValueList();
    m_slider->SetValue(FilledPart(m_value_list, slider_value));
}

void ZRProgressStepBar::SetValueList() {
    Transform* root = m_item_pool.GetParent();
    if (!root) return;
    // A copy, so that handing the steps to the pool cannot disturb the loop. They go back first so
    // that the loop below can take them again.
    const std::vector<Transform*> old = root->Children();
    for (Transform* step : old)
        m_item_pool.AddItem(step, false, ZRItemPool::NO_INDEX);
    const int width = m_slider->foregroundWidget->Width();
    const int segment = m_value_list.empty() ? 0 : width / static_cast<int>(m_value_list.size());
    // The origin is the middle of the bar. A width of 300 with three values gives segments of 100
    // and steps at -50, 50 and 150, the right end of each segment.
    int x = segment - width / 2;
    for (size_t i = 0; i < m_value_list.size(); ++i, x += segment) {
        Transform* step = m_item_pool.GetItem("step_item", 0, true);
        if (!step) break;
        step->SetLocalPosition({static_cast<float>(x), 0, 0});
        if (Transform* label = step->Find("label_desc"))
            UiUtil::SetLabel(label, "(" + Util::LongValueToCommaString(m_value_list[i]) + ")");
        Transform* split = step->Find("split_sp");
        if (!split) continue;
        // The last step ends with the bar and needs no split.
        split->Owner().SetActive(i + 1 < m_value_list.size());
        split->SetLocalPosition({5, 0, 0});
    }
    m_item_pool.SetOtherDeactive();
}

}  // namespace game
