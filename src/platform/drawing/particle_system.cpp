/*
 * Keeps the clock of a particle system and counts its particles without storing any one of them.
 * Advance moves the clock and records through Emit the spans of time in which particles were sent
 * out; ParticleCount works out from those spans how many still live. Play, Stop and Simulate only
 * set flags and the clock that Advance goes by.
 */
#include "platform/drawing/particle_system.h"

#include <algorithm>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace engine {

void ParticleValue::Scale(float factor) {
    // The multiplier serves both curves, so their keys stay untouched.
    if (mode == Mode::Curve || mode == Mode::TwoCurves) {
        curveMultiplier *= factor;
        return;
    }
    constant *= factor;
    constantMin *= factor;
}

void ParticleVector::Scale(float factor) {
    for (ParticleValue* value : {&x, &y, &z})
        value->Scale(factor);
}

void ParticleShape::Scale(float factor) {
    angle *= factor;
    radius *= factor;
    length *= factor;
    scale = scale * factor;
}

void ParticleSystem::Play() {
    if (!Owner().IsActive()) return;
    m_standing = false;
    // A system that has finished emitting restarts, even while its last particles are alive.
    if (m_playing && !m_stopped && (loop || m_time < duration)) return;
    m_playing = true;
    m_stopped = false;
    // The delay is negative time: with a startDelay of 2 the clock starts at -2 and nothing is
    // sent out until it passes 0.
    m_time = -startDelay;
}

void ParticleSystem::Stop() {
    m_stopped = true;
}

void ParticleSystem::Clear() {
    m_emissions.clear();
}

void ParticleSystem::Simulate(float seconds, bool restart) {
    if (restart) {
        m_playing = false;
        Clear();
        Play();
    }
    if (m_playing) Advance(seconds);
    // Comes last because Play clears it. From here Update leaves the clock alone.
    m_standing = true;
}

int ParticleSystem::ParticleCount() const {
    constexpr double kRounding = 1e-3;
    double count = kRounding;
    for (const Emission& emission : m_emissions)
        count += std::max(0.0, emission.to - std::max(emission.from, m_age - startLifetime)) * emission.rate;
    return static_cast<int>(count);
}

ParticleRenderer* ParticleSystem::GetRenderer() const {
    return Owner().Get<ParticleRenderer>();
}

void ParticleSystem::Emit(double from, double to) {
    if (to <= from || emissionRate <= 0) return;
    constexpr double kGap = 1e-6;
    // Steps that follow each other at the same rate grow one span, so the list doesn't gain an
    // entry each frame. A changed rate opens a new one.
    if (!m_emissions.empty() && m_emissions.back().rate == emissionRate &&
        from - m_emissions.back().to < kGap)
        m_emissions.back().to = to;
    else
        m_emissions.push_back({from, to, emissionRate});
}

void ParticleSystem::Advance(float seconds) {
    const double step = double{seconds} * playbackSpeed;
    const double before = m_time;
    m_time += step;
    m_age += step;
    if (emits && !m_stopped) {
        // The age at which the clock stood at 0. With an age of 7 and a time of 2 it is 5, and a
        // step from time 1 to 2 is recorded as 6 to 7.
        const double started = m_age - m_time;
        Emit(started + std::max(before, 0.0), started + (loop ? m_time : std::min<double>(m_time, duration)));
    }
    // A span goes once its youngest particle has reached its lifetime.
    std::erase_if(m_emissions,
                  [this](const Emission& emission) { return emission.to + startLifetime <= m_age; });
    const bool is_over = m_stopped || (!loop && m_time >= duration);
    // The system counts as playing until its last particles are gone, not just until it stops
    // sending.
    if (is_over && m_emissions.empty()) m_playing = false;
}

void ParticleSystem::Update() {
    if (m_playing && !m_standing) Advance(useUnscaledTime ? Time::UnscaledDelta() : Time::Delta());
}

void ParticleSystem::SwitchedOn() {
    if (playOnAwake) Play();
}

void ParticleSystem::SwitchedOff() {
    m_playing = m_standing = false;
    Clear();
}

}  // namespace engine
