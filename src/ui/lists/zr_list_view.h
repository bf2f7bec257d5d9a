#pragma once

#include "platform/engine/curve.h"
#include "ui/lists/virtual_list.h"
#include "ui/lists/zr_scroll_view.h"

namespace game {

// A virtual list in a scroll view: a camera moves over the entries.
class ZRListView : public ZRScrollView, public VirtualList {
  public:
    using Callback = ZRScrollView::Callback;

    void Setup() override;
    void OnFrameEnd() override;
    void UpdateView(bool re_position) override { UpdateView(re_position, false); }
    // Shows the staged entries in place of the present ones.
    void UpdateView(bool re_position, bool need_anim);
    bool CanPreviewTrans() const override { return m_can_preview_trans; }
    bool PreviewTrans(const std::string& name, bool immediate, Callback finished) override {
        return PreviewName(name, immediate, finished, {});
    }
    engine::Bounds GetObjectsPanelBounds() override;

    // For the entry animation of horizontal lists: the delay from one entry to the next, and the number of
    // entries that are animated (0 or less: all).
    void SetHorizontalAnimValue(float delay, int max_idx);
    void SetPressCallback(engine::Function<void(bool)> callback);
    // Called at each step of a drag with whether the entry is in view. No callback removes the last one.
    void SetDragInViewCallback(int idx, engine::Function<void(bool)> callback);

    void SwitchedOn() override { HideOthers(); }
    void TreeSwitchedOn() override { HideOthers(); }
    void Destroyed() override { ForgetItems(); }

  protected:
    const engine::SceneObject& ListObject() const override { return Owner(); }
    Transform* ObjectsPanel() const override { return m_objects_panel_trans.Get(); }
    Axis ScrollAxis() const override { return static_cast<Axis>(m_dirction); }
    bool FlowsForward() const override { return m_drag_forward; }
    Vector3 ViewSize() const override { return ViewportSize(); }
    Vector3 ShownCentre() const override;
    Transform* Mover() const override { return m_camera_trans.Get(); }
    bool MoverIsView() const override { return true; }
    void ResetView() override;
    void ShowAtCentre(Vector2 place) override;
    void StopSpring() override { SetSpringPosition(false); }
    void StopMomentum() override { ZRScrollView::StopMomentum(); }
    void GlideFrom(Vector3 old_position, Callback finished) override {
        ZRScrollView::GlideFrom(old_position, std::move(finished));
    }
    void Constrain(bool immediate) override { ConstrainToBounds(immediate); }
    bool IsAtRest() const override { return ZRScrollView::IsAtRest(); }
    void BroughtTo(Vector3 wanted) override { ZRScrollView::BroughtTo(wanted); }
    void ConstrainBrought() override {}  // at the end of the frame, when the rows are there
    void ShowScrollBar() override { UpdateScrollBar(); }
    void SetUpNewAnimation(Item& item) override;
    void OnUpdateNewItemAnim(Item& item, double now) override;

  private:
    static void LoadCurves();
    void DragInViewCallback();

    float horizontalDelay = 0.06f;
    int maxAnimIdx = -1;
    engine::Function<void(bool)> m_in_view_callback;
    int m_in_view_idx = 0;

    // The curves of the entry animation of horizontal lists. Without keys they are not loaded yet.
    static inline engine::AnimationCurve scaleAnimCurve;
    static inline engine::AnimationCurve alphaAnimCurve;
    static inline engine::AnimationCurve positionAnimCurve;
};

}  // namespace game
