/*
 * Spreads one mark for each value along the foreground of a bar and turns a current value into the
 * bar's filled part. InitProgress stores the values, has PlaceMarks set the marks and
 * m_border_offset, and then computes and shows the rate. SetSliderValue repeats only the computing
 * and showing, so it relies on what InitProgress stored.
 */
#include "ui/widgets/my_offset_progress.h"

#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "core/text/numbers.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "ui/api/ui_util.h"
#include "ui/widgets/filled_part.h"

namespace game {

using engine::Transform;

void MyOffsetProgress::InitProgress(const std::vector<int>& values, int64_t cur_value) {
    if (!m_has_init) {
        m_slider = Owner().Get<engine::UIProgressBar>();
        m_progress_obj_list.Init(&GetTransform(), 0, 0, 1, false);
        m_has_init = true;
    }
    if (values.empty()) return Debuger::LogError("MyOffsetProgress Values error!");
    m_values = values;
    m_progress_obj_list.ReturnAllItem();
    if (!m_slider || !m_slider->foregroundWidget) return;
    // Has to come before the rate is computed, which reads the m_border_offset that is set there.
    PlaceMarks();
    // Any progress is visible.
    constexpr float kLeast = 0.01f;
    const float rate = CalculateProgressValueRate(cur_value);
    Show(cur_value > 0 ? std::max(rate, kLeast) : rate);
}

void MyOffsetProgress::PlaceMarks() {
    const engine::UIWidget& foreground = *m_slider->foregroundWidget;
    const auto width = static_cast<float>(foreground.Width());
    const auto* picture = dynamic_cast<const engine::UIPicture*>(&foreground);
    m_border_offset = picture && width > 0 ? picture->Border().x / width : 0;
    // Width 200 and offset 0.1 leave 160; four values then get segments of 40. Around a centre of
    // 0 the marks stand at -40, 0, 40 and 80, or at -80, -40, 0 and 40 if the first value is 0 and
    // marks the start itself.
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
        if (Transform* split = mark->Find("split_sp")) Util::SetActive(split, i + 1 < m_values.size());
    }
}

float MyOffsetProgress::CalculateProgressValueRate(int64_t value) const {
    if (value <= 0) return 0;
    const float rate = FilledPart(m_values, value);
    // With values 10, 20 and 30, a value of 15 loses the border's part, while from 20 on the rate
    // stays whole. The lower limit of 0 matters for small rates, which the border could make
    // negative.
    const bool is_last = m_values.size() < 2 || value >= m_values[m_values.size() - 2];
    return is_last ? rate : std::max(rate - m_border_offset, 0.0f);
}

void MyOffsetProgress::SetSliderValue(int value) {
    if (!m_has_init) return Debuger::LogError("You must InitProgress before using!");
    if (m_slider && m_slider->foregroundWidget) Show(CalculateProgressValueRate(value));
}

void MyOffsetProgress::Show(float rate) {
    m_slider->SetValue(rate);
    const engine::UIWidget* background = m_slider->backgroundWidget.Get();
    if (!background) return;
    // The emptier the bar, the further the foreground moves right: with width 200 and offset 0.1
    // it is 15 at rate 0.25 and 0 at rate 1.
    const float way = static_cast<float>(background->Width()) * offset * (1 - rate);
    m_slider->foregroundWidget->GetTransform().SetLocalPosition(background->GetTransform().LocalPosition() +
                                                                engine::Vector3(way, 0));
}

}  // namespace game
