#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/engine/function.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "platform/toolkit/ui_scroll_bar.h"
#include "ui/layout/scroll_area.h"
#include "ui/lists/zr_viewport.h"

namespace game {

// A scroll view whose content lies outside the screen and is drawn by a camera of its own. Dragging moves the
// camera, not the content; its picture fills the view's place in the window.
class ZRScrollView : public ScrollArea {
  public:
    enum class ScrollDirction { Horizontal, Vertical, None };
    using Callback = engine::Function<void()>;

    // Set in the screen's template.
    ScrollDirction m_dirction = ScrollDirction::Vertical;
    bool m_drag_forward = true;                            // content starts at the top or left end
    engine::Ref<engine::Transform> m_objects_panel_trans;  // the content
    engine::Ref<engine::Transform> m_camera_trans;
    int m_offset_index = 0;  // the view's number in the screen: each has its own strip of the scene
    engine::Ref<engine::UIScrollBar> m_scroll_bar;
    std::vector<engine::Ref<engine::Transform>> m_float_window_list;  // stay where the camera is

    virtual void Setup();
    virtual void OnFrameEnd();
    // Lays the content out again; with re_position the view returns to its start.
    virtual void UpdateView(bool re_position);
    virtual bool CanPreviewTrans() const { return true; }
    // PreviewTrans moves the view to the middle of a named object of the content, ConstrainTrans only so far
    // that the object is in view: at once, or by a spring that calls back at the end. False when no active
    // object has that name.
    virtual bool PreviewTrans(const std::string& name, bool immediate, Callback finished);
    virtual bool ConstrainTrans(const std::string& name, bool immediate, Callback finished);
    // The content's bounds, in the space of the camera's position.
    virtual engine::Bounds GetObjectsPanelBounds();

    void SetDirect(ScrollDirction direction);
    void SetOnRefresh(Callback callback) { m_on_refresh = std::move(callback); }
    // Sets the corners of the view's place in the window, as world positions.
    void UpdateViewPort(engine::Vector3 top_left, engine::Vector3 bottom_right);
    void SetViewSize(engine::Vector2 size) override;
    void SetCameraPosition(engine::Vector3 position, const engine::Transform* anchor);
    void ConstrainToBounds(bool immediate);
    void ImmediateConstrain() { ConstrainToBounds(true); }
    void SetSpringPosition(bool enabled);
    void StopMomentum();
    void Draggable(bool state);

    void SetScrollBarState(bool active);
    engine::Step CaculateScrollStopTime();
    void UpdateFloatWindowPosition();
    engine::Transform* GetFloatTrans(std::string_view name) const;

    // Also before the view is first shown.
    engine::UIDraggableCamera* GetDraggableCamera() const { return OfCamera<engine::UIDraggableCamera>(); }
    engine::Camera* GetCamera() const { return OfCamera<engine::Camera>(); }
    engine::Vector3 ViewportCenter() const;
    engine::Vector3 ViewportSize() const;

    // Called when the player pulls the view past an end of its content and lets go. Each call adds a
    // listener.
    void SetDragCallback(Callback in, Callback out, Callback refresh, int distance);
    void SetDragBottomCallback(Callback callback, int distance);
    void SetDragTopCallback(Callback callback, int distance);
    void SetLeftOrRightDragCallBack(Callback left, Callback right, int distance);
    // Calls the in or out callback of SetDragCallback while the player drags.
    void OnUpdate();

    void Started() override;
    void LateUpdate() override { OnFrameEnd(); }
    void SwitchedOff() override { m_can_preview_trans = false; }

  protected:
    // How far this view lies from the first one of its screen.
    engine::Vector3 StripOffset() const;
    void AddDragCamera(engine::Transform& content);
    void UpdateScrollBarPosition();
    void UpdateScrollBarLength();
    void UpdateScrollBar();
    void CameraMoved();
    void CameraRests();
    // Puts the camera back to its old position and lets a spring move it to the present one.
    void GlideFrom(engine::Vector3 old_position, Callback finished);
    // No finger and no spring moves the camera. A finger holds it only once it has moved it from where a
    // script has brought the view.
    bool IsAtRest() const;
    // Where a script has brought the view, it goes again when it is resized: the ends of the content may have
    // held the camera back from the wanted place. That ends when the content changes.
    void BroughtTo(engine::Vector3 wanted) { m_brought = {wanted, m_camera_trans->LocalPosition()}; }
    void KeepBeginning() { m_brought.reset(); }
    bool IsBrought() const { return m_brought && m_brought->place == m_camera_trans->LocalPosition(); }
    void StayBrought() {
        if (m_brought && m_camera_trans) BroughtTo(m_brought->wanted);
    }
    virtual void ConstrainBrought() { ImmediateConstrain(); }

    Callback m_on_refresh;
    engine::Ref<engine::UIDraggableCamera> m_draggable_camera;
    engine::Ref<ZRViewport> m_viewport;
    engine::Ref<engine::BoxCollider> m_box_collider;
    engine::Vector3 m_last_camera_pos;
    bool m_start_time = false;  // the camera rests, and the scroll bar will soon be hidden
    bool m_can_preview_trans = false;

  private:
    template <class T>
    T* OfCamera() const {
        return m_camera_trans ? m_camera_trans->Owner().Get<T>() : nullptr;
    }
    bool FindCorners();
    void CornersMoved(engine::Vector2 size_before);
    bool SeesContent() const;
    void FitCollider();
    // How a box that grows around its middle has to move for the content's beginning to stay where it is.
    engine::Vector3 WayOfMiddle(engine::Vector2 growth) const;
    void FollowContent();
    void Refresh(bool re_position);
    engine::Vector3 ContentStart() const;
    engine::Vector2 ContentSize() const;
    bool FinishPreview(engine::Vector3 old_position, bool immediate, Callback finished);
    template <class Condition>
    void OnRelease(Condition condition, Callback callback);

    bool m_show_scroll_bar = true;
    float m_stop_scroll_time = 0;
    engine::StepHandle m_hide_timer;
    Callback m_cb_in_offset, m_cb_out_offset;
    int m_offset_distance = 50;
    float start_pos = 0;
    engine::Vector2 m_content_size;  // and its place, when the view last looked
    engine::Vector3 m_content_place;
    struct Brought {
        engine::Vector3 wanted, place;  // of the camera
    };
    std::optional<Brought> m_brought;  // without it a view that is resized keeps the content's beginning
    // What is hidden has no bounds: a refresh meanwhile is done again when the view is shown, unless a script
    // has moved the camera since.
    struct HiddenRefresh {
        bool re_position;
        engine::Vector3 camera;
    };
    std::optional<HiddenRefresh> m_hidden_refresh;
    bool m_need_update_bounds = false;
    engine::Bounds m_bounds;
};

}  // namespace game
