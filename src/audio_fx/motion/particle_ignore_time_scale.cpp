#include "audio_fx/motion/particle_ignore_time_scale.h"

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

void ParticleIgnoreTimeScale::Created() {
    const auto all = Owner().GetAllBelow<engine::ParticleSystem>();
    particles.assign(all.begin(), all.end());
}

void ParticleIgnoreTimeScale::Started() {
    lastTime = engine::Time::RealSinceStart();
}

void ParticleIgnoreTimeScale::Update() {
    const double now = engine::Time::RealSinceStart();
    for (const auto& system : particles)
        if (system) system->Simulate(static_cast<float>(now - lastTime), false);
    lastTime = now;
}

}  // namespace game
