#pragma once

#include <vector>

#include "platform/drawing/particle_system.h"

namespace game {

// Runs the particles of its object and those below it in real time, also while the game is slowed down or
// paused.
class ParticleIgnoreTimeScale : public engine::Component {
  public:
    void Created() override;
    void Update() override;

  private:
    std::vector<engine::Ref<engine::ParticleSystem>> particles;
};

}  // namespace game
