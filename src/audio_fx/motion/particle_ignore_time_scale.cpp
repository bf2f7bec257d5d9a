/*
 * Collects the particle systems once, at creation, and moves them on by the unscaled frame time in
 * each update, skipping those destroyed since.
 */
#include "audio_fx/motion/particle_ignore_time_scale.h"

#include "audio_fx/motion/shown_below.h"
#include "platform/system/clock.h"

namespace game {

void ParticleIgnoreTimeScale::Created() {
    particles = ShownBelow<engine::ParticleSystem>(Owner());
}

void ParticleIgnoreTimeScale::Update() {
    for (const auto& system : particles)
        if (system) system->Simulate(engine::Time::UnscaledDelta(), false);
}

}  // namespace game
