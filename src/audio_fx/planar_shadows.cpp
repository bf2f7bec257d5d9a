/*
 * Tells shaders where the shadow plane lies, as matrices into and out of its space, and where the
 * light is. The receiver sets these as global values on every frame. A caster with a plane of its
 * own overrides the two matrices on its renderer; without a plane, or when switched off, it clears
 * its overrides and has the global values set again.
 */
#include "audio_fx/planar_shadows.h"

#include "platform/engine/scene.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Transform;

constexpr char kWorldToGround[] = "_World2Ground";
constexpr char kGroundToWorld[] = "_Ground2World";

}  // namespace

GlobalPlanarShadowReceiver& GlobalPlanarShadowReceiver::Instance() {
    if (instance) return *instance;
    const auto known = engine::Scene::All<GlobalPlanarShadowReceiver>();
    if (known.empty()) {
        SceneObject* holder = SceneObject::Create();
        holder->name = "GlobalPlanarShadowReceiver_" + std::to_string(holder->InstanceId());
        instance = holder->Add<GlobalPlanarShadowReceiver>();
    } else {
        instance = known.front();
    }
    return *instance;
}

void GlobalPlanarShadowReceiver::SetGlobalPlanarShadowParams() {
    const engine::Matrix& ground = GetTransform().ToWorld();
    engine::Shader::SetGlobal(kWorldToGround, ground.Inverse());
    engine::Shader::SetGlobal(kGroundToWorld, ground);
    SetShadowLight();
    engine::Shader::SetGlobal("_ShadowColor", m_shadowColor);
}

void GlobalPlanarShadowReceiver::SetShadowLight() {
    if (!m_shadowLight) return;
    // The fourth number tells a position from a direction: a point light at (0, 10, 0) goes out as
    // (0, 10, 0, 1).
    const bool is_point = m_lightType == LightType::Point;
    const engine::Vector3 light = is_point ? m_shadowLight->Position() : m_shadowLight->Forward();
    engine::Shader::SetGlobal("_ShadowLight",
                              engine::Vector4{light.x, light.y, light.z, is_point ? 1.0f : 0.0f});
}

engine::Renderer* CustomPlanarShadowCaster::Rd() {
    if (!rd) rd = Owner().Get<engine::Renderer>();
    return rd.Get();
}

void CustomPlanarShadowCaster::SetPropertyBlock() {
    if (!receiveShadowPlanar) return ClearPropertyBlock();
    if (!Rd()) return;
    const engine::Matrix& ground = receiveShadowPlanar->ToWorld();
    rd->SetOverride(kWorldToGround, ground.Inverse());
    rd->SetOverride(kGroundToWorld, ground);
}

void CustomPlanarShadowCaster::ClearPropertyBlock() {
    if (Rd()) rd->SetPropertyBlock({});
    // Instance makes a receiver when the scene has none, so this can add an object to the scene.
    GlobalPlanarShadowReceiver::Instance().SetGlobalPlanarShadowParams();
}

void disactiveshadow::Started() {
    // Looked at once, at the start: with a = 135, a scale of 134 hides S and 135 doesn't.
    if (S && GetTransform().LocalScale().x < a) S->SetActive(false);
}

}  // namespace game
