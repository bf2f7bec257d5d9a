/*
 * Looks up the device tier in ResMgr, picks one of three bias values for it and writes that to the
 * main texture of the object's shared material. The component then destroys itself, whether or not
 * a texture was found.
 */
#include "audio_fx/light/mipmap_bias_by_device_level.h"

#include "core/logs/debuger.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/scene.h"
#include "resources/res_mgr.h"

namespace game {

void MipmapBiasByDeviceLevel::Created() {
    const auto* renderer = Owner().Get<engine::Renderer>();
    const engine::Material* material = renderer ? renderer->SharedMaterial() : nullptr;
    if (engine::Texture* texture = material ? material->MainTexture() : nullptr) {
        // The bias is set on the texture itself, so other materials that use the same texture are
        // affected too.
        texture->mipMapBias = static_cast<float>(ResMgr::IsHighProfileDevice()     ? high_mipmapbias
                                                 : ResMgr::IsMediumProfileDevice() ? medium_mipmapbias
                                                                                   : low_mipmapbias);
    } else {
        // Tested in the order of the lookup, so the message names the first link that is missing.
        const char* missing = !renderer   ? "No MeshRenderer: "
                              : !material ? "No Material: "
                                          : "No MainTexture: ";
        Debuger::LogError(std::string("MipmapBiasByDeviceLevel ") + missing + Name());
    }
    engine::Scene::Destroy(this);
}

}  // namespace game
