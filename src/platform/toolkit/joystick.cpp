/*
 * Turns one finger's drag into a direction for the callback and moves the knob with it. Update
 * claims a touch and follows it by id until LetGo.
 */
#include "platform/toolkit/joystick.h"

#include "platform/engine/camera.h"
#include "platform/engine/input.h"
#include "platform/engine/scene_object.h"

namespace engine {

bool Joystick::MayBegin(Vector2 place) const {
    if (mask) return mask(place);
    const Camera* camera = Camera::ForLayer(Owner().layer);
    if (!camera) return false;
    const Vector3 middle = camera->WorldToScreen(GetTransform().Position());
    return (place - Vector2{middle.x, middle.y}).Length() <= reach;
}

void Joystick::Update() {
    const std::vector<Touch> touches = Input::Touches();
    for (const Touch& touch : touches) {
        if (m_touch < 0 && touch.phase == Touch::Phase::Began && MayBegin(touch.position)) {
            m_touch = touch.id;
            m_start = touch.position;
        }
        if (touch.id != m_touch) continue;
        if (touch.IsOver()) return LetGo();
        // Counted from where the finger came down. With a reach of 100, 50 pixels to the right
        // give (0.5, 0), and 200 are cut to (1, 0).
        const Vector2 way = (touch.position - m_start) * (1 / std::max(reach, 1.0f));
        return Pull(way.Length() > 1 ? way * (1 / way.Length()) : way);
    }
}

void Joystick::Pull(Vector2 direction) {
    if (knobImage) knobImage->GetTransform().SetLocalPosition({direction.x * reach, direction.y * reach, 0});
    executed(this, direction);
}

void Joystick::LetGo() {
    // The touch is given up before the callback runs, so a LetGo from inside it does nothing.
    if (std::exchange(m_touch, -1) >= 0) Pull({});
}

}  // namespace engine
