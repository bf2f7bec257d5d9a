/*
 * Hands the scripts the transform of the collider that came or went, not the collider itself.
 */
#include "audio_fx/collider_trigger_listener.h"

#include "platform/engine/collider.h"

namespace game {

void ColliderTriggerListener::TriggerEntered(engine::Collider& other) {
    onEnter(&other.GetTransform());
}

void ColliderTriggerListener::TriggerLeft(engine::Collider& other) {
    onExit(&other.GetTransform());
}

}  // namespace game
