#include "ui/widgets/zr_progress.h"

#include "core/text/numbers.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "ui/api/ui_util.h"

namespace game {

using engine::Transform;
using engine::UIProgressBar;

void ZRProgress::UpdateView(int cur_val, int max_val, int gain_val) {
    const auto set = [&](const char* name, double value) {
        const Transform* bar = GetTransform().Find(name);
        auto* slider = bar ? bar->Owner().Get<UIProgressBar>() : nullptr;
        if (slider) slider->SetValue(static_cast<float>(max_val > 0 ? value / max_val : 0));
    };
    set("progress_before", cur_val);
    set("progress_after", gain_val >= 1 ? static_cast<double>(cur_val) + gain_val : 0);
}

void ZRProgressStepBar::UpdateView(int64_t slider_value,
                                   const std::optional<std::vector<int64_t>>& value_list) {
    const bool is_first = !m_slider;
    if (is_first) {
        m_slider = Owner().Get<UIProgressBar>();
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
    const std::vector<Transform*> old = root->Children();
    for (Transform* step : old)
        m_item_pool.AddItem(step, false, ZRItemPool::NO_INDEX);
    const int width = m_slider->foregroundWidget->Width();
    const int segment = m_value_list.empty() ? 0 : width / static_cast<int>(m_value_list.size());
    int x = segment - width / 2;
    for (size_t i = 0; i < m_value_list.size(); ++i, x += segment) {
        Transform* step = m_item_pool.GetItem("step_item", 0, true);
        if (!step) break;
        step->SetLocalPosition({static_cast<float>(x), 0, 0});
        if (Transform* label = step->Find("label_desc"))
            UiUtil::SetLabel(label, "(" + Util::LongValueToCommaString(m_value_list[i]) + ")");
        Transform* split = step->Find("split_sp");
        if (!split) continue;
        split->Owner().SetActive(i + 1 < m_value_list.size());
        split->SetLocalPosition({5, 0, 0});
    }
    m_item_pool.SetOtherDeactive();
}

void ProgressAnimation::AddProgressAnimation(int end_slider, int exceed_count) {
    m_exceed_count += exceed_count;
    m_end_slider = static_cast<float>(end_slider);
    m_grow_done = false;
}

void ProgressAnimation::ProgressGrowUp() {
    if (!m_slider) return;
    float value = m_slider->Value() + m_speed * engine::Time::Delta();
    bool is_over = false;
    if (m_cur_exceed_count < m_exceed_count) {
        if (value >= 1) {
            ++m_cur_exceed_count;
            value = 0;
        }
    } else if (value >= m_end_slider) {
        value = m_end_slider;
        m_exceed_count = m_cur_exceed_count = 0;
        is_over = m_grow_done = true;
    }
    m_slider->SetValue(value);
    if (is_over) onProgressAnimationFinish();
    onProgressAnimationChange();
}

void AnimatedFillAmount::SwitchedOn() {
    mBasicSprite = Owner().Get<engine::UISprite>();
    LateUpdate();
}

void AnimatedFillAmount::LateUpdate() {
    if (mBasicSprite) mBasicSprite->fillAmount = fillAmount;
}

}  // namespace game
