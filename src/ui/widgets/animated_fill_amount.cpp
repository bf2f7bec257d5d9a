/*
 * Copies an animated number into the fill of the sprite on its object, when switched on and at
 * each LateUpdate.
 */
#include "ui/widgets/animated_fill_amount.h"

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_picture.h"

namespace game {

void AnimatedFillAmount::SwitchedOn() {
    mBasicSprite = Owner().Get<engine::UISprite>();
    LateUpdate();
}

void AnimatedFillAmount::LateUpdate() {
    if (mBasicSprite) mBasicSprite->fillAmount = fillAmount;
}

}  // namespace game
