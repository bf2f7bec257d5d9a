/*
 * Moves an object by a part of the remaining way each frame, then puts it on the target.
 * SpringPanel shares this Update and replaces only the step that writes the place.
 */
#include "platform/toolkit/spring_position.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_panel.h"

namespace engine {

SpringPosition* SpringPosition::Begin(SceneObject& object, Vector3 target, float strength) {
    auto* spring = object.GetOrAdd<SpringPosition>();
    spring->Start(target, strength);
    return spring;
}

void SpringPosition::Start(Vector3 to, float with_strength) {
    target = to;
    strength = with_strength;
    // The component may be left from an earlier run, so its options start afresh. Callers set
    // theirs after Begin.
    worldSpace = ignoreTimeScale = false;
    onFinished = nullptr;
    SetEnabled(true);
}

Vector3 SpringPosition::Place() const {
    return worldSpace ? GetTransform().Position() : GetTransform().LocalPosition();
}

void SpringPosition::MoveTo(Vector3 place) {
    if (worldSpace)
        GetTransform().SetPosition(place);
    else
        GetTransform().SetLocalPosition(place);
}

void SpringPosition::Update() {
    float seconds = ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
    // The exponent makes this independent of the frame rate: at strength 10, 0.1 seconds cover 63%
    // of the rest, in one frame or in two.
    Vector3 place = Vector3::Lerp(Place(), target, 1 - std::exp(-strength * seconds));
    // Half a unit of the space it moves in can't be seen.
    float unit = worldSpace ? GetTransform().WorldScale().x : 1;
    if ((target - place).Length() > std::max(0.5f * std::fabs(unit), 1e-5f)) return MoveTo(place);
    MoveTo(target);
    // Off before the callback, so that a spring begun again in there stays on.
    SetEnabled(false);
    onFinished();
}

SpringPanel* SpringPanel::Begin(SceneObject& object, Vector3 target, float strength) {
    auto* spring = object.GetOrAdd<SpringPanel>();
    spring->Start(target, strength);
    return spring;
}

void SpringPanel::MoveTo(Vector3 place) {
    Vector3 before = GetTransform().LocalPosition();
    SpringPosition::MoveTo(place);
    // Read back in local space, as the target may be a world position. A way of 30 to the right
    // takes 30 from the offset.
    Vector3 way = GetTransform().LocalPosition() - before;
    if (auto* panel = Owner().Get<UIPanel>()) panel->clipOffset = panel->clipOffset - Vector2{way.x, way.y};
}

}  // namespace engine
