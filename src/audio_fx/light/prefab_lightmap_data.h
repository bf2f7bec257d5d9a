#pragma once

#include <vector>

#include "platform/drawing/renderer.h"

namespace game {

// Lightmaps that come with a template. They are added to the scene's list when the template is switched on,
// because renderers refer to lightmaps by their number in that list.
class PrefabLightmapData : public engine::Component {
  public:
    struct RendererInfo {
        engine::Ref<engine::Renderer> renderer;
        int lightmapIndex = 0;  // in m_Lightmaps
        engine::Vector4 lightmapOffsetScale;
    };
    std::vector<RendererInfo> m_RendererInfo;
    std::vector<engine::Ref<engine::Texture>> m_Lightmaps;

    const std::vector<engine::Ref<engine::Texture>>& GetLightmaps() const { return m_Lightmaps; }
    void Apply();

    void SwitchedOn() override { Apply(); }

  private:
    void PointRenderers();  // at its lightmaps, which are added where they are missing
};

}  // namespace game
