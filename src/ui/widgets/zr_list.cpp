/*
 * Fits the list's container to the bounds of its items when automatic width is on, as the last
 * step of the base's UpdateView.
 */
#include "ui/widgets/zr_list.h"

#include "platform/engine/scene_object.h"
#include "platform/system/read_number.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/layout/render_container.h"

namespace game {

void ZRList::Arrange(RenderContainer* own, engine::Vector2 size) {
    if (!m_auto_width) return;
    const engine::Vector3 needed = engine::UIWidget::RelativeBounds(*m_objects_panel_trans).Size();
    if (own) {
        own->m_size = {needed.x, needed.y};
        if (!(own->m_size == size)) own->SetDirty();
    }
    // A size of 300 with items that need 200 puts the panel at x = 50.
    m_objects_panel_trans->SetLocalPosition({(size.x - needed.x) * 0.5f, 0, 0});
}

}  // namespace game
