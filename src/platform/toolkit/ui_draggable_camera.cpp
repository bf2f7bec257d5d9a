/*
 * Moves a camera over content as a finger drags and brings it back when it has gone too far. With
 * rootForBounds set, a press stops a running spring, drops the old push and measures the content
 * anew. Each drag step then moves the camera and adds to the push, and after the release the frame
 * update carries the camera on with it. ConstrainToBounds works with the bounds measured last, so
 * CalculateBounds has to come before it. The way back is a jump or a SpringPosition on the same
 * object, and while that spring runs the push is dropped.
 */
#include "platform/toolkit/ui_draggable_camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/system/clock.h"
#include "platform/system/dispatcher.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

// Excess is how much longer the content is than the area, and it may stick out by that much at
// either end. Content from 0 to 100 over an area from 50 to 110 has an excess of 40, so its low
// end may not lie above 10 less than it does: it moves by 10 and covers the area up to 110.
Vector2 UIDraggableCamera::Constrain(Vector2 low, Vector2 high, Vector2 area_low, Vector2 area_high) {
    auto axis = [](float low, float high, float area_low, float area_high) {
        float excess = std::max(0.0f, (high - low) - (area_high - area_low));
        float offset = 0;
        if (low < area_low - excess) offset += area_low - excess - low;
        if (high > area_high + excess) offset -= high - area_high - excess;
        return offset;
    };
    Vector2 offset{axis(low.x, high.x, area_low.x, area_high.x),
                   axis(low.y, high.y, area_low.y, area_high.y)};
    // Replaces the result for the height. Content from 0 to 20 in an area from 30 to 90 goes to 70
    // to 90, where the axis rule alone would have stopped at 30 to 50.
    if (high.y - low.y < area_high.y - area_low.y) offset.y = area_high.y - high.y;
    return offset;
}

Rectangle UIDraggableCamera::View() const {
    const auto* camera = Owner().Get<Camera>();
    if (!camera) throw NotSupportedError("\"" + Name() + "\" has no camera to drag");
    // A viewSize that answers with zero counts as no answer, and the camera is asked instead.
    Vector2 size = viewSize ? viewSize() : Vector2();
    if (size == Vector2()) {
        Vector3 seen = camera->ViewportToWorld({1, 1, 0}) - camera->ViewportToWorld({0, 0, 0});
        if (const Transform* parent = GetTransform().Parent()) seen = parent->DirectionToLocal(seen);
        size = {seen.x, seen.y};
    }
    const Vector3 centre = GetTransform().LocalPosition();
    return {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y};
}

void UIDraggableCamera::CalculateBounds() {
    m_bounds = rootForBounds ? UIWidget::RelativeBounds(GetTransform().Parent(), *rootForBounds) : Bounds();
    if (addContent) addContent(m_bounds);
}

Vector3 UIDraggableCamera::GetCameraOffset() {
    CalculateBounds();
    if (m_bounds.IsEmpty()) return {};
    const Rectangle view = View();
    const Vector3 from = m_bounds.low, to = m_bounds.high;
    if (from.x >= view.x && from.y >= view.y && to.x <= view.Right() && to.y <= view.Top()) return {};
    return GetTransform().ToParent().Inverse().Direction(WayInto(view));
}

// How the content would have to move to fill the view.
Vector2 UIDraggableCamera::WayInto(const Rectangle& view) const {
    return Constrain({m_bounds.low.x, m_bounds.low.y}, {m_bounds.high.x, m_bounds.high.y}, {view.x, view.y},
                     {view.Right(), view.Top()});
}

bool UIDraggableCamera::IsSpringing() const {
    const auto* spring = Owner().Get<SpringPosition>();
    return spring && spring->IsEnabled();
}

bool UIDraggableCamera::ConstrainToBounds(bool immediate) {
    return Restrict(immediate, kMostLooks);
}

bool UIDraggableCamera::Restrict(bool immediate, int looks) {
    if (m_bounds.IsEmpty()) return false;
    const Rectangle view = View();
    const Vector2 way = WayInto(view) * -1;
    // The camera goes the opposite way to the content. What lies along an axis with a scale of 0
    // can't be undone by a finger, so that part is done at once, even while the camera is held.
    const Vector2 along = {scale.x != 0 ? way.x : 0, scale.y != 0 ? way.y : 0};
    GetTransform().MoveLocal(way - along);
    if (along.Length() < 1e-3f) return false;
    if (!immediate && m_grip.IsHeld()) return false;  // when it leaves, the camera springs back
    if (immediate) {
        GetTransform().MoveLocal(along);
    } else {
        auto* spring = SpringPosition::Begin(Owner(), GetTransform().LocalPosition() + along, 13);
        spring->ignoreTimeScale = true;
        if (looks == 0) return true;
        // A long list shows more rows on the way, and its end may lie elsewhere; so it may in another view.
        // After a long frame the rows are there only in the next one.
        spring->onFinished = [camera = Ref(this), bounds = m_bounds, height = view.height, looks] {
            // The look is posted, so it doesn't run inside the spring's own callback. By then the
            // camera may be gone, held again or on another spring. Looks goes down by one each
            // time, which ends the chain of springs.
            Dispatcher::Post([=] {
                if (!camera || camera->m_grip.IsHeld() || camera->IsSpringing()) return;
                camera->CalculateBounds();
                if (camera->m_bounds != bounds || camera->View().height != height)
                    camera->Restrict(false, looks - 1);
            });
        };
    }
    return true;
}

