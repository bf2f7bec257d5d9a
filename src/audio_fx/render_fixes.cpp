/*
 * Adjusts how objects are drawn by changing a texture, a light or a material's shader once. The
 * two components act on their own object when they start, while ShaderUtil looks for a renderer
 * below the given transform. Texture and shader changes go through the renderer's shared material,
 * not through a copy for the object.
 */
#include "audio_fx/render_fixes.h"

#include "core/logs/debuger.h"
#include "platform/drawing/light.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/assets.h"
#include "platform/engine/scene.h"
#include "resources/res_mgr.h"

namespace game {

using engine::Renderer;

void MipmapBiasByDeviceLevel::Created() {
    const auto* renderer = Owner().Get<Renderer>();
    const engine::Material* material = renderer ? renderer->SharedMaterial() : nullptr;
    if (engine::Texture* texture = material ? material->MainTexture() : nullptr) {
        texture->mipMapBias = static_cast<float>(ResMgr::IsHighProfileDevice()     ? high_mipmapbias
                                                 : ResMgr::IsMediumProfileDevice() ? medium_mipmapbias
                                                                                   : low_mipmapbias);
    } else {
        // Names the first missing link: without a renderer there is no material either, so the
        // order of the tests matters.
        const char* missing = !renderer   ? "No MeshRenderer: "
                              : !material ? "No Material: "
                                          : "No MainTexture: ";
        Debuger::LogError(std::string("MipmapBiasByDeviceLevel ") + missing + Name());
    }
    // Removes this component, not its object, whether or not a texture was found.
    engine::Scene::Destroy(this);
}

void Lightcullingmask::Started() {
    if (auto* light = Owner().Get<engine::Light>()) light->LightOnly(Owner().layer);
}

namespace {

template <class Kind>
bool GiveShader(const engine::Transform* trans, const char* path) {
    const auto* renderer = trans ? trans->Owner().GetBelow<Kind>() : nullptr;
    if (!renderer) return false;
    auto* shader = engine::Assets::Load<engine::Shader>(path);
    if (engine::Material* material = renderer->SharedMaterial(); material && shader)
        material->shader = shader;
    // Only says that a renderer was found; without a material or a shader nothing was changed.
    return true;
}

}  // namespace

bool ShaderUtil::FixDragonModel(engine::Transform* trans) {
    return GiveShader<engine::SkinnedMeshRenderer>(trans, "Shader/Dragon-shader/vix-Dragon-meterials05");
}

bool ShaderUtil::FixDragonFence(engine::Transform* trans) {
    return GiveShader<engine::MeshRenderer>(trans, "Shader/Dragon-shader/vix-Dragon-scene01");
}

}  // namespace game
