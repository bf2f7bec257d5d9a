#pragma once

#include "platform/drawing/renderer.h"
#include "platform/engine/component.h"
#include "platform/engine/curve.h"

namespace engine {

// A value that may differ from particle to particle and change over a particle's life.
struct ParticleValue {
    enum class Mode { Constant, Curve, TwoCurves, TwoConstants };

    Mode mode = Mode::Constant;
    float constant = 0;     // the upper one of two
    float constantMin = 0;  // the lower one of two
    AnimationCurve curve;   // the upper one of two
    AnimationCurve curveMin;
    float curveMultiplier = 1;

    void Scale(float factor);
};

// The picture of an object's particles.
class ParticleRenderer : public Renderer {};

// Sends out particles for a while, or again and again.
class ParticleSystem : public Component {
  public:
    float duration = 5;
    bool loop = true;
    bool playOnAwake = true;
    float startDelay = 0;
    float startLifetime = 5;
    ParticleValue startSize{ParticleValue::Mode::Constant, 1};
    bool emits = true;
    float emissionRate = 10;  // particles a second
    float playbackSpeed = 1;
    bool useUnscaledTime = false;

    void Play();
    void Stop();   // sends out no more; those that live stay
    void Clear();  // ends those that live
    bool IsPlaying() const { return m_playing; }
    // Lets time pass at once, from the start when asked.
    void Simulate(float seconds, bool restart);

    float PlayedSeconds() const { return m_time; }  // negative during the start delay
    int ParticleCount() const;
    ParticleRenderer* GetRenderer() const;

    void Update() override;
    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    void Advance(float seconds);

    bool m_playing = false;
    bool m_stopped = false;
    float m_time = 0;
    // When the particles were sent out that can still live.
    float m_emitted_from = 0;
    float m_emitted_to = 0;
};

}  // namespace engine
