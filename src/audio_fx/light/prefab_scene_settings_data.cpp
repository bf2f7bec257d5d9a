#include "audio_fx/light/prefab_scene_settings_data.h"

#include "resources/res_mgr.h"

namespace game {

void PrefabSceneSettingsData::Created() {
    if (ResMgr::m_has_init && ResMgr::IsLowProfileDevice()) fog = false;
}

void PrefabSceneSettingsData::SwitchedOn() {
    engine::RenderSettings::fog = {fog, fogColor, fogDensity, fogMode, fogStartDistance, fogEndDistance};
}

}  // namespace game
