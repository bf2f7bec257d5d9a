#include "resources/tier_components.h"

#include "core/debuger.h"
#include "platform/engine/scene.h"
#include "resources/named_components.h"
#include "resources/res_mgr.h"

namespace game {

void LeveledAsset::Created() {
    const auto drop = [this](const char* detail) {
        if (engine::Transform* child = GetTransform().Find(detail))
            engine::Scene::Destroy(&child->Owner());
        else
            Debuger::LogError("LeveledAsset: " + Name() + " no " + detail + " node");
    };
    if (!ResMgr::IsHighProfileDevice()) drop("h");
    if (ResMgr::IsLowProfileDevice()) drop("m");
    engine::Scene::Destroy(this);
}

void LoadMaterial::Created() {
    engine::Component* renderer = NamedOn(Owner(), "Renderer");
    engine::Object* material = renderer ? ResMgr::GetMaterial(materialName) : nullptr;
    if (material) SetNamed(*renderer, "material", material);
}

}  // namespace game
