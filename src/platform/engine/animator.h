#pragma once

#include <map>
#include <string>

#include "platform/engine/animated_member.h"
#include "platform/engine/animation.h"
#include "platform/engine/component.h"

namespace engine {

// Plays the states of a controller, one at a time. A state S runs at the speed of the parameter "S_speed",
// where there is one. Switched off it stands still; after its object was switched off it begins anew.
class Animator : public Component {
  public:
    enum class UpdateMode { Normal, WithPhysics, UnscaledTime };

    float speed = 1;
    UpdateMode updateMode = UpdateMode::Normal;

    AnimatorController* Controller() const { return m_controller.Get(); }
    void SetController(AnimatorController* controller);

    // Begins a state, also when it runs already. An unknown name changes nothing, and the layer is 0.
    void Play(std::string_view state, int layer = 0, float normalized_time = 0);
    void Replay(float normalized_time = 0);  // the current state

    // By its short name or as "Base Layer.name".
    bool IsInState(std::string_view name) const;
    std::string StateName() const;
    float StateLength() const;  // seconds at normal speed
    // In lengths of the state; goes on rising when it repeats.
    float NormalizedTime() const { return m_time; }

    bool HasParameter(std::string_view name) const;
    float GetFloat(std::string_view name) const;
    void SetFloat(std::string_view name, float value);
    void SetTrigger(std::string_view name);

    // Lets time pass in the current state.
    void Advance(float seconds);

    Animator();
    ~Animator() override;
    void SwitchedOn() override;
    void SwitchedOff() override;

    // Lets a frame pass for all that are switched on. Runs by itself after the updates and before the late
    // ones.
    static void AdvanceAll();

  private:
    const AnimatorState* State() const;
    const AnimatorTransition* Due() const;
    void Follow();
    void TellEvents(const AnimationClip& clip, float from, float to);
    void Pose(const AnimationClip& clip);

    Ref<AnimatorController> m_controller;
    size_t m_state = 0;
    float m_time = 0;
    int m_plays = 0;  // how often a state was begun
    bool m_listed = false;
    bool m_is_interrupted = false;  // m_posed was left before its end
    Ref<AnimationClip> m_posed;     // the clip that m_members belong to
    int m_found_at = 0;             // the play at which they were looked up
    // A member that clips have moved, and what it was before.
    struct Posed;
    void Remember(const AnimatedMember& member);
    void ForgetGone();
    void PutAtRest();
    void UndoLastClip();

    std::vector<AnimatedMember> m_members;
    std::vector<std::shared_ptr<Posed>> m_posed_members;
    std::map<std::string, float, std::less<>> m_parameters;
};

}  // namespace engine
