/*
 * Sets up a bar with a numbered mark at 0 and at each value, and places the thumb at the filled
 * part. Each InitProgress call returns the old marks and lays out new ones, while Prepare does its
 * loading and takes over the thumb once.
 */
#include "ui/widgets/my_progress.h"

#include "core/scene/scene_graph.h"
#include "platform/toolkit/ui_slider.h"
#include "resources/resource_manager.h"
#include "ui/api/ui_util.h"
#include "ui/widgets/filled_part.h"

namespace game {

using engine::Transform;
using engine::UIProgressBar;

// A failed load leaves m_has_init false, so the next InitProgress tries again.
bool MyProgress::Prepare(UIProgressBar& slider) {
    if (m_has_init) return true;
    auto* mark = dynamic_cast<engine::SceneObject*>(ResourceManager::Load(thumb_item_path));
    if (!mark) return false;
    m_progress_obj_list.Init(&GetTransform(), mark, 0, 0, 1);
    // From now on the thumb is placed here, not by the bar.
    m_tran_thumb = std::exchange(slider.thumb, {});
    return m_has_init = true;
}

void MyProgress::InitProgress(std::vector<int> values, int cur_value) {
    auto* slider = Owner().Get<UIProgressBar>();
    if (values.empty() || !slider || !slider->foregroundWidget || !Prepare(*slider)) return;
    UiUtil::SetLabel(Util::GetTrans(&GetTransform(), "exp_value"), std::to_string(cur_value));
    m_progress_obj_list.ReturnAllItem();
    const int width = slider->foregroundWidget->Width();
    // Whole units: width 100 with three values gives 33, so the last mark stands at 99. The thumb
    // uses the full width.
    const int segment = width / static_cast<int>(values.size());
    const float first = slider->foregroundWidget->GetTransform().LocalPosition().x;
    // Computed before the 0 is inserted, which is only there to give the bar's start a mark: three
    // values make four marks.
    const float rate = FilledPart(values, cur_value);
    values.insert(values.begin(), 0);
    for (size_t i = 0; i < values.size(); ++i) {
        Transform* mark = m_progress_obj_list.AddItem();
        if (!mark) break;
        mark->SetLocalPosition({first + static_cast<float>(segment * static_cast<int>(i)), 0, 0});
        if (Transform* label = mark->Find("label")) UiUtil::SetLabel(label, std::to_string(values[i]));
    }
    if (m_tran_thumb)
        m_tran_thumb->SetLocalPosition(
            {first + rate * static_cast<float>(width), m_tran_thumb->LocalPosition().y, 0});
    slider->SetValue(rate);
}

}  // namespace game
