#include "platform/toolkit/ui_draggable_camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/system/clock.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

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
    if (high.y - low.y < area_high.y - area_low.y) offset.y = area_high.y - high.y;
    return offset;
}

void UIDraggableCamera::View(Vector2& low, Vector2& high) const {
    const auto* camera = Owner().Get<Camera>();
    if (!camera) throw NotSupportedError("\"" + Name() + "\" has no camera to drag");
    Vector3 first = camera->ViewportToWorld({0, 0, 0}), last = camera->ViewportToWorld({1, 1, 0});
    low = {first.x, first.y};
    high = {last.x, last.y};
}

void UIDraggableCamera::CalculateBounds() {
    m_bounds = rootForBounds ? UIWidget::AbsoluteBounds(*rootForBounds) : Bounds();
    if (addContent) addContent(m_bounds);
}

Vector3 UIDraggableCamera::GetCameraOffset() {
    CalculateBounds();
    if (m_bounds.IsEmpty()) return {};
    Vector2 low, high;
    View(low, high);
    Vector3 from = m_bounds.low, to = m_bounds.high;
    if (from.x >= low.x && from.y >= low.y && to.x <= high.x && to.y <= high.y) return {};
    return GetTransform().DirectionToLocal(Constrain({from.x, from.y}, {to.x, to.y}, low, high));
}

bool UIDraggableCamera::ConstrainToBounds(bool immediate) {
    return Restrict(immediate, kMostLooks);
}

bool UIDraggableCamera::Restrict(bool immediate, int looks) {
    if (m_bounds.IsEmpty()) return false;
    Vector2 low, high;
    View(low, high);
    Vector2 offset =
        Constrain({m_bounds.low.x, m_bounds.low.y}, {m_bounds.high.x, m_bounds.high.y}, low, high) * -1;
    Vector3 before = GetTransform().LocalPosition();
    Move(offset);
    Vector3 target = GetTransform().LocalPosition();
    if ((target - before).Length() < 1e-3f) {
        GetTransform().SetLocalPosition(before);
        return false;
    }
    if (!immediate) {
        GetTransform().SetLocalPosition(before);
        auto* spring = SpringPosition::Begin(Owner(), target, 13);
        spring->ignoreTimeScale = true;
        if (looks == 0) return true;
        // A long list shows more rows on the way, and its end may lie elsewhere.
        spring->onFinished = [camera = Ref(this), bounds = m_bounds, looks] {
            if (!camera || camera->m_grip.IsHeld()) return;
            camera->CalculateBounds();
            if (camera->m_bounds != bounds) camera->Restrict(false, looks - 1);
        };
    }
    return true;
}

void UIDraggableCamera::Move(Vector2 way) {
    GetTransform().SetPosition(GetTransform().Position() + Vector3(way));
}

void UIDraggableCamera::OnPress(bool pressed) {
    if (!IsEnabled() || !m_grip.Press(pressed)) return;
    Hold(pressed);
    m_is_pressing = pressed;
}

void UIDraggableCamera::Hold(bool pressed) {
    if (pressed) m_drag_started = false;
    if (!rootForBounds) return;
    onPress.Guarded("onPress", pressed);
    CalculateBounds();  // the content may have changed during the drag
    if (pressed) {
        m_push = {};
        if (auto* spring = Owner().Get<SpringPosition>()) spring->SetEnabled(false);
    } else if (dragEffect == DragEffect::MomentumAndSpring) {
        ConstrainToBounds(false);
    }
}

void UIDraggableCamera::SwitchedOff() {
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
        return;
    }
    onDrag.Guarded("onDrag");
    const auto* camera = Owner().Get<Camera>();
    if (!camera) return;
    float height = static_cast<float>(Screen::Height()) * camera->viewport.height;
    float unit = height > 0 ? 2 * camera->orthographicSize / height : 0;
    Vector2 way{-pixels.x * unit * scale.x, -pixels.y * unit * scale.y};
    Move(way);
    const Vector3 place = GetTransform().LocalPosition();
    GetTransform().SetLocalPosition({RoundHalfEven(place.x), RoundHalfEven(place.y), RoundHalfEven(place.z)});
    m_push.Add(way);
    if (dragEffect != DragEffect::MomentumAndSpring) ConstrainToBounds(true);
}

void UIDraggableCamera::Update() {
    float seconds = Time::UnscaledDelta();
    if (seconds <= 0) return;
    if (m_grip.IsLost()) {
        m_grip = {};
        Hold(false);
        m_is_pressing = false;
    }
    if (std::exchange(m_was_cut_short, false)) {
        CalculateBounds();
        ConstrainToBounds(true);
    }
    if (m_grip.IsHeld()) return m_push.Hold(seconds);
    auto* spring = Owner().Get<SpringPosition>();
    if (dragEffect == DragEffect::None || (spring && spring->IsEnabled())) {
        m_push = {};
        return;
    }
    float unit = std::max(std::fabs(GetTransform().WorldScale().x), 1e-6f);
    if (m_push.speed.Length() < unit) return;
    Move(m_push.Carry(momentumAmount, seconds));
    CalculateBounds();
    if (ConstrainToBounds(dragEffect == DragEffect::Momentum)) m_push = {};
}

}  // namespace engine
