#include "ui/widgets/restore_gray_color.h"

#include <algorithm>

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
    // While the object is being switched on, those below it don't count as active yet.
    if (!m_box) m_box = Owner().GetBelow<engine::BoxCollider>(true);
    if (!m_is_gray) return;
    // In the copy of a grey tree, the one that was switched off.
    const auto boxes = Owner().GetAllBelow<engine::BoxCollider>(true);
    const auto locked = std::ranges::find_if(boxes, [](const auto* box) { return !box->IsEnabled(); });
    if (locked != boxes.end()) m_box = *locked;
}

std::vector<engine::Color> RestoreGrayColor::OwnColors() const {
    std::vector<engine::Color> colors;
    if (m_is_gray)
        for (const WidgetColor& item : m_widgets)
            colors.push_back(item.color);
    return colors;
}

void RestoreGrayColor::SetGray() {
    Show(true);
}

void RestoreGrayColor::Reset() {
    Show(false);
}

void RestoreGrayColor::Show(bool gray) {
    TryInit();
    // A collider that was hidden meanwhile, such as a lock's, takes no clicks anyway.
    if (gray && !m_is_gray && !(m_box && m_box->Owner().IsActive()))
        if (auto* box = Owner().GetBelow<engine::BoxCollider>()) m_box = box;
    m_is_gray = gray;
    for (const WidgetColor& item : m_widgets)
        if (item.widget) SetAtOnce(*item.widget, kColor<engine::UIWidget>, gray ? item.gray : item.color);
    if (m_box) m_box->SetEnabled(!gray);
}

}  // namespace game
