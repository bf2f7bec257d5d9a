#pragma once

#include <functional>

#include "platform/engine/camera.h"
#include "platform/engine/function.h"
#include "platform/toolkit/grip.h"
#include "platform/toolkit/push.h"

namespace engine {

// Moves its camera over content when the player drags, and keeps it from leaving the content for long. It
// moves and measures in the space of its parent.
class UIDraggableCamera : public Component {
  public:
    enum class DragEffect { None, Momentum, MomentumAndSpring };

    Ref<Transform> rootForBounds;  // the content
    // Extends the bounds by the final places of content that is still animating.
    std::function<void(Bounds&)> addContent;
    // How much it sees, in the space of its parent. Without an answer the camera is asked, which can't tell
    // while a window grows from nothing.
    std::function<Vector2()> viewSize;
    Vector2 scale{1, 1};  // of the drag: 0 holds an axis
    DragEffect dragEffect = DragEffect::MomentumAndSpring;
    bool smoothDragStart = true;  // the first step of a drag moves nothing
    float momentumAmount = 35;    // how far a push carries

    Event<bool> onPress;  // before the camera's own handling
    Event<> onDrag;       // before each move

    void OnPress(bool pressed);
    void OnDrag(Vector2 pixels);

    // From a start of a drag, with smoothDragStart, to the next press.
    bool IsDraging() const { return m_drag_started; }
    bool IsPressing() const { return m_is_pressing; }

    // How the content would have to move to fill the view again, in the camera's local space: down (negative)
    // when the camera was pulled past its lower end.
    Vector3 GetCameraOffset();
    void CalculateBounds();
    // Forgets the push that carries it on.
    void StopMomentum() { m_push = {}; }
    // Back to the content at once or by a spring. A spring moves it only where a finger can drag it; to the
    // sides it returns at once. False when there is no way to go along the drag.
    bool ConstrainToBounds(bool immediate);
    bool IsSpringing() const;

    void Update() override;
    void SwitchedOff() override;

    // How to move a rectangle into an area. One that is larger has to cover the area; one that is less high
    // goes to its top.
    static Vector2 Constrain(Vector2 low, Vector2 high, Vector2 area_low, Vector2 area_high);

  private:
    Rectangle View() const;
    Vector2 WayInto(const Rectangle& view) const;
    Vector2 WayOf(Vector2 pixels) const;
    void Hold(bool pressed);
    // After the spring it looks again, so many times.
    bool Restrict(bool immediate, int looks);

    Bounds m_bounds;
    Push m_push;
    Vector3 m_left_over;  // of a drag, as the camera goes in whole units
    Grip m_grip;
    bool m_drag_started = false;
    bool m_is_pressing = false;    // updated after a press or release has been handled
    bool m_was_cut_short = false;  // switched off while it was moving
    bool m_was_carried = false;    // by a push, in the last frame
};

// Hands drags of its own object on to a draggable camera.
class UIDragRelay : public Component {
  public:
    Ref<UIDraggableCamera> draggableCamera;

    void OnPress(bool pressed) {
        if (IsEnabled() && draggableCamera) draggableCamera->OnPress(pressed);
    }
    void OnDrag(Vector2 pixels) {
        if (IsEnabled() && draggableCamera) draggableCamera->OnDrag(pixels);
    }
};

}  // namespace engine
