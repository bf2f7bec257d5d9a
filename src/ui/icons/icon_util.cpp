/*
 * Puts an icon on a widget, with a default picture as the second choice, and works out the size
 * that fits a texture into a box.
 */
#include "ui/icons/icon_util.h"

#include <algorithm>

#include "platform/engine/asset.h"
#include "platform/toolkit/ui_widget.h"
#include "resources/res_mgr.h"

namespace game {

void IconUtil::LoadIcon(engine::Transform* target, const std::string& name, TextureHandler callback,
                        bool synchronous, const std::string& default_name) {
    // Held across the first load; the second one asks this reference for its target.
    const engine::Ref<engine::Transform> kept = target;
    if (ResMgr::LoadIcon(target, name, "", false, callback, synchronous)) return;
    const std::string& shown = default_name.empty() ? m_default_icon : default_name;
    ResMgr::LoadIcon(kept.Get(), shown, shown, true, {}, true);
}

void IconUtil::Fit(engine::UIWidget& widget, const engine::Texture& texture, int width, int height) {
    if (texture.width <= 0 || texture.height <= 0) return;
    // The smaller ratio decides: 200 by 100 in a box of 100 by 100 gives 0.5, so 100 by 50.
    const double scale =
        std::min(static_cast<double>(width) / texture.width, static_cast<double>(height) / texture.height);
    widget.SetSize(static_cast<int>(scale * texture.width), static_cast<int>(scale * texture.height));
}

}  // namespace game
