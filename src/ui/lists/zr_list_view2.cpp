/*
 * Shows a virtual list by moving the panel of its entries under a clipping panel, without a
 * camera. Setup is run by Started or, if that is earlier, by the first UpdateView. UpdateView
 * commits and settles the entries; OnFrameEnd then fills in what has moved into view.
 */
#include "ui/lists/zr_list_view2.h"

#include "platform/engine/scene_object.h"
#include "platform/system/guard.h"
#include "platform/toolkit/spring_position.h"
#include "ui/layout/render_container.h"

namespace game {

using Movement = engine::UIScrollView::Movement;

void ZRListView2::Started() {
    // A list that was filled before the first frame keeps its entries.
    if (!m_is_set_up) Setup();
}

void ZRListView2::Setup() {
    m_is_set_up = true;
    for (auto* container : Owner().GetAllBelow<RenderContainer>())
        container->SetDirty(false);
    m_move_objects_panel = false;
    m_last_mover_pos = {0, 0, -10000};
    RegisterTemplates();
    if (m_scroll_view)
        m_scroll_view->addContent = [list = engine::Ref<ZRListView2>(this)](engine::Bounds& content) {
            if (list) list->AddPlaces(content);
        };
}

void ZRListView2::UpdateView(bool re_position, bool need_anim) {
    if (!m_is_set_up) Setup();
    if (!m_objects_panel_trans) return;
    m_start_time = false;
    Commit(re_position, need_anim);
    Settle(re_position);
    ShowScrollBar();
    HideMeasuringCopies();
}

void ZRListView2::OnFrameEnd() {
    if (!m_objects_panel_trans) return;
    const bool has_moved = HasMoved();
    if (has_moved) {
        m_start_time = false;
        if (m_scroll_view) m_scroll_view->UpdateScrollbars(false);
    } else if (!m_start_time) {
        // Only the first frame at rest sets the stop time to zero; later ones leave it, until a
        // movement or an update clears m_start_time.
        m_start_time = true;
        m_stop_scroll_time = 0;
    }
    ShowWhatCameIntoView();
    if (has_moved) KeepMoverPosition();
    OnUpdateItemAnim();
}

void ZRListView2::Draggable(bool state) {
    if (m_scroll_view) m_scroll_view->SetEnabled(state);
}

// ---- The view

VirtualList::Axis ZRListView2::ScrollAxis() const {
    switch (m_direction) {
        case Movement::Horizontal:
            return Axis::Horizontal;
        case Movement::Vertical:
            return Axis::Vertical;
        default:
            return Axis::None;
    }
}

VirtualList::Vector3 ZRListView2::ShownCentre() const {
    // Without a clipping panel the view stays and the panel moves: a panel raised by 200 has -200
    // in the middle.
    if (!m_scroll_panel) return m_objects_panel_trans ? -m_objects_panel_trans->LocalPosition() : Vector3();
    const engine::Rectangle cut = m_scroll_panel->ClipRect();
    return {cut.x + cut.width / 2, cut.y + cut.height / 2};
}

VirtualList::Vector2 ZRListView2::Start() const {
    const bool upright = m_direction == Movement::Vertical;
    // The beginning is inset by the softness along the scroll axis. A softness of (4, 10) gives
    // (0, 10) for a vertical list and (4, 0) otherwise.
    return {upright ? 0 : m_softness.x, upright ? m_softness.y : 0};
}

void ZRListView2::ResetView() {
    if (!m_objects_panel_trans) return;
    const Vector2 start = Start();
    m_objects_panel_trans->SetLocalPosition({-start.x, -start.y});
    // Opposite to the panel's position, so that the two cancel out and the cut stays where it is:
    // -10 and 10 for a vertical softness of 10.
    if (m_scroll_panel) m_scroll_panel->clipOffset = start;
}

void ZRListView2::MovePanelTo(Vector3 local_position) {
    if (m_scroll_view)
        m_scroll_view->MoveTo(local_position);
    else
        m_objects_panel_trans->SetLocalPosition(local_position);
}

void ZRListView2::ShowAtCentre(Vector2 place) {
    ResetView();
    const Vector3 centre = ShownCentre();
    // Measured from the beginning, hence the reset before. If the centre is at y -50 and the place
    // at -300, a vertical list's panel goes up by 250. A list without a single scroll axis loses
    // both parts and stays at the beginning.
    Vector3 way(centre.x - place.x, centre.y - place.y);
    if (m_direction != Movement::Horizontal) way.x = 0;
    if (m_direction != Movement::Vertical) way.y = 0;
    MovePanelTo(m_objects_panel_trans->LocalPosition() + way);
}

void ZRListView2::StopSpring() {
    if (m_scroll_view) m_scroll_view->DisableSpring();
}

void ZRListView2::StopMomentum() {
    if (m_scroll_view) m_scroll_view->StopMomentum();
}

void ZRListView2::GlideFrom(Vector3 old_position, Callback finished) {
    // For a way of 1 or less there is no glide, and finished runs before this method returns.
    if ((m_objects_panel_trans->LocalPosition() - old_position).SquaredLength() <= 1) {
        engine::Guarded("finished", [&] { finished(); });
        return;
    }
    // The panel is already at its goal when this is called, so the goal must be read before the
    // panel is put back.
    const Vector3 goal = m_objects_panel_trans->LocalPosition();
    MovePanelTo(old_position);
    auto* spring = engine::SpringPanel::Begin(m_objects_panel_trans->Owner(), goal, 13);
    spring->ignoreTimeScale = true;
    spring->onFinished = [list = engine::Ref<ZRListView2>(this), finished = std::move(finished)] {
        // This may start another glide or destroy the list, so both are tested before
        // constraining.
        engine::Guarded("finished", [&] { finished(); });
        // The list may have become shorter during the glide.
        if (list && list->IsAtRest()) list->Constrain(false);
    };
}

bool ZRListView2::IsAtRest() const {
    const auto* spring =
        m_objects_panel_trans ? m_objects_panel_trans->Owner().Get<engine::SpringPanel>() : nullptr;
    return !(spring && spring->IsEnabled()) && !(m_scroll_view && m_scroll_view->IsPressing());
}

void ZRListView2::Constrain(bool immediate) {
    if (!m_scroll_view) return;
    m_scroll_view->start = Start();
    // The entries may have changed since the bounds were last worked out, and the restriction
    // below relies on them.
    m_scroll_view->InvalidateBounds();
    m_scroll_view->RestrictWithinBounds(immediate, m_direction == Movement::Horizontal,
                                        m_direction == Movement::Vertical);
}

void ZRListView2::ShowScrollBar() {
    if (m_scroll_view) m_scroll_view->UpdateScrollbars(true);
}

}  // namespace game
