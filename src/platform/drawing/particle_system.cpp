#include "platform/drawing/particle_system.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace engine {

void ParticleValue::Scale(float factor) {
    if (mode == Mode::Curve || mode == Mode::TwoCurves) {
        curveMultiplier *= factor;
        return;
    }
    constant *= factor;
    constantMin *= factor;
}

void ParticleSystem::Play() {
    if (m_playing && !m_stopped) return;
    m_playing = true;
    m_stopped = false;
    m_time = -startDelay;
    Clear();
}

void ParticleSystem::Stop() {
    m_stopped = true;
}

void ParticleSystem::Clear() {
    m_emitted_from = m_emitted_to = std::max(m_time, 0.0f);
}

void ParticleSystem::Simulate(float seconds, bool restart) {
    if (restart) {
        m_playing = false;
        Play();
    }
    Advance(seconds);
}

int ParticleSystem::ParticleCount() const {
    float oldest = std::max(m_emitted_from, m_time - startLifetime);
    return static_cast<int>(std::max(0.0f, m_emitted_to - oldest) * emissionRate);
}

ParticleRenderer* ParticleSystem::GetRenderer() const {
    return Owner().Get<ParticleRenderer>();
}

void ParticleSystem::Advance(float seconds) {
    m_time += seconds * playbackSpeed;
    if (emits && !m_stopped)
        m_emitted_to = std::max(m_emitted_to, loop ? m_time : std::min(m_time, duration));
    bool over = m_stopped || (!loop && m_time >= duration);
    if (over && m_time >= m_emitted_to + startLifetime) m_playing = false;
}

void ParticleSystem::Update() {
    if (m_playing) Advance(useUnscaledTime ? Time::UnscaledDelta() : Time::Delta());
}

void ParticleSystem::SwitchedOn() {
    if (playOnAwake) Play();
}

void ParticleSystem::SwitchedOff() {
    m_playing = false;
    Clear();
}

}  // namespace engine
