/*
 * Applies Scale to the present size, so with Scale at 2 two calls give four times the size.
 */
#include "ui/models/scale_controller.h"

#include "platform/engine/transform.h"
#include "ui/api/particle_calls.h"

namespace game {

void ScaleController::SetScale() {
    GetTransform().SetLocalScale(GetTransform().LocalScale() * Scale);
    if (hasSet) return;
    hasSet = true;
    ScaleEffects(Scale, GetTransform());
}

}  // namespace game
