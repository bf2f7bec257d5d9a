/*
 * Describes clips, controllers and their parts field by field, so that they can be reached by
 * name, and gathers the clips that a controller's states use.
 */
#include "platform/engine/animation.h"
#include "platform/engine/class_builder.h"

#include <algorithm>

namespace engine {

std::vector<AnimationClip*> AnimatorController::Clips() const {
    std::vector<AnimationClip*> clips;
    // States without a clip are skipped. Clips A, none, B, A give A, B.
    for (const AnimatorState& state : states) {
        AnimationClip* clip = state.clip.Get();
        if (clip && std::ranges::find(clips, clip) == clips.end()) clips.push_back(clip);
    }
    return clips;
}

void Describe(Class<AnimationEvent>& c) {
    c.Field("time", &AnimationEvent::time)
        .Field("method", &AnimationEvent::method)
        .Field("text", &AnimationEvent::text);
}

// The component names a class and the member one of its described fields; Animator looks both up
// when it first poses the clip in a play.
void Describe(Class<AnimationTrack>& c) {
    c.Field("path", &AnimationTrack::path)
        .Field("component", &AnimationTrack::component)
        .Field("member", &AnimationTrack::member)
        .Field("curve", &AnimationTrack::curve);
}

void Describe(Class<AnimationClip>& c) {
    c.Base<Asset>()
        .Field("length", &AnimationClip::length)
        .Field("loop", &AnimationClip::loop)
        .Field("events", &AnimationClip::events)
        .Field("tracks", &AnimationClip::tracks)
        .ForScripts();
}

void Describe(Class<AnimatorState>& c) {
    c.Field("name", &AnimatorState::name).Field("clip", &AnimatorState::clip);
}

// These strings refer by name to states and to a parameter of the same controller, so renaming one
// of those means changing them too.
void Describe(Class<AnimatorTransition>& c) {
    c.Field("from", &AnimatorTransition::from)
        .Field("to", &AnimatorTransition::to)
        .Field("trigger", &AnimatorTransition::trigger);
}

// A trigger begins at 0 in an animator, whatever its value here.
void Describe(Class<AnimatorParameter>& c) {
    c.Field("name", &AnimatorParameter::name)
        .Field("value", &AnimatorParameter::value)
        .Field("trigger", &AnimatorParameter::trigger);
}

void Describe(Class<AnimatorController>& c) {
    c.Base<Asset>()
        .Field("states", &AnimatorController::states)
        .Field("transitions", &AnimatorController::transitions)
        .Field("parameters", &AnimatorController::parameters)
        .ReadOnly("clips", &AnimatorController::Clips)
        .ForScripts();
}

}  // namespace engine
