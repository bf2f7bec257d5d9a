/*
 * Waits until the animator's normalized time reaches 1, the end of one pass, and then toggles the
 * object.
 */
#include "audio_fx/motion/animator_trans_loop_active.h"

#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"

namespace game {

void AnimatorTransLoopActive::Update() {
    const auto* animator = Owner().GetBelow<engine::Animator>();
    if (!animator || animator->NormalizedTime() < 1) return;
    // The object may be destroyed while it is switched off, so the reference is tested again
    // before switching on.
    const engine::Ref<engine::SceneObject> object = &Owner();
    object->SetActive(false);
    if (object) object->SetActive(true);
}

}  // namespace game
