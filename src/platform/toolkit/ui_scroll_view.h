#pragma once

#include <functional>

#include "platform/engine/component.h"
#include "platform/engine/transform.h"
#include "platform/toolkit/grip.h"
#include "platform/toolkit/push.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_scroll_bar.h"

namespace engine {

// Moves the panel on its object when the player drags. The panel cuts off what lies outside its region; the
// cut stays where it is while the content moves.
class UIScrollView : public Component {
  public:
    enum class Movement { Horizontal, Vertical, Unrestricted };

    Movement movement = Movement::Horizontal;
    Ref<UIScrollBar> horizontalScrollBar;
    Ref<UIScrollBar> verticalScrollBar;
    float momentumAmount = 35;  // how far a push carries
    Vector2 start;              // of the content, to the left of the cut's upper left corner and below it
    // Extends the bounds (in the panel's space) by the final places of content that is still animating.
    std::function<void(Bounds&)> addContent;

    // Moves the panel: what it shows moves, the cut does not.
    void MoveRelative(Vector3 way);
    void MoveTo(Vector3 local_position) { MoveRelative(local_position - GetTransform().LocalPosition()); }
    void DisableSpring();
    // Ends the movement after a flick.
    void StopMomentum() { m_push = {}; }

    // The content has changed.
    void InvalidateBounds() { m_bounds_known = false; }
    // The bounds of the content, in the panel's space.
    const Bounds& ContentBounds();
    // Brings the content back into the cut, at once or by a spring. False when it fills it.
    bool RestrictWithinBounds(bool instant, bool horizontal = true, bool vertical = true);
    void UpdateScrollbars(bool recalculate_bounds);

    void OnPress(bool pressed);
    void OnDrag(Vector2 pixels);
    bool IsPressing() const { return m_grip.IsHeld(); }
    void Update() override;
    void SwitchedOff() override;

  private:
    UIPanel* Panel() const;
    void Hold(bool pressed);
    bool ReturnToContent(bool instant);
    // After the spring it looks again, so many times.
    bool Restrict(bool instant, bool horizontal, bool vertical, int looks);

    Bounds m_bounds;
    bool m_bounds_known = false;
    Grip m_grip;
    Push m_push;
    bool m_was_cut_short = false;  // switched off while it was moving
    bool m_was_carried = false;    // by a push, in the last frame
};

// Hands drags of its own object on to a scroll view.
class UIScrollRelay : public Component {
  public:
    Ref<UIScrollView> scrollView;

    void OnPress(bool pressed) {
        if (IsEnabled() && scrollView) scrollView->OnPress(pressed);
    }
    void OnDrag(Vector2 pixels) {
        if (IsEnabled() && scrollView) scrollView->OnDrag(pixels);
    }
};

}  // namespace engine
