/*
 * Multiplies the speeds by the frame's time, so a frame of 0.5 seconds turns the defaults by 10,
 * 15 and 20 degrees.
 */
#include "audio_fx/motion/rotation_controller.h"

#include "platform/engine/transform.h"
#include "platform/system/clock.h"

namespace game {

void RotationController::Update() {
    GetTransform().Rotate(engine::Vector3{speedX, speedY, speedZ} * engine::Time::Delta());
}

}  // namespace game
