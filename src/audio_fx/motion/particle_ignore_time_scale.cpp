#include "audio_fx/motion/particle_ignore_time_scale.h"

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

void ParticleIgnoreTimeScale::Created() {
    const auto all = Owner().GetAllBelow<engine::ParticleSystem>();
    particles.assign(all.begin(), all.end());
}

void ParticleIgnoreTimeScale::Update() {
    for (const auto& system : particles)
        if (system) system->Simulate(engine::Time::UnscaledDelta(), false);
}

}  // namespace game
