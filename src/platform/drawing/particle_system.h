#pragma once

#include <vector>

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

// One for each axis.
struct ParticleVector {
    ParticleValue x, y, z;

    void Scale(float factor);
};

// What colour particles start with: one, any between two, or the one that a row of colours has at the time.
struct ParticleColor {
    enum class Mode { Color, Gradient, TwoColors };

    Mode mode = Mode::Color;
    engine::Color color = engine::Color::White();  // the upper one of two
    engine::Color colorMin = engine::Color::White();
    std::vector<engine::Color> gradient;
};

// Where particles start: a cone with a round base.
struct ParticleShape {
    float angle = 25;
    float radius = 1;
    float length = 5;
    Vector3 scale{1, 1, 1};

    void Scale(float factor);
};

// The picture of an object's particles.
class ParticleRenderer : public Renderer {
  public:
    enum class Mode { Billboard = 0, Stretched = 1, Horizontal = 2, Vertical = 3, Mesh = 4 };

    Mode mode = Mode::Billboard;
    // How much longer stretched particles are: in all, with their speed, and with the camera's.
    float lengthScale = 2;
    float velocityScale = 0;
    float cameraVelocityScale = 0;
};

// Sends out particles for a while, or again and again.
class ParticleSystem : public Component {
  public:
    float duration = 5;
    bool loop = true;
    bool playOnAwake = true;
    float startDelay = 0;
    float startLifetime = 5;
    ParticleValue startSize{ParticleValue::Mode::Constant, 1};
    ParticleValue startSpeed{ParticleValue::Mode::Constant, 5};
    ParticleValue gravityModifier;
    ParticleVector velocityOverLifetime;
    ParticleVector forceOverLifetime;
    ParticleColor startColor;
    ParticleShape shape;
    bool emits = true;
    float emissionRate = 10;  // particles a second
    float playbackSpeed = 1;
    bool useUnscaledTime = false;

    void Play();   // nothing while its object is off
    void Stop();   // sends out no more; those that live stay
    void Clear();  // ends those that live
    bool IsPlaying() const { return m_playing; }
    // Lets time pass at once, from the start when asked. Then the system stands still until it is played.
    void Simulate(float seconds, bool restart);

    float PlayedSeconds() const { return static_cast<float>(m_time); }  // negative during the start delay
    int ParticleCount() const;
    ParticleRenderer* GetRenderer() const;

    void Update() override;
    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    void Advance(float seconds);

    // A while in which particles were sent out evenly, in seconds of the system's age.
    struct Emission {
        double from, to;
        float rate;
    };
    void Emit(double from, double to);

    bool m_playing = false;
    bool m_stopped = false;
    bool m_standing = false;
    double m_time = 0;                  // since the start
    double m_age = 0;                   // goes on when the system starts again
    std::vector<Emission> m_emissions;  // whose particles may still live
};

}  // namespace engine
