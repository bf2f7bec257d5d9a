/*
 * Keeps a widget's icon in step with its name while the widget is hidden, shown and copied.
 * SetIconName and SwitchedOn start a load through IconUtil, whose handler puts back the border and
 * type that InitTexRef stored. Apart from that, a coroutine looks at the widget at the end of each
 * frame until the named texture is there, and then calls LoadedCallback. InitTexRef has to come
 * before the first load, or it would store what the load has changed.
 */
#include "ui/icons/zr_icon.h"

#include <algorithm>
#include <utility>

#include "platform/engine/scene_object.h"
#include "resources/res_mgr.h"
#include "ui/icons/icon_util.h"

namespace game {
namespace {

constexpr int kLarge = 256;

// Cuts the prefix off, so that the rest can be compared with m_icon_name and handed to
// AsynUnloadIcon.
std::string NameOf(const engine::Texture& texture) {
    const std::string_view prefix = ResMgr::s_dyn_prefix;
    return texture.name.starts_with(prefix) ? texture.name.substr(prefix.size()) : texture.name;
}

}  // namespace

void ZRIcon::SwitchedOn() {
    InitTexRef();
    const auto* picture = Owner().Get<engine::UIPicture>();
    // The longer side counts, and 256 itself is not large yet: 300 by 40 is large, 256 by 256 is
    // not.
    const bool is_large = picture && std::max(picture->Width(), picture->Height()) > kLarge;
    is_syn = picture != nullptr;
    // An instance that has loaded before looks for a missing texture; one that has not goes by
    // m_is_coming.
    const bool comes_back = m_has_asked ? picture && !picture->GetTexture() : m_is_coming;
    if (!m_icon_name.empty() && (is_large || m_is_static || comes_back)) {
        Load();
        FitWhenLoaded();
        // A fresh load makes the callback due again, even if it has been called before.
        m_waits = static_cast<bool>(LoadedCallback);
    }
    if (m_waits) StartWait();
}

// Runs once, before the first icon is loaded.
void ZRIcon::InitTexRef() {
    auto* widget = Owner().Get<engine::UITexture>();
    if (m_has_init || !widget) return;
    m_has_init = true;
    m_tex_border = widget->border;
    m_tex_type = widget->type;
    widget->mainTexture = nullptr;
}

void ZRIcon::Load() {
    m_has_asked = m_is_coming = true;
    // The load may outlast this component, so the handler holds a reference and gives up when that
    // is empty.
    const auto restore = [self = engine::Ref<ZRIcon>(this)](engine::Texture*) {
        if (!self) return;
        self->m_is_coming = false;
        self->RestoreDesign();
    };
    IconUtil::LoadIcon(&GetTransform(), m_icon_name, restore, is_syn, m_default_icon_name);
}

void ZRIcon::SetIconName(const std::string& name, bool is_static, bool is_editor) {
    if (name.empty()) return;
    if (!is_editor) {
        InitTexRef();
        m_has_init = true;  // a widget that the load adds has no designed border and type to store
        UnInit();
    }
    m_icon_name = name;
    m_is_static = is_static;
    const engine::Ref<ZRIcon> self = this;
    if (!is_editor) Load();
    if (self) FitWhenLoaded();
}

void ZRIcon::CleanIcon() {
    // With no name ShowsIcon stays false, so a running wait goes on until a new name is set and
    // shown.
    m_icon_name.clear();
    if (auto* widget = Owner().Get<engine::UITexture>()) widget->mainTexture = nullptr;
    // The placeholder that was shown during the load has changed border and type.
    if (std::exchange(m_is_coming, false)) RestoreDesign();
}

void ZRIcon::RestoreDesign() {
    auto* widget = Owner().Get<engine::UITexture>();
    if (!widget) return;
    widget->type = m_tex_type;
    widget->border = m_tex_border;
}

void ZRIcon::UnInit() {
    const auto* picture = Owner().Get<engine::UIPicture>();
    const engine::Texture* texture = picture ? picture->GetTexture() : nullptr;
    // Goes by the texture's size, while SwitchedOn goes by the widget's.
    if (!texture || std::max(texture->width, texture->height) <= kLarge) return;
    ResMgr::AsynUnloadIcon(NameOf(*texture));
}

void ZRIcon::SetLoadMergeSize(bool need_merge, int width, int height) {
    m_need_merge = need_merge;
    m_limit_width = width;
    m_limit_height = height;
}

void ZRIcon::FitWhenLoaded() {
    if (!m_need_merge) return;
    // Takes the place of a callback set earlier. The box is copied, so a later SetLoadMergeSize
    // has no effect on this callback.
    SetLoadedCallback([width = m_limit_width, height = m_limit_height](engine::UIWidget* widget) {
        const auto* picture = dynamic_cast<engine::UIPicture*>(widget);
        if (const auto* texture = picture ? picture->GetTexture() : nullptr)
            IconUtil::Fit(*widget, *texture, width, height);
    });
}

void ZRIcon::SetLoadedCallback(WidgetHandler callback) {
    LoadedCallback = std::move(callback);
    m_waits = static_cast<bool>(LoadedCallback);
    if (m_waits) StartWait();
}

// Replaces the running wait: two of them would call the newest callback twice.
void ZRIcon::StartWait() {
    m_wait.Stop();
    if (IsRunning()) m_wait = Run(WaitLoaded());
}

engine::Step ZRIcon::WaitLoaded() {
    for (;;) {
        auto* picture = Owner().Get<engine::UIPicture>();
        // m_waits stays set here, so the next SwitchedOn starts the wait anew.
        if (!picture) co_return;
        co_await engine::EndOfFrame{};
        picture = Owner().Get<engine::UIPicture>();
        if (!picture || !ShowsIcon(*picture)) continue;
        // Cleared before the call, since the callback may set a new one and with it a new wait.
        m_waits = false;
        const WidgetHandler callback = LoadedCallback;
        callback(picture);
        co_return;
    }
}

// Compares the whole name: one name may be the end of another.
bool ZRIcon::ShowsIcon(const engine::UIPicture& picture) const {
    const engine::Texture* texture = picture.GetTexture();
    return texture && !m_icon_name.empty() && NameOf(*texture) == m_icon_name;
}

}  // namespace game
