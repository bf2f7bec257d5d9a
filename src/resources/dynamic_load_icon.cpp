/*
 * Shows an icon on a texture widget once its file can be read. SetIcon starts a look that repeats
 * each frame; when the file is there, the widget gets its own border and type back, the icon is
 * loaded and sized, and the component destroys itself.
 */
#include "resources/dynamic_load_icon.h"

#include <algorithm>
#include <utility>

#include "platform/engine/scene.h"
#include "resources/asset_names.h"
#include "resources/asset_places.h"
#include "resources/download_waits.h"
#include "resources/resource_manager.h"

namespace game {

void DynamicLoadIcon::SetIcon(const std::string& icon) {
    // The limit and the pixel-perfect flag are reset here, so set them after this call; the
    // relative size stays.
    m_pixel_perfect = false;
    m_icon_name = icon;
    m_icon_size = -1;
    CancelCalls();
    LookAgain();
}

// In the next frame: a longer delay would not end while the game is paused.
void DynamicLoadIcon::LookAgain() {
    CancelCalls("CheckLoadIcon");
    CallLater("CheckLoadIcon", 0, [this] { CheckLoadIcon(); });
}

void DynamicLoadIcon::StopSetIcon() {
    CancelCalls();
    RestoreTexInfo();
    m_has_init = false;
}

void DynamicLoadIcon::CacheTexInfo() {
    // Saving twice would record the frame set below as the widget's own look.
    if (m_has_init) return;
    m_tex = Owner().Get<engine::UITexture>();
    if (!m_tex) return;
    m_has_init = true;
    m_size = std::exchange(m_tex->border, {6, 6, 6, 6});
    m_tex_type = std::exchange(m_tex->type, engine::UITexture::Type::Focus);
}

void DynamicLoadIcon::RestoreTexInfo() {
    if (!m_has_init || !m_tex) return;
    m_tex->border = m_size;
    m_tex->type = m_tex_type;
}

void DynamicLoadIcon::CheckLoadIcon() {
    if (!IsReadable(kIconPackage, BundleName(m_icon_name))) return LookAgain();
    RestoreTexInfo();
    const engine::Ref<DynamicLoadIcon> self = this;
    // With no call left over, one that is pending after the load can only be a new wait.
    CancelCalls();
    RealDelayLoadIcon();
    // A file that turns out bad starts the next wait.
    if (!self || HasCall("CheckLoadIcon")) return;
    Resize();
    engine::Scene::DestroyNow(this);
}

void DynamicLoadIcon::Resize() {
    auto* widget = Owner().Get<engine::UITexture>();
    if (!widget || !widget->mainTexture) return;
    const auto width = static_cast<float>(widget->mainTexture->width);
    const auto height = static_cast<float>(widget->mainTexture->height);
    float factor = 1;
    // The longer side is scaled to the limit: 200 x 100 with a limit of 50 gives the factor 0.25
    // and 50 x 25.
    if (m_icon_size != -1)
        factor = m_icon_size / std::max({width, height, 1.0f});
    else if (m_icon_relative_size > 0)
        factor = m_icon_relative_size;
    else if (!m_pixel_perfect)
        return;
    widget->SetSize(static_cast<int>(width * factor), static_cast<int>(height * factor));
}

void DynamicLoadIcon::DelayLoadIcon() {
    CallLater("RealDelayLoadIcon", 0.2, [this] { RealDelayLoadIcon(); });
}

void DynamicLoadIcon::RealDelayLoadIcon() {
    ResourceManager::HandedIn().load_icon(&GetTransform(), m_icon_name, false);
}

}  // namespace game
