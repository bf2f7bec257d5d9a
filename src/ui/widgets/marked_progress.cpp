/*
 * Fills two kinds of progress bar whose steps are equally wide although their values aren't
 * equally far apart. In both, InitProgress prepares the bar once, returns the old marks to their
 * list, places new ones and sets the slider from FilledPart. MyProgress also moves the thumb
 * itself; MyOffsetProgress keeps the values, so that SetSliderValue can later move the bar without
 * new marks.
 */
#include "ui/widgets/marked_progress.h"

#include "core/scene/scene_graph.h"
#include "core/text/numbers.h"
#include "platform/system/log.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "resources/resource_manager.h"
#include "ui/api/ui_util.h"
#include "ui/widgets/zr_progress.h"

namespace game {

using engine::Transform;
using engine::UIProgressBar;

// Sets m_has_init only on success, so a mark that failed to load is tried again next time. The
// thumb is taken from the slider just once; a second exchange would replace it with an empty one.
bool MyProgress::Prepare(UIProgressBar& slider) {
    if (m_has_init) return true;
    auto* mark = dynamic_cast<engine::SceneObject*>(ResourceManager::Load(thumb_item_path));
    if (!mark) return false;
    m_progress_obj_list.Init(&GetTransform(), mark, 0, 0, 1);
    // From now on it is placed here, not by the bar.
    m_tran_thumb = std::exchange(slider.thumb, {});
    return m_has_init = true;
}

void MyProgress::InitProgress(std::vector<int> values, int cur_value) {
    auto* slider = Owner().Get<UIProgressBar>();
    // Prepare comes last, so the thumb stays with the slider if anything else is lacking. The
    // check for empty values also guards the division below.
    if (values.empty() || !slider || !slider->foregroundWidget || !Prepare(*slider)) return;
    UiUtil::SetLabel(Util::GetTrans(&GetTransform(), "exp_value"), std::to_string(cur_value));
    m_progress_obj_list.ReturnAllItem();
    const int width = slider->foregroundWidget->Width();
    // Whole numbers: a width of 200 with 3 values gives steps of 66.
    const int segment = width / static_cast<int>(values.size());
    const float first = slider->foregroundWidget->GetTransform().LocalPosition().x;
    // Must come before the 0 is inserted, which would count as one more step. For 10, 20, 40 and a
    // value of 15 this gives (1 + 0.5) / 3 = 0.5; with the 0 it would be 0.625.
    const float rate = FilledPart(values, cur_value);
    // Gives the start of the bar a mark too: three values make four marks.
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

void MyOffsetProgress::InitProgress(const std::vector<int>& values, int64_t cur_value) {
    // The slider is looked up only on the first call, so it has to be on the object by then.
    if (!m_has_init) {
        m_slider = Owner().Get<UIProgressBar>();
        m_progress_obj_list.Init(&GetTransform(), 0, 0, 1, false);
        m_has_init = true;
    }
    if (values.empty()) return engine::Log::Error("MyOffsetProgress Values error!");
    m_values = values;
    m_progress_obj_list.ReturnAllItem();
    if (!m_slider || !m_slider->foregroundWidget) return;
    PlaceMarks();
    // Whoever has begun sees it.
    constexpr float kLeast = 0.01f;
    const float rate = CalculateProgressValueRate(cur_value);
    Show(cur_value > 0 ? std::max(rate, kLeast) : rate);
}

// With width 200, offset 0.1 and four values, 160 is used and a step is 40. Marks then stand at
// -40, 0, 40 and 80 from the foreground's place, or start at -80 if the first value is 0.
void MyOffsetProgress::PlaceMarks() {
    const engine::UIWidget& foreground = *m_slider->foregroundWidget;
    const auto width = static_cast<float>(foreground.Width());
    const auto* picture = dynamic_cast<const engine::UIPicture*>(&foreground);
    m_border_offset = picture && width > 0 ? picture->Border().x / width : 0;
    const float used = width * (1 - 2 * offset);
    const float segment = used / static_cast<float>(m_values.size());
    float place = foreground.GetTransform().LocalPosition().x - used * 0.5f;
    if (m_values.front() != 0) place += segment;
    for (size_t i = 0; i < m_values.size(); ++i, place += segment) {
        Transform* mark = m_progress_obj_list.AddItem();
        if (!mark) break;
        mark->SetLocalPosition({place, 0, 0});
        if (Transform* label = mark->Find("label_desc"))
            UiUtil::SetLabel(label, "(" + Util::LongValueToCommaString(m_values[i]) + ")");
        // The last mark has no step after it, so its split is hidden.
        if (Transform* split = mark->Find("split_sp")) Util::SetActive(split, i + 1 < m_values.size());
    }
}

float MyOffsetProgress::CalculateProgressValueRate(int64_t value) const {
    if (value <= 0) return 0;
    const float rate = FilledPart(m_values, value);
    // The size test comes first because size() - 2 would wrap round for a single value. For 10,
    // 20, 40 the last step begins at 20; below that the border's share is taken off, but never
    // under 0.
    const bool is_last = m_values.size() < 2 || value >= m_values[m_values.size() - 2];
    return is_last ? rate : std::max(rate - m_border_offset, 0.0f);
}

void MyOffsetProgress::SetSliderValue(int value) {
    if (!m_has_init) return engine::Log::Error("You must InitProgress before using!");
    if (m_slider && m_slider->foregroundWidget) Show(CalculateProgressValueRate(value));
}

// Callers must have checked the slider and its foreground; only the background may be missing
// here.
void MyOffsetProgress::Show(float rate) {
    m_slider->SetValue(rate);
    const engine::UIWidget* background = m_slider->backgroundWidget.Get();
    if (!background) return;
    // The shift shrinks as the bar fills: with width 200 and offset 0.1 it is 20 at rate 0, 10 at
    // 0.5 and 0 when full.
    const float way = static_cast<float>(background->Width()) * offset * (1 - rate);
    m_slider->foregroundWidget->GetTransform().SetLocalPosition(background->GetTransform().LocalPosition() +
                                                                engine::Vector3(way, 0));
}

}  // namespace game
