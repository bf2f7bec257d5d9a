#pragma once

#include "platform/drawing/renderer.h"
#include "platform/engine/transform.h"

// Flat shadows: shaders lay a model onto a plane, away from a light.
namespace game {

// The plane that shadows fall on, which lies as this object does.
class GlobalPlanarShadowReceiver : public engine::Component {
  public:
    enum class LightType { Point = 0, Direction = 1 };

    LightType m_lightType = LightType::Point;
    engine::Ref<engine::Transform> m_shadowLight;
    engine::Color m_shadowColor{0.5f, 0.5f, 0.5f, 0.5f};

    // The only one, made when there is none.
    static GlobalPlanarShadowReceiver& Instance();

    void SetGlobalPlanarShadowParams();
    void SetShadowLight();

    void Started() override { SetGlobalPlanarShadowParams(); }
    void Update() override { SetGlobalPlanarShadowParams(); }

  private:
    static inline engine::Ref<GlobalPlanarShadowReceiver> instance;
};

// Lets its object throw its shadow onto a plane of its own.
class CustomPlanarShadowCaster : public engine::Component {
  public:
    engine::Ref<engine::Transform> receiveShadowPlanar;

    engine::Renderer* Rd();
    void SetPropertyBlock();
    void ClearPropertyBlock();

    void SwitchedOn() override { SetPropertyBlock(); }
    void Update() override { SetPropertyBlock(); }
    void SwitchedOff() override { ClearPropertyBlock(); }

  private:
    engine::Ref<engine::Renderer> rd;
};

// Small models have no shadow.
class disactiveshadow : public engine::Component {
  public:
    float a = 135;  // the scale from which on there is one
    float b = 134;
    engine::Ref<engine::SceneObject> S;
    engine::Vector3 ScaleValue;

    void Started() override;
};

}  // namespace game