void UIDraggableCamera::OnPress(bool pressed) {
    if (!IsEnabled() || !m_grip.Press(pressed)) return;
    Hold(pressed);
    m_is_pressing = pressed;
}

void UIDraggableCamera::Hold(bool pressed) {
    // A release leaves it set, as IsDraging is to answer until the next press.
    if (pressed) m_drag_started = false;
    if (!rootForBounds) return;
    onPress.Guarded("onPress", pressed);
    CalculateBounds();  // the content may have changed during the drag
    if (pressed) {
        m_push = {};
        m_left_over = {};
        if (auto* spring = Owner().Get<SpringPosition>()) spring->SetEnabled(false);
    } else if (dragEffect == DragEffect::MomentumAndSpring && !IsSpringing()) {
        ConstrainToBounds(false);  // unless a listener has begun a glide
    }
}

void UIDraggableCamera::SwitchedOff() {
    // Has to be read before the grip and the push are emptied. The first Update with time in it
    // after switching on takes the flag and puts the camera back inside without a spring.
    m_was_cut_short |= m_grip.IsHeld() || m_push.speed.Length() > 0;
    m_grip = {};
    m_push = {};
    m_drag_started = m_is_pressing = false;
}

void UIDraggableCamera::OnDrag(Vector2 pixels) {
    if (!IsEnabled() || m_grip.IsOther()) return;
    if (m_grip.IsLeftOver()) OnPress(true);
    if (smoothDragStart && !m_drag_started) {
        m_drag_started = true;
        // The first OnDrag brings the whole way since the press, which would count as far too fast
        // a step. TouchDelta is the part of this frame only.
        m_push.Add(WayOf(UICamera::TouchDelta()));  // a quick flick has few steps
        return;
    }
    onDrag.Guarded("onDrag");
    // Without a camera ConstrainToBounds would throw in View.
    if (!Owner().Get<Camera>()) return;
    const Vector2 way = WayOf(pixels);
    // The rounding error goes into the next step, so slow drags aren't lost. From 10 with 0.3 left
    // over, a way of 0.4 gives 10.7: the camera goes to 11 and -0.3 is left over.
    const Vector3 place = GetTransform().LocalPosition() + m_left_over + way;
    const Vector3 whole = {RoundHalfEven(place.x), RoundHalfEven(place.y), RoundHalfEven(place.z)};
    GetTransform().SetLocalPosition(whole);
    m_left_over = place - whole;
    m_push.Add(way);
    if (dragEffect != DragEffect::MomentumAndSpring) ConstrainToBounds(true);
}

// How a finger that moves so far moves the camera.
Vector2 UIDraggableCamera::WayOf(Vector2 pixels) const {
    const auto* camera = Owner().Get<Camera>();
    const float height = camera ? static_cast<float>(Screen::Height()) * camera->viewport.height : 0;
    // Units per pixel, taken from the height for both axes. A view 250 high on 500 pixels gives
    // 0.5, so a finger that goes up by 10 pixels moves the camera down by 5.
    const float unit = height > 0 ? View().height / height : 0;
    return {-pixels.x * unit * scale.x, -pixels.y * unit * scale.y};
}

void UIDraggableCamera::Update() {
    float seconds = Time::UnscaledDelta();
    if (seconds <= 0) return;
    if (m_grip.IsLost()) {
        // Does what a release would have done. The grip is emptied first because Restrict starts
        // no spring while it is held.
        m_grip = {};
        Hold(false);
        m_is_pressing = false;
    }
    if (std::exchange(m_was_cut_short, false)) {
        CalculateBounds();
        ConstrainToBounds(true);
    }
    if (m_grip.IsHeld()) return m_push.Hold(seconds);
    if (dragEffect == DragEffect::None || IsSpringing()) {
        m_push = {};
        return;
    }
    if (m_push.moved != Vector2()) m_push.Release(seconds);
    const bool is_carried = m_push.speed.Length() >= 1;
    // If the speed is 5 in one frame and 0.5 in the next, the second moves nothing but still
    // measures and constrains. The frame after that stops here.
    if (!is_carried && !m_was_carried) return;  // once it rests, it looks a last time
    m_was_carried = is_carried;
    if (is_carried) GetTransform().MoveLocal(m_push.Carry(momentumAmount, seconds));
    CalculateBounds();
    if (ConstrainToBounds(dragEffect == DragEffect::Momentum)) m_push = {};
}

}  // namespace engine
