#pragma once

#include <vector>

#include "platform/drawing/particle_system.h"
#include "platform/engine/animator.h"

namespace game {

// Speed and clock of the particles and animators of its object and those below it. Switching the component
// off sets both back to normal, for good.
class ParticleSystemUnscaledTime : public engine::Component {
  public:
    float Speed() const { return m_speed; }
    void SetSpeed(float speed);
    bool UseUnscaledTime() const { return m_use_unscaled_time; }
    void SetUseUnscaledTime(bool use);

    void Refresh();
    // Adds an object that was put below this one after its creation.
    void Attach(const engine::SceneObject& created);

    void Created() override;
    void SwitchedOn() override { Refresh(); }
    void SwitchedOff() override;

  private:
    void Collect(const engine::SceneObject& root);

    float m_speed = 1;
    bool m_use_unscaled_time = false;
    std::vector<engine::Ref<engine::ParticleSystem>> particles;
    std::vector<engine::Ref<engine::Animator>> animators;
};

}  // namespace game
