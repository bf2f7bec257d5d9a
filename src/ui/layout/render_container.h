#pragma once

#include <optional>
#include <string>

#include "platform/engine/component.h"
#include "platform/engine/math.h"
#include "platform/toolkit/ui_widget.h"

namespace game {

// How an element gets its place in its parent.
enum class LayoutType {
    Auto,              // in rows from the top left corner
    Aim,               // at one of the parent's nine anchors
    Extend,            // a frame around the parent's last child
    BodyExtend,        // as large as the body of the page, and centred on it
    ScrollViewExtend,  // as large as the body of the page
};

enum class Anchor {
    TopLeft,
    TopCenter,
    TopRight,
    CenterLeft,
    CenterCenter,
    CenterRight,
    BottomLeft,
    BottomCenter,
    BottomRight
};

// An element that layout places and sizes (see render_util.h).
//
// A change to anything that decides a place is followed by SetDirty; the next pass over the tree places the
// element's children anew, and then its parent's if its size has changed. Lists, widgets and scripts all set
// this one mark.
class RenderContainer : public engine::Component {
  public:
    std::string m_name;
    std::string m_id;  // "head", "body" and "foot" make a page; others name blocks that have spacings
    engine::Vector2 m_margin;
    engine::Vector2 m_size;
    bool m_auto_width = false;  // as wide as what is inside
    bool m_auto_height = false;
    LayoutType m_layout_type = LayoutType::Auto;
    engine::Vector4 m_border;  // left, right, top, bottom
    Anchor m_align = Anchor::TopLeft;
    engine::UIWidget::Pivot m_pivot = engine::UIWidget::Pivot::TopLeft;
    bool m_is_size_ingore_margin = false;
    bool m_is_child_ignore = false;  // layout leaves its children alone
    engine::Vector4 m_padding;       // for scripts

    bool IsDirty() const { return m_is_dirty; }
    void SetDirty(bool dirty = true);
    void SetDirtyLikeParent() { m_is_dirty = m_wants_look = true; }  // which asks for this one, too

    // A pass skips a subtree in which no element has asked for a look since the last pass. SetDirty asks for
    // one.
    void AskForLook();
    bool WantsLook() const { return m_wants_look; }
    void HadLook(bool wants_another) {
        m_wants_look = wants_another;
        m_is_left_out = false;
    }

    // Whether the last pass has left it out, as it was hidden, and whether that pass kept the distances of
    // the spacing table. A tab group that shows such a page has it laid out.
    bool IsLeftOut() const { return m_is_left_out; }
    bool WasSpaced() const { return m_was_spaced; }
    void LeaveOut(bool spaced) {
        m_is_left_out = true;
        m_was_spaced = spaced;
    }

    // What is hidden inside keeps its place beside the top left corner: RememberCorner notes the size that
    // the places in a template belong to, and each pass moves what is hidden from there.
    void RememberCorner() {
        if (!m_placed_for) m_placed_for = m_size;
    }
    void MoveHiddenWithCorner();

    // Some elements are only shifted by layout. A shift counts from the place that the element was given from
    // outside, so that repeated passes don't add up.
    void PutAt(engine::Vector3 world);
    void ShiftToPivot();   // as if the centre had been placed
    void ShiftByBorder();  // to the middle between unequal borders

    // Lays out this element and all below it at once.
    void ForceRefresh();

    void SwitchedOn() override { SetDirty(); }
    void SwitchedOff() override { SetDirty(); }

  private:
    void Shift(engine::Vector3& part, engine::Vector3 way);

    engine::Vector3 m_own_place, m_pivot_shift, m_border_shift, m_left_at;
    std::optional<engine::Vector2> m_placed_for;  // the size at the last pass
    bool m_is_dirty = false;
    bool m_is_left_out = false, m_was_spaced = false;
    bool m_wants_look = true;  // then the containers above want one, too
};

}  // namespace game
