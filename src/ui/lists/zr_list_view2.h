/*
 * Answers VirtualList's questions about scrolling from a box collider, which gives the view's
 * size, and from a panel that holds the entries. That panel is also what moves, so ObjectsPanel
 * and Mover return the same transform and MoverIsView says no. The engine's hooks drive the list:
 * a late update runs OnFrameEnd, switching on calls HideOthers, and destruction calls ForgetItems.
 */
#pragma once

#include "platform/engine/collider.h"
#include "platform/toolkit/ui_scroll_view.h"
#include "ui/lists/virtual_list.h"

namespace game {

// A virtual list in a clipping panel: scrolling moves the panel with its entries.
class ZRListView2 : public engine::Component, public VirtualList {
  public:
    engine::UIScrollView::Movement m_direction = engine::UIScrollView::Movement::Vertical;
    bool m_start_time = false;  // the panel rests
    bool m_drag_forward = true;
    engine::Ref<engine::BoxCollider> m_box_collider;  // as large as the view
    engine::Ref<Transform> m_objects_panel_trans;     // the panel, which holds the entries
    bool m_move_objects_panel = true;
    engine::Ref<engine::UIScrollView> m_scroll_view;
    engine::Ref<engine::UIPanel> m_scroll_panel;
    engine::Ref<engine::UIScrollRelay> m_drag_scroll_view;
    Vector2 m_softness;  // where the entries start, along the scroll axis
    float m_stop_scroll_time = 0;

    void Setup();
    void OnFrameEnd();
    void UpdateView(bool re_position, bool need_anim);
    void Draggable(bool state);

    Vector3 LastPanelPosition() const { return m_last_mover_pos; }
    // Changes the remembered position alone; the panel itself stays where it is.
    void SetLastPanelPosition(Vector3 position) { m_last_mover_pos = position; }

    void Started() override;
    void SwitchedOn() override { HideOthers(); }
    void TreeSwitchedOn() override { HideOthers(); }
    void LateUpdate() override { OnFrameEnd(); }
    void Destroyed() override { ForgetItems(); }

  protected:
    const engine::SceneObject& ListObject() const override { return Owner(); }
    Transform* ObjectsPanel() const override { return m_objects_panel_trans.Get(); }
    Axis ScrollAxis() const override;
    // Read afresh at each call, so a change of the field shows in the next answer.
    bool FlowsForward() const override { return m_drag_forward; }
    // Without a collider the view has no size: the list then gets a zero vector, not an access
    // through an empty reference.
    Vector3 ViewSize() const override { return m_box_collider ? m_box_collider->size : Vector3(); }
    Vector3 ShownCentre() const override;
    Transform* Mover() const override { return m_objects_panel_trans.Get(); }
    bool MoverIsView() const override { return false; }
    void ResetView() override;
    void ShowAtCentre(Vector2 place) override;
    void StopSpring() override;
    void StopMomentum() override;
    void GlideFrom(Vector3 old_position, Callback finished) override;
    void Constrain(bool immediate) override;
    bool IsAtRest() const override;
    void ShowScrollBar() override;

  private:
    Vector2 Start() const;
    void MovePanelTo(Vector3 local_position);

    bool m_is_set_up = false;
};

}  // namespace game
