#pragma once

#include "platform/engine/math.h"
#include "platform/engine/transform.h"

namespace game {

// Tells all shaders the plane that flat shadows fall on (this object's), the light and the colour of the
// shadows.
class GlobalPlanarShadowReceiver : public engine::Component {
  public:
    enum class LightType { Point = 0, Direction = 1 };

    LightType m_lightType = LightType::Point;
    engine::Ref<engine::Transform> m_shadowLight;
    engine::Color m_shadowColor{0.5f, 0.5f, 0.5f, 0.5f};

    // The scene's receiver; one is created when there is none.
    static GlobalPlanarShadowReceiver& Instance();

    void SetGlobalPlanarShadowParams();
    void SetShadowLight();

    void Started() override { SetGlobalPlanarShadowParams(); }
    void Update() override { SetGlobalPlanarShadowParams(); }

  private:
    static inline engine::Ref<GlobalPlanarShadowReceiver> instance;
};

}  // namespace game
