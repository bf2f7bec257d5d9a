/*
 * Hands a template's lightmaps and fog over to the scene-wide render settings each time its object
 * is switched on, with the fog turned off beforehand on low-profile devices.
 */
#include "audio_fx/template_settings.h"

#include <algorithm>

#include "resources/res_mgr.h"

namespace game {

using engine::RenderSettings;

void PrefabLightmapData::Apply() {
    if (m_RendererInfo.empty()) return;
    auto& scene = RenderSettings::lightmaps;
    std::erase_if(scene, [](const engine::Ref<engine::Texture>& lightmap) { return !lightmap; });
    const auto known = static_cast<std::ptrdiff_t>(scene.size());
    // Translates the template's lightmap numbers into the scene's. With A and B in the scene and B
    // and C in the template, places becomes 1, 2, so a renderer numbered 1 gets 2.
    std::vector<int> places;
    for (const engine::Ref<engine::Texture>& lightmap : m_Lightmaps) {
        const auto found = std::find(scene.begin(), scene.begin() + known, lightmap);
        places.push_back(found == scene.begin() + known ? static_cast<int>(scene.size())
                                                        : static_cast<int>(found - scene.begin()));
        if (found == scene.begin() + known) scene.push_back(lightmap);
    }
    for (const RendererInfo& info : m_RendererInfo) {
        // A negative index turns into a huge size_t and so fails the same range check as one that
        // is too large.
        const auto index = static_cast<size_t>(info.lightmapIndex);
        if (!info.renderer || index >= places.size()) continue;
        info.renderer->lightmapIndex = places[index];
        info.renderer->lightmapScaleOffset = info.lightmapOffsetScale;
    }
}

void PrefabSceneSettingsData::Created() {
    if (ResMgr::m_has_init && ResMgr::IsLowProfileDevice()) fog = false;
}

void PrefabSceneSettingsData::SwitchedOn() {
    RenderSettings::fog = {fog, fogColor, fogDensity, fogMode, fogStartDistance, fogEndDistance};
}

}  // namespace game
