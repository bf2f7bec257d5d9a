/*
 * Publishes the plane, light and colour of planar shadows as shader globals, and finds or creates
 * the receiver that holds them. Custom casters come here through Instance when they give up their
 * own plane.
 */
#include "audio_fx/light/global_planar_shadow_receiver.h"

#include "platform/drawing/material.h"
#include "platform/engine/scene.h"

namespace game {

GlobalPlanarShadowReceiver& GlobalPlanarShadowReceiver::Instance() {
    if (instance) return *instance;
    // A receiver that the scene already has comes first, so that its settings win over the
    // defaults of a new one.
    const auto known = engine::Scene::All<GlobalPlanarShadowReceiver>();
    if (known.empty()) {
        engine::SceneObject* holder = engine::SceneObject::Create();
        holder->name = "GlobalPlanarShadowReceiver_" + std::to_string(holder->InstanceId());
        instance = holder->Add<GlobalPlanarShadowReceiver>();
    } else {
        instance = known.front();
    }
    return *instance;
}

void GlobalPlanarShadowReceiver::SetGlobalPlanarShadowParams() {
    const engine::Matrix& ground = GetTransform().ToWorld();
    engine::Shader::SetGlobal("_World2Ground", ground.Inverse());
    engine::Shader::SetGlobal("_Ground2World", ground);
    SetShadowLight();
    engine::Shader::SetGlobal("_ShadowColor", m_shadowColor);
}

// The fourth number tells shaders whether the first three are a position (1) or a direction (0).
void GlobalPlanarShadowReceiver::SetShadowLight() {
    if (!m_shadowLight) return;
    const bool is_point = m_lightType == LightType::Point;
    // A point light at (0, 5, 0) is sent as (0, 5, 0, 1), another light that shines straight down
    // as (0, -1, 0, 0).
    const engine::Vector3 light = is_point ? m_shadowLight->Position() : m_shadowLight->Forward();
    engine::Shader::SetGlobal("_ShadowLight",
                              engine::Vector4{light.x, light.y, light.z, is_point ? 1.0f : 0.0f});
}

}  // namespace game
