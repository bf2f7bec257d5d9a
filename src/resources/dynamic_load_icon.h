#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/toolkit/ui_picture.h"

namespace game {

// Waits on a texture widget until its icon has been fetched, then shows it and goes.
class DynamicLoadIcon : public engine::Component {
  public:
    void SetIcon(const std::string& icon);
    void StopSetIcon();

    // How large the icon is to be; the first that is set counts.
    void SetIconLimitSize(float size) { m_icon_size = size; }  // of the longer side
    void SetIconRelativeSize(float factor) { m_icon_relative_size = factor; }
    void SetPixelPerfect() { m_pixel_perfect = true; }

    // Frames the widget until then.
    void CacheTexInfo();

    void CheckLoadIcon();
    void DelayLoadIcon();
    void RealDelayLoadIcon();

  private:
    void LookAgain();
    void RestoreTexInfo();
    void Resize();

    std::string m_icon_name;
    float m_icon_size = -1;
    float m_icon_relative_size = -1;
    bool m_pixel_perfect = false;

    bool m_has_init = false;
    engine::Ref<engine::UITexture> m_tex;
    engine::Vector4 m_size;
    engine::UITexture::Type m_tex_type = engine::UITexture::Type::Simple;
};

}  // namespace game
