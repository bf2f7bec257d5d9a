/*
 * Turns hidden lengths into a bar's position and size.
 */
#include "platform/toolkit/ui_scroll_bar.h"

namespace engine {

void UIScrollBar::Show(float before, float after, float content, float view) {
    if (!(content > view)) {
        SetValue(0);
        SetBarSize(1);
        return;
    }
    const float first = Clamp01(before / content), hidden = first + Clamp01(after / content);
    // With 100 before, 300 after and 500 in all: 0.2 / 0.8 = 0.25.
    SetValue(hidden > 0.001f ? first / hidden : 1);
    SetBarSize(1 - hidden);
}

}  // namespace engine
