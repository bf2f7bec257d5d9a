#pragma once

#include <vector>

#include "platform/drawing/render_settings.h"
#include "platform/drawing/renderer.h"

// What a template brings along for the scene that it is put into.
namespace game {

// Light that was worked out ahead for the template's objects.
class PrefabLightmapData : public engine::Component {
  public:
    struct RendererInfo {
        engine::Ref<engine::Renderer> renderer;
        int lightmapIndex = 0;  // in the template's own list
        engine::Vector4 lightmapOffsetScale;
    };
    std::vector<RendererInfo> m_RendererInfo;
    std::vector<engine::Ref<engine::Texture>> m_Lightmaps;

    const std::vector<engine::Ref<engine::Texture>>& GetLightmaps() const { return m_Lightmaps; }
    // Puts the lightmaps into the scene's list and tells the renderers where.
    void Apply();

    void SwitchedOn() override { Apply(); }
};

class PrefabSceneSettingsData : public engine::Component {
  public:
    bool fog = false;  // never on weak devices
    engine::Color fogColor;
    float fogDensity = 0;
    engine::Fog::Mode fogMode = engine::Fog::Mode::Linear;
    float fogStartDistance = 0;
    float fogEndDistance = 0;

    void Created() override;
    void SwitchedOn() override;
};

}  // namespace game
