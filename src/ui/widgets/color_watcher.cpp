#include "ui/widgets/color_watcher.h"

#include "platform/engine/scene_object.h"

namespace game {

void ColorWatcher::Started() {
    img = Owner().Get<engine::UITexture>();
    if (img) lastColor = img->color;
}

void ColorWatcher::LateUpdate() {
    if (!img || img->color == lastColor) return;
    lastColor = img->color;
    // Only a change makes the toolkit draw it anew.
    img->color = {0, 0, 0, 0};
    img->color = lastColor;
}

}  // namespace game
