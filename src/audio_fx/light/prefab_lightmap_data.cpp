/*
 * Merges a template's own lightmaps into the scene's shared list and turns each renderer's index
 * into the template's list into one for the scene's. Apply first drops dead entries, which shifts
 * the numbers behind them, so the running instances look up their places again before this one
 * does.
 */
#include "audio_fx/light/prefab_lightmap_data.h"

#include <algorithm>

#include "platform/drawing/render_settings.h"
#include "platform/engine/scene.h"

namespace game {

void PrefabLightmapData::Apply() {
    if (m_RendererInfo.empty()) return;
    auto& scene = engine::RenderSettings::lightmaps;
    // Dropping unloaded lightmaps gives the later ones new numbers.
    if (std::erase_if(scene, [](const engine::Ref<engine::Texture>& lightmap) { return !lightmap; }) > 0)
        for (PrefabLightmapData* shown : engine::Scene::All<PrefabLightmapData>())
            if (shown->IsRunning() && !shown->m_RendererInfo.empty()) shown->PointRenderers();
    PointRenderers();
}

void PrefabLightmapData::PointRenderers() {
    auto& scene = engine::RenderSettings::lightmaps;
    // Only entries from before this call are searched. If the scene holds {A, B} and m_Lightmaps
    // is {B, C}, places becomes {1, 2} and C is appended.
    const auto known = static_cast<std::ptrdiff_t>(scene.size());
    std::vector<int> places;  // in the scene's list, for each own lightmap
    for (const engine::Ref<engine::Texture>& lightmap : m_Lightmaps) {
        const auto found = std::find(scene.begin(), scene.begin() + known, lightmap);
        places.push_back(found == scene.begin() + known ? static_cast<int>(scene.size())
                                                        : static_cast<int>(found - scene.begin()));
        if (found == scene.begin() + known) scene.push_back(lightmap);
    }
    for (const RendererInfo& info : m_RendererInfo) {
        // A negative index becomes a huge unsigned number, so the one comparison below rejects it
        // as well as an index past the end.
        const auto index = static_cast<size_t>(info.lightmapIndex);
        if (!info.renderer || index >= places.size()) continue;
        info.renderer->lightmapIndex = places[index];
        info.renderer->lightmapScaleOffset = info.lightmapOffsetScale;
    }
}

}  // namespace game
