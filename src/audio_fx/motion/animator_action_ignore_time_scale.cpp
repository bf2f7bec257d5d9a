/*
 * Looks up the animator once at the start, then chooses its clock anew in each update, so a change
 * of state takes effect at the next update.
 */
#include "audio_fx/motion/animator_action_ignore_time_scale.h"

#include "platform/engine/scene_object.h"

namespace game {

using engine::Animator;

void AnimatorActionIgnoreTimeScale::Started() {
    ani = Owner().Get<Animator>();
}

void AnimatorActionIgnoreTimeScale::Update() {
    if (!ani) return;
    const bool is_free = ApplyToAllAction || ani->IsInState("Base Layer.Idle");
    ani->updateMode = is_free ? Animator::UpdateMode::UnscaledTime : Animator::UpdateMode::Normal;
}

}  // namespace game
