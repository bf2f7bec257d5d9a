/*
 * Collects particle systems and animators in two lists and gives all of them one speed and one
 * clock. The setters store a value and pass it on at once, and Refresh passes the stored values on
 * again. Attach adds to the lists and then refreshes, so that newcomers match the rest.
 */
#include "audio_fx/motion/particle_system_unscaled_time.h"

#include "audio_fx/motion/shown_below.h"

namespace game {

using engine::Animator;

// Duplicates aren't filtered: a root passed twice is listed twice, which changes nothing in the
// result because the setters merely assign.
void ParticleSystemUnscaledTime::Collect(const engine::SceneObject& root) {
    const auto found_particles = ShownBelow<engine::ParticleSystem>(root);
    const auto found_animators = ShownBelow<Animator>(root);
    particles.insert(particles.end(), found_particles.begin(), found_particles.end());
    animators.insert(animators.end(), found_animators.begin(), found_animators.end());
}

void ParticleSystemUnscaledTime::Created() {
    Collect(Owner());
}

void ParticleSystemUnscaledTime::Attach(const engine::SceneObject& created) {
    Collect(created);
    Refresh();
}

void ParticleSystemUnscaledTime::Refresh() {
    SetSpeed(m_speed);
    SetUseUnscaledTime(m_use_unscaled_time);
}

void ParticleSystemUnscaledTime::SetSpeed(float speed) {
    m_speed = speed;
    for (const auto& system : particles)
        if (system) system->playbackSpeed = speed;
    for (const auto& animator : animators)
        if (animator) animator->speed = speed;
}

void ParticleSystemUnscaledTime::SetUseUnscaledTime(bool use) {
    m_use_unscaled_time = use;
    for (const auto& system : particles)
        if (system) system->useUnscaledTime = use;
    for (const auto& animator : animators)
        if (animator)
            animator->updateMode = use ? Animator::UpdateMode::UnscaledTime : Animator::UpdateMode::Normal;
}

// The setters overwrite the stored values too, so the Refresh at the next switch-on applies speed
// 1 and the normal clock.
void ParticleSystemUnscaledTime::SwitchedOff() {
    SetSpeed(1);
    SetUseUnscaledTime(false);
}

}  // namespace game
