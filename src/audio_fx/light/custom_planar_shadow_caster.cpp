/*
 * Overrides the two ground matrices on a single renderer, so that its shadow lands on another
 * plane than the one in the shader globals.
 */
#include "audio_fx/light/custom_planar_shadow_caster.h"

#include "audio_fx/light/global_planar_shadow_receiver.h"
#include "platform/engine/scene_object.h"

namespace game {

engine::Renderer* CustomPlanarShadowCaster::Rd() {
    if (!rd) rd = Owner().Get<engine::Renderer>();
    return rd.Get();
}

void CustomPlanarShadowCaster::SetPropertyBlock() {
    if (!receiveShadowPlanar) return ClearPropertyBlock();
    // Also looks up the renderer, which the lines below use through rd.
    if (!Rd()) return;
    const engine::Matrix& ground = receiveShadowPlanar->ToWorld();
    rd->SetOverride("_World2Ground", ground.Inverse());
    rd->SetOverride("_Ground2World", ground);
}

void CustomPlanarShadowCaster::ClearPropertyBlock() {
    if (Rd()) rd->SetPropertyBlock({});
    GlobalPlanarShadowReceiver::Instance().SetGlobalPlanarShadowParams();
}

}  // namespace game
