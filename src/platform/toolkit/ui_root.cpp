/*
 * Keeps a widget tree scaled to the screen, again each frame.
 */
#include "platform/toolkit/ui_root.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"

namespace engine {

int UIRoot::ActiveHeight() const {
    Vector2 screen = Screen::Size();
    if (screen.x <= 0 || screen.y <= 0) return std::max(manualHeight, 1);
    auto height_for_width =
        static_cast<int>(std::lround(static_cast<float>(manualWidth) * screen.y / screen.x));
    // The larger height wins: a 750 x 1334 design on a 1125 x 2436 screen gives 1624, so its full
    // width still fits.
    return std::max({manualHeight, height_for_width, 1});
}

void UIRoot::UpdateScale() {
    float scale = 2 / static_cast<float>(ActiveHeight());
    GetTransform().SetLocalScale({scale, scale, scale});
}

}  // namespace engine
