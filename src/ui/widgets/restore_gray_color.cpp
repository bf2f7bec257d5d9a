#include "ui/widgets/restore_gray_color.h"

#include "core/scene/scene_graph.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "ui/api/tween_values.h"
#include "ui/api/ui_util.h"

namespace game {

void RestoreGrayColor::TryInit() {
    if (mInit) return;
    mInit = true;
    const engine::Color label_gray = UiUtil::IntToColor("#c7c8c8ff");
    std::vector<engine::UIPicture*> pictures;
    Util::GetAllWidget(&GetTransform(), pictures);
    for (engine::UIPicture* picture : pictures)
        m_widgets.push_back({picture, picture->color, {0, 0, 0, 1}});
    std::vector<engine::UILabel*> labels;
    Util::GetAllWidget(&GetTransform(), labels);
    for (engine::UILabel* label : labels)
        m_widgets.push_back({label, label->color, label_gray});
    m_is_gray = !m_widgets.empty() && m_copied_colors.size() == m_widgets.size();
    for (size_t i = 0; m_is_gray && i < m_widgets.size(); ++i)
        m_widgets[i].color = m_copied_colors[i];
    m_box = Owner().GetBelow<engine::BoxCollider>();
    if (!m_box) m_box = Owner().GetBelow<engine::BoxCollider>(true);  // all may be hidden
}

std::vector<engine::Color> RestoreGrayColor::OwnColors() const {
    std::vector<engine::Color> colors;
    for (const WidgetColor& item : m_widgets) {
        if (!m_is_gray) break;
        colors.push_back(item.color);
        if (item.widget && !item.was_at_rest) colors.back().a = item.widget->Alpha();
    }
    return colors;
}

void RestoreGrayColor::SetGray() {
    Show(true);
}

void RestoreGrayColor::Reset() {
    Show(false);
}

void RestoreGrayColor::MakeLikeNew() {
    const bool was_unclickable = !m_is_gray && m_box && !m_box->IsEnabled();
    Reset();
    if (was_unclickable) m_box->SetEnabled(false);
}

void RestoreGrayColor::SwitchedOff() {
    const bool was_gray = m_is_gray;
    if (was_gray) Reset();  // else what scripts have coloured stays
    m_was_gray = was_gray;
}

void RestoreGrayColor::Show(bool gray) {
    TryInit();
    const bool was_gray = std::exchange(m_is_gray, gray);
    m_was_gray = false;
    for (WidgetColor& item : m_widgets) {
        if (!item.widget) continue;
        engine::Color color = gray ? item.gray : item.color;
        const float alpha = item.widget->Alpha();
        if (gray && !was_gray) item.was_at_rest = alpha > 0 && alpha == item.color.a;
        if (!item.was_at_rest || alpha != (was_gray ? item.gray : item.color).a) color.a = alpha;
        SetAtOnce(*item.widget, kColor<engine::UIWidget>, color);
    }
    if (m_box) m_box->SetEnabled(!gray);
}

}  // namespace game
