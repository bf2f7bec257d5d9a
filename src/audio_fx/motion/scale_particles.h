#pragma once

#include <vector>

#include "platform/engine/transform.h"

namespace game {

// Scales the object "scale_root" below its own and the particle systems in it, always from the sizes that
// they were created with.
class ScaleParticles : public engine::Component {
  public:
    static void Scale(const engine::SceneObject* object, float factor);
    static void AddScaleParticleComp(engine::SceneObject* object);
    void ScaleParticle(float factor);

    void Created() override;

  private:
    std::vector<engine::Ref<engine::Transform>> m_trans_list;
    std::vector<engine::Vector3> m_trans_scale_list;
};

}  // namespace game
