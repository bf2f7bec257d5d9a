/*
 * Numbers the widgets' depths upwards from the offset; an empty slot still uses up its number.
 */
#include "ui/widgets/widget_offset_order.h"

#include "platform/toolkit/ui_widget.h"

namespace game {

void WidgetOffsetOrder::UpdateOffset() {
    for (size_t i = 0; i < widgets.size(); ++i)
        if (widgets[i]) widgets[i]->depth = offset + static_cast<int>(i);
}

}  // namespace game
