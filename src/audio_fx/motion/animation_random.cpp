/*
 * Draws a separate number for each animator, and draws again every time the object is switched on.
 */
#include "audio_fx/motion/animation_random.h"

#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"

namespace game {

void AnimationRandom::SwitchedOn() {
    for (auto* animator : Owner().GetAllBelow<engine::Animator>(true))
        animator->SetFloat("Offset", engine::Random::Range(0.0f, 1.0f));
}

}  // namespace game
