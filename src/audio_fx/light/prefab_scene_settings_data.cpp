/*
 * Keeps a shared list of the switched-on instances and copies the fog of the newest one into the
 * global render settings. Switching one off gives the fog back to the latest that remains, or
 * disables it when none does.
 */
#include "audio_fx/light/prefab_scene_settings_data.h"

#include <vector>

#include "resources/res_mgr.h"

namespace game {

// The enabled instances; the last one's fog applies.
static std::vector<engine::Ref<PrefabSceneSettingsData>>& Shown() {
    static std::vector<engine::Ref<PrefabSceneSettingsData>> shown;
    return shown;
}

void PrefabSceneSettingsData::Created() {
    // Changes the field that Apply copies later. Before ResMgr is initialised the tier isn't asked
    // for and the field stays as set.
    if (ResMgr::m_has_init && ResMgr::IsLowProfileDevice()) fog = false;
}

void PrefabSceneSettingsData::SwitchedOn() {
    Shown().emplace_back(this);
    Apply();
}

void PrefabSceneSettingsData::SwitchedOff() {
    // Dead references go as well, so back() below is a live instance.
    std::erase_if(Shown(), [this](const auto& one) { return !one || one == this; });
    if (Shown().empty())
        engine::RenderSettings::fog.enabled = false;
    else
        Shown().back()->Apply();
}

void PrefabSceneSettingsData::Apply() const {
    engine::RenderSettings::fog = {fog, fogColor, fogDensity, fogMode, fogStartDistance, fogEndDistance};
}

}  // namespace game
