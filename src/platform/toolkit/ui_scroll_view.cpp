/*
 * Scrolls by moving the panel's own object while its cut moves the opposite way. A drag moves the
 * content directly and feeds its push, which Update carries on once the grip is gone. After a
 * release, and while the push lasts, the content is compared with the cut and led back, at once or
 * by a spring. The bounds are kept between these checks, so whoever changes the content must
 * invalidate them first.
 */
#include "platform/toolkit/ui_scroll_view.h"

#include <utility>

#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/dispatcher.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

UIPanel* UIScrollView::Panel() const {
    return Owner().Get<UIPanel>();
}

void UIScrollView::MoveRelative(Vector3 way) {
    GetTransform().MoveLocal(way);
    // The opposite shift keeps the window in place on the screen while the content passes through
    // it.
    if (UIPanel* panel = Panel()) panel->clipOffset = panel->clipOffset - Vector2{way.x, way.y};
}

void UIScrollView::DisableSpring() {
    if (auto* spring = Owner().Get<SpringPanel>()) spring->SetEnabled(false);
}

const Bounds& UIScrollView::ContentBounds() {
    if (!m_bounds_known) {
        // Measured in the view's own space, so scrolling alone doesn't make them stale.
        m_bounds = UIWidget::RelativeBounds(GetTransform());
        if (addContent) addContent(m_bounds);
    }
    m_bounds_known = true;
    return m_bounds;
}

bool UIScrollView::RestrictWithinBounds(bool instant, bool horizontal, bool vertical) {
    return Restrict(instant, horizontal, vertical, kMostLooks);
}

bool UIScrollView::Restrict(bool instant, bool horizontal, bool vertical, int looks) {
    const UIPanel* panel = Panel();
    const Bounds& content = ContentBounds();
    if (!panel || content.IsEmpty()) return false;
    const Rectangle cut = panel->ClipRect();
    Vector2 way =
        UIDraggableCamera::Constrain({content.low.x, content.low.y}, {content.high.x, content.high.y},
                                     {cut.x - start.x, cut.y}, {cut.Right(), cut.Top() - start.y});
    if (!horizontal) way.x = 0;
    if (!vertical) way.y = 0;
    // A remainder this small counts as being in place; otherwise springs would be started over and
    // over for nothing.
    if (way.Length() < 0.1f) return false;
    // Momentum left over would pull against the way back.
    m_push = {};
    if (instant) {
        MoveRelative(way);
        DisableSpring();
    } else {
        auto* spring = SpringPanel::Begin(Owner(), GetTransform().LocalPosition() + way, 13);
        spring->ignoreTimeScale = true;
        // Each further look passes on one less, so content that keeps growing can't keep this
        // going forever.
        if (looks == 0) return true;
        // A long list shows more rows on the way, and its end may lie elsewhere. After a long frame the rows
        // are there only in the next one.
        spring->onFinished = [view = Ref(this), horizontal, vertical, looks] {
            Dispatcher::Post([=] {
                const auto* other = view ? view->Owner().Get<SpringPanel>() : nullptr;
                // By the time this runs the view may be gone, held again or already on another
                // spring, which then has precedence.
                if (!view || view->IsPressing() || (other && other->IsEnabled())) return;
                view->InvalidateBounds();
                view->Restrict(false, horizontal, vertical, looks - 1);
            });
        };
    }
    return true;
}

void UIScrollView::UpdateScrollbars(bool recalculate_bounds) {
    if (!horizontalScrollBar && !verticalScrollBar) return;
    if (recalculate_bounds) InvalidateBounds();
    const UIPanel* panel = Panel();
    const Bounds& content = ContentBounds();
    if (!panel || content.IsEmpty()) return;
    const Rectangle cut = panel->ClipRect();
    if (horizontalScrollBar)
        horizontalScrollBar->Show(cut.x - content.low.x, content.high.x - cut.Right(), content.Size().x,
                                  cut.width);
    // Counted from the top: content from -500 to 0 with a cut from -300 to -100 has 100 before and
    // 200 after, so the bar stands at a third with size 0.4.
    if (verticalScrollBar)
        verticalScrollBar->Show(content.high.y - cut.Top(), cut.y - content.low.y, content.Size().y,
                                cut.height);
}

bool UIScrollView::ReturnToContent(bool instant) {
    InvalidateBounds();  // the content may have changed while it moved
    return RestrictWithinBounds(instant, movement != Movement::Vertical, movement != Movement::Horizontal);
}

void UIScrollView::OnPress(bool pressed) {
    if (IsEnabled() && m_grip.Press(pressed)) Hold(pressed);
}

void UIScrollView::Hold(bool pressed) {
    if (!pressed) {
        ReturnToContent(false);
        return;
    }
    m_push = {};
    DisableSpring();
}

void UIScrollView::SwitchedOff() {
    // Update doesn't run while switched off, so the interrupted movement is noted here and put
    // right at once in the next Update.
    m_was_cut_short |= m_grip.IsHeld() || m_push.speed.Length() > 0;
    m_grip = {};
    m_push = {};
}

void UIScrollView::OnDrag(Vector2 pixels) {
    const Camera* camera = UICamera::TouchCamera();
    if (!IsEnabled() || !camera || m_grip.IsOther()) return;
    if (m_grip.IsLeftOver()) OnPress(true);
    // The content stays under the finger.
    const Transform* parent = GetTransform().Parent();
    // Only the difference of the two points matters, which turns a distance in pixels into one in
    // the world.
    const Vector3 from = camera->ScreenToWorld({0, 0, 0}), to = camera->ScreenToWorld(pixels);
    const Vector3 local = parent ? parent->DirectionToLocal(to - from) : to - from;
    Vector2 way{movement == Movement::Vertical ? 0 : local.x, movement == Movement::Horizontal ? 0 : local.y};
    MoveRelative(way);
    m_push.Add(way);
}

void UIScrollView::Update() {
    const float seconds = Time::UnscaledDelta();
    if (seconds <= 0) return;
    if (m_grip.IsLost()) {
        m_grip = {};
        Hold(false);
    }
    if (std::exchange(m_was_cut_short, false)) ReturnToContent(true);
    // No check against the bounds while held, so the content can be dragged past its end and
    // returns only on release.
    if (m_grip.IsHeld()) return m_push.Hold(seconds);
    if (m_push.moved != Vector2()) m_push.Release(seconds);
    const bool is_carried = m_push.speed.Length() >= 1;
    // The frame after the push has died still passes, to catch content that came to rest outside
    // the cut.
    if (!is_carried && !m_was_carried) return;  // once it rests, it looks a last time
    m_was_carried = is_carried;
    if (is_carried) MoveRelative(m_push.Carry(momentumAmount, seconds));
    ReturnToContent(false);
}

}  // namespace engine
