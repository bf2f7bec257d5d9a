#pragma once

#include "platform/engine/asset.h"
#include "platform/engine/curve.h"

namespace engine {

// Calls a method of the animated object's components when the clip comes by.
struct AnimationEvent {
    float time = 0;
    std::string method;
    std::string text;
};

// Moves one number of an object: "localPosition.y" of a transform, or a field of another component.
struct AnimationTrack {
    std::string path;       // from the animated object; "" is itself
    std::string component;  // "" is the transform
    std::string member;
    AnimationCurve curve;
};

class AnimationClip : public Asset {
  public:
    float length = 0;  // seconds
    bool loop = false;
    std::vector<AnimationEvent> events;  // in order of time
    std::vector<AnimationTrack> tracks;
};

struct AnimatorState {
    std::string name;
    Ref<AnimationClip> clip;
};

// From a state, or from any, to another: when the trigger is set or, without one, when the clip ends.
struct AnimatorTransition {
    std::string from;
    std::string to;
    std::string trigger;
};

struct AnimatorParameter {
    std::string name;
    float value = 0;
    bool trigger = false;
};

// What an animator can play. It begins with the first state.
class AnimatorController : public Asset {
  public:
    std::vector<AnimatorState> states;
    std::vector<AnimatorTransition> transitions;
    std::vector<AnimatorParameter> parameters;

    // The clips of the states, in their order, each once.
    std::vector<AnimationClip*> Clips() const;
};

void Describe(Class<AnimationEvent>& c);
void Describe(Class<AnimationTrack>& c);
void Describe(Class<AnimationClip>& c);
void Describe(Class<AnimatorState>& c);
void Describe(Class<AnimatorTransition>& c);
void Describe(Class<AnimatorParameter>& c);
void Describe(Class<AnimatorController>& c);

}  // namespace engine
