#pragma once

#include <vector>

#include "platform/drawing/particle_system.h"
#include "platform/engine/animator.h"

// Effects and figures whose time isn't that of the game.
namespace game {

// Particles go on at their real speed while the game is slowed down or stands still.
class ParticleIgnoreTimeScale : public engine::Component {
  public:
    void Created() override;
    void Started() override;
    void Update() override;

  private:
    double lastTime = 0;
    std::vector<engine::Ref<engine::ParticleSystem>> particles;
};

// Speed and clock of a whole effect, while this is on.
class ParticleSystemUnscaledTime : public engine::Component {
  public:
    float Speed() const { return m_speed; }
    void SetSpeed(float speed);
    bool UseUnscaledTime() const { return m_use_unscaled_time; }
    void SetUseUnscaledTime(bool use);

    void Refresh();
    // What was put below the object later.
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

// Figures breathe while the game stands still, and do nothing else unless told to.
class AnimatorActionIgnoreTimeScale : public engine::Component {
  public:
    bool ApplyToAllAction = false;

    void Started() override;
    void Update() override;

  private:
    engine::Ref<engine::Animator> ani;
};

// Figures that no camera sees don't move.
class OptimizeAnimator : public engine::Component {
  public:
    int UpdateIntervalFrame = 1;  // frames between two looks

    void Init();
    void Clear() { m_nodes.clear(); }
    void UpdateAnimator();

    void Created() override { Init(); }
    void Update() override;

  private:
    struct AnimationNode {
        engine::Ref<engine::Animator> animator;
        std::vector<engine::Ref<engine::Renderer>> renders;
    };
    std::vector<AnimationNode> m_nodes;
};

// Figures that move alike don't do so in step.
class AnimationRandom : public engine::Component {
  public:
    void SwitchedOn() override;
};

// Starts its object again each time its first animation is through.
class AnimatorTransLoopActive : public engine::Component {
  public:
    void Update() override;
};

// The size of an effect, always of the one that it was made with.
class ScaleParticles : public engine::Component {
  public:
    static void Scale(const engine::SceneObject* object, float factor);
    static void AddScaleParticleComp(engine::SceneObject* object);
    void ScaleParticle(float factor);

    void Created() override;

  private:
    std::vector<engine::Ref<engine::Transform>> m_trans_list;
    std::vector<engine::Vector3> m_trans_scale_list;
};

}  // namespace game
