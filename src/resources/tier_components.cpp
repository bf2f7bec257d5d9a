/*
 * Fits a fresh object to the device's profile or to a material named in its data, once, at
 * creation.
 */
#include "resources/tier_components.h"

#include "core/logs/debuger.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/scene.h"
#include "resources/res_mgr.h"

namespace game {

void LeveledAsset::Created() {
    const auto drop = [this](const char* detail) {
        if (engine::Transform* child = GetTransform().Find(detail))
            engine::Scene::Destroy(&child->Owner());
        else
            Debuger::LogError("LeveledAsset: " + Name() + " no " + detail + " node");
    };
    // A device of the middle profile fails only the first test and loses "h" alone; a low one
    // loses both.
    if (!ResMgr::IsHighProfileDevice()) drop("h");
    if (ResMgr::IsLowProfileDevice()) drop("m");
    // The choice is made once, so the component has no further use.
    engine::Scene::Destroy(this);
}

void LoadMaterial::Created() {
    auto* renderer = Owner().Get<engine::Renderer>();
    if (!renderer) return;
    // If nothing is loaded or it is no material, the renderer keeps what it has.
    if (auto* material = dynamic_cast<engine::Material*>(ResMgr::GetMaterial(materialName)))
        renderer->SetMaterial(material);
}

}  // namespace game
