/*
 * Scrolls by moving a camera over content that stays put. Setup finds the camera's parts and
 * measures the content; UpdateView lays the content out, places the camera and calls the refresh
 * callback; OnFrameEnd then compares the camera with its last position to show, move or hide the
 * scroll bar. Previews put the camera on its goal first, hold it within the content, and then
 * either leave it there or send it back to glide. The remembered content size and place, the place
 * a script brought the view to and a refresh made while hidden decide whether a later layout or
 * resize moves the camera.
 */
#include "ui/lists/zr_scroll_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_tweener.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/api/zrui.h"
#include "ui/layout/render_util.h"

namespace game {

using engine::Bounds;
using engine::Ref;
using engine::Transform;
using engine::UIDraggableCamera;
using engine::UIDragRelay;
using engine::Vector2;
using engine::Vector3;

namespace {

// StripOffset multiplies this by the view's number: the view with number 2 lies 6000 units away
// from number 0.
constexpr float kStripDistance = 3000;
constexpr float kGlideStrength = 13;

// Serves as the camera's drag scale and, in PreviewTrans, as a mask that drops the shift across
// the scroll axis. None yields zero on both axes.
Vector2 DragScale(ZRScrollView::ScrollDirction direction) {
    switch (direction) {
        case ZRScrollView::ScrollDirction::Horizontal:
            return {1, 0};
        case ZRScrollView::ScrollDirction::Vertical:
            return {0, 1};
        default:
            return {0, 0};
    }
}

// A template may leave the collider without a size; the view then fits it.
bool HasViewSize(Vector3 size) {
    // One axis above 1 is enough, so a collider of 300 by 0 counts as sized and Setup leaves it
    // alone.
    return size.x > 1 || size.y > 1;
}

// A callback's exception is logged. The callback may replace itself.
void Call(ZRScrollView::Callback callback) {
    engine::Guarded("ZRScrollView", [&] { callback(); });
}

}  // namespace

void ZRScrollView::Started() {
    // A view that was filled before its first frame has been set up then, and keeps its content.
    if (!m_can_preview_trans) Setup();
}

// Returns early without a camera or content. m_viewport then stays unset, which makes UpdateView
// and FindCorners try again at their next call. A repeated run is harmless to the relays, as
// AddDragCamera reuses those it finds.
void ZRScrollView::Setup() {
    m_can_preview_trans = false;
    if (!m_camera_trans || !m_objects_panel_trans) return;
    m_draggable_camera = GetDraggableCamera();
    m_box_collider = OfCamera<engine::BoxCollider>();
    m_viewport = OfCamera<ZRViewport>();
    if (m_viewport) m_viewport->Init();
    if (m_box_collider && !HasViewSize(m_box_collider->size)) FitCollider();
    if (m_draggable_camera) {
        m_draggable_camera->rootForBounds = m_objects_panel_trans;
        // Asks the viewport at each call, so a resize needs no new assignment. The lambda holds
        // the viewport and not this view, and answers zero when there is none.
        m_draggable_camera->viewSize = [viewport = m_viewport] {
            return viewport ? viewport->Size() : Vector2();
        };
    }
    // Size and place are the baseline of FollowContent, which counts growth from here on.
    m_content_size = ContentSize();
    m_content_place = m_objects_panel_trans->LocalPosition();
    SetDirect(m_dirction);
    engine::UICamera::ReSortCamera();
    AddDragCamera(*m_objects_panel_trans);
}

// Covers just the colliders present at the time of the call. A relay that is already there is
// pointed at this view's camera, even on a part of a slider; the slider check below concerns new
// relays.
void ZRScrollView::AddDragCamera(Transform& content) {
    for (auto* collider : content.Owner().GetAllBelow<engine::BoxCollider>(true)) {
        engine::SceneObject& object = collider->Owner();
        auto* relay = object.Get<UIDragRelay>();
        if (!relay) {
            // Drags on parts of a slider move the slider.
            const Transform* parent = object.GetTransform().Parent();
            if (!parent || parent->Owner().Get<engine::UISlider>()) continue;
            relay = object.Add<UIDragRelay>();
        }
        relay->draggableCamera = m_draggable_camera;
    }
}

// May be called before Setup: the direction is then merely stored, and Setup passes it on once it
// has the camera.
void ZRScrollView::SetDirect(ScrollDirction direction) {
    m_dirction = direction;
    if (m_draggable_camera) m_draggable_camera->scale = DragScale(direction);
}

// Callers use both corners without a further check, so a viewport that lacks one counts as not
// found.
bool ZRScrollView::FindCorners() {
    if (!m_viewport) Setup();
    return m_viewport && m_viewport->topLeft && m_viewport->bottomRight;
}

void ZRScrollView::UpdateViewPort(Vector3 top_left, Vector3 bottom_right) {
    if (!FindCorners()) return;
    // Has to be measured before the corners move, since CornersMoved works out the growth from it.
    const Vector2 before = m_viewport->Size();
    m_viewport->topLeft->SetPosition(top_left);
    m_viewport->bottomRight->SetPosition(bottom_right);
    CornersMoved(before);
}

void ZRScrollView::SetViewSize(Vector2 size) {
    if (!FindCorners()) return;
    const Vector2 before = m_viewport->Size();
    // The corners lie evenly around this object: a size of 400 by 300 puts them at (-200, 150) and
    // (200, -150).
    m_viewport->topLeft->PlaceAt(GetTransform(), {-size.x / 2, size.y / 2});
    m_viewport->bottomRight->PlaceAt(GetTransform(), {size.x / 2, -size.y / 2});
    CornersMoved(before);
}

// Keeps the picture steady after a resize. A view that a script has brought somewhere aims for the
// wanted place again; any other keeps the content's beginning at the same edge.
void ZRScrollView::CornersMoved(Vector2 size_before) {
    m_viewport->UpdateCam();
    if (m_box_collider) FitCollider();
    // A view that had no size before has nothing to keep, so the camera stays.
    if (!HasViewSize(size_before)) return;
    const Vector2 growth = m_viewport->Size() - size_before;
    auto* spring = OfCamera<engine::SpringPosition>();
    const bool glides = spring && spring->IsEnabled();
    // During a glide the camera is still on its way, so the spring's target is compared instead.
    // If the place doesn't match, something else has moved the camera since, and the view is
    // treated as not brought.
    if (m_brought && m_brought->place == (glides ? spring->target : m_camera_trans->LocalPosition())) {
        if (growth.Length() <= 1) return;
        if (glides) {
            // In a smaller view the end of the content holds the goal back less.
            const Vector3 left = m_brought->wanted - m_brought->place;
            // The limit is half of what the view has lost. If it gets 100 lower and the wanted
            // place lies 80 above the goal, the goal rises by 50; if it lies 30 above, by 30. For
            // a view that grows the limit is zero, which also keeps the lower bound of std::clamp
            // from exceeding the upper one.
            const float x = std::max(0.0f, -growth.x / 2), y = std::max(0.0f, -growth.y / 2);
            spring->target += Vector3(std::clamp(left.x, -x, x), std::clamp(left.y, -y, y));
            // Must follow the target, or the next resize would no longer recognise the view as
            // brought.
            m_brought->place = spring->target;
            return;
        }
        // Starts again from the wanted place, not from the present one, so that a larger or
        // smaller view is held back only as far as its new size requires. StayBrought then records
        // where the camera ended.
        m_camera_trans->SetLocalPosition(m_brought->wanted);
        ConstrainBrought();
        return StayBrought();
    }
    const Vector3 way = WayOfMiddle(growth);
    m_camera_trans->MoveLocal(way);
    // The goal moves with the camera; otherwise the spring would undo the shift.
    if (glides) spring->target += way;
    // OnFrameEnd repeats a hidden refresh only if the camera is where it was left, so the noted
    // position has to take part in the shift.
    if (m_hidden_refresh) m_hidden_refresh->camera += way;
}

// The middle moves by half the growth, away from the beginning. A vertical box that starts at the
// top and grows by 100 moves down 50, which leaves its upper edge in place; one that starts at the
// bottom moves up 50. None is treated like Vertical.
Vector3 ZRScrollView::WayOfMiddle(Vector2 growth) const {
    const float side = m_drag_forward ? 0.5f : -0.5f;
    if (m_dirction == ScrollDirction::Horizontal) return {side * growth.x, 0};
    return {0, -side * growth.y};
}

// Makes the draggable area as large as the view.
void ZRScrollView::FitCollider() {
    if (!m_viewport || !m_viewport->topLeft || !m_viewport->bottomRight) return;
    m_box_collider->size = m_viewport->Size();
    m_box_collider->center = {0, 0, m_box_collider->center.z};
}

Vector3 ZRScrollView::ViewportCenter() const {
    if (!m_viewport || !m_viewport->topLeft || !m_viewport->bottomRight) return {};
    return (m_viewport->topLeft->LocalPosition() + m_viewport->bottomRight->LocalPosition()) / 2;
}

// Reads the collider, while SeesContent and ConstrainTrans use the corners. FitCollider makes the
// two agree, but a size set in the template stands until the corners are moved.
Vector3 ZRScrollView::ViewportSize() const {
    return m_box_collider ? m_box_collider->size : Vector3();
}

// The strips lie side by side across the scroll axis, so scrolling along it doesn't lead into a
// neighbour's content.
Vector3 ZRScrollView::StripOffset() const {
    const float offset = static_cast<float>(m_offset_index) * kStripDistance;
    return m_dirction == ScrollDirction::Vertical ? Vector3(offset, 0) : Vector3(0, offset);
}

// ---- Content

Vector2 ZRScrollView::ContentSize() const {
    // The size from the layout takes precedence; the widgets are measured only when the content
    // has no container.
    if (const auto* container = m_objects_panel_trans->Owner().Get<RenderContainer>())
        return container->m_size;
    const Vector3 size = engine::UIWidget::RelativeBounds(*m_objects_panel_trans).Size();
    return {size.x, size.y};
}

// The content's position at which its first end lies at the first end of the view.
Vector3 ZRScrollView::ContentStart() const {
    const Vector3 view = ViewportSize();
    const Vector2 content = ContentSize();
    // Needs the camera in its final place. With a view 400 high and content 1000 high that starts
    // at the top, the content's middle goes 300 below the camera: its top is then 500 above that,
    // at 200, just where the view ends.
    return m_camera_trans->LocalPosition() + WayOfMiddle({content.x - view.x, content.y - view.y});
}

// Its own layout lets the content grow around its middle, and places what is in it from the corner on.
// Whoever places the content, too, knows where it begins.
void ZRScrollView::FollowContent() {
    const auto* container = m_objects_panel_trans->Owner().Get<RenderContainer>();
    // Content without a container keeps the size from Setup, so Refresh sees no change in it.
    if (!container) return;
    const bool has_grown = !(container->m_size == m_content_size) && !container->m_is_child_ignore;
    // A content that is no longer where this view last saw it has been placed by someone else, and
    // isn't shifted a second time.
    if (has_grown && m_objects_panel_trans->LocalPosition() == m_content_place)
        m_objects_panel_trans->MoveLocal(WayOfMiddle(container->m_size - m_content_size));
    // Recorded even when nothing was shifted, so the same growth isn't applied in the next frame.
    m_content_size = container->m_size;
    m_content_place = m_objects_panel_trans->LocalPosition();
}

void ZRScrollView::UpdateView(bool re_position) {
    if (!m_viewport) Setup();
    if (!m_viewport || !m_objects_panel_trans) return;
    // Carries an unfulfilled wish for the start over to this call: UpdateView(true) followed by
    // UpdateView(false) on a hidden view still returns to the start when it is shown. Asked before
    // Refresh, which may move the camera.
    const bool was_anew = m_hidden_refresh && m_hidden_refresh->re_position &&
                          m_hidden_refresh->camera == m_camera_trans->LocalPosition();
    Refresh(re_position);
    // Tells Started that the view is already set up and filled.
    m_can_preview_trans = true;
    m_hidden_refresh.reset();
    // Notes the camera after Refresh has placed it, so that only later movements cancel the
    // repeat.
    if (!Owner().IsActive()) m_hidden_refresh = {re_position || was_anew, m_camera_trans->LocalPosition()};
    // Comes last, so the callback finds the refresh finished and may ask for another.
    Call(m_on_refresh);
}

// Tests whether the two rectangles overlap; edges that merely touch don't count. m_viewport must
// be set: UpdateView checks it, and OnFrameEnd repeats only what UpdateView has noted.
bool ZRScrollView::SeesContent() const {
    const Bounds content = engine::UIWidget::RelativeBounds(m_camera_trans->Parent(), *m_objects_panel_trans);
    const Vector3 eye = m_camera_trans->LocalPosition(), half = Vector3(m_viewport->Size()) / 2;
    const Vector3 low = eye - half, high = eye + half;
    return content.high.x > low.x && content.low.x < high.x && content.high.y > low.y &&
           content.low.y < high.y;
}

void ZRScrollView::Refresh(bool re_position) {
    // Ends the resting state, so the next frame without movement starts a new countdown for the
    // bar.
    m_start_time = false;
    SetScrollBarState(true);
    // The layout has to run before FollowContent, which reads the container's resulting size.
    if (const auto tree = RenderUtil::GenerateRenderTree(m_objects_panel_trans.Get())) {
        RenderUtil::SetRenderTreeDirty(*tree);
        RenderUtil::UpdateUI(*tree, true);
    }
    // Kept here because FollowContent overwrites it.
    const Vector2 size_before = m_content_size;
    FollowContent();
    const bool has_changed = !(m_content_size == size_before);
    if (has_changed || re_position) KeepBeginning();
    if (re_position) {
        // The order matters: a spring or momentum still running would carry the camera off again,
        // and ContentStart measures from the camera, so the camera is placed before the content.
        SetSpringPosition(false);
        StopMomentum();
        m_camera_trans->SetLocalPosition(ViewportCenter() + StripOffset());
        m_objects_panel_trans->SetLocalPosition(ContentStart());
        // Marks the new place as this view's own; otherwise FollowContent would take it for
        // someone else's and stop following growth.
        m_content_place = m_objects_panel_trans->LocalPosition();
        m_viewport->UpdateCam();
        ImmediateConstrain();
    } else if (IsAtRest() || (has_changed && !SeesContent())) {
        // A finger or spring in motion is normally left alone. It is interrupted when the content
        // has changed and none of it is in view any more.
        SetSpringPosition(false);
        ImmediateConstrain();  // the content may have become shorter
    }
    UpdateScrollBarPosition();
    UpdateScrollBarLength();
    UpdateScrollBar();
    m_need_update_bounds = true;
}

Bounds ZRScrollView::GetObjectsPanelBounds() {
    // Measured once after a refresh has set the flag; until the next one the stored bounds are
    // returned, also when the content has no parent.
    if (m_need_update_bounds && m_objects_panel_trans && m_objects_panel_trans->Parent()) {
        // In the space of the content's parent, like the camera's position.
        m_bounds = engine::UIWidget::RelativeBounds(m_objects_panel_trans->Parent(), *m_objects_panel_trans);
        m_need_update_bounds = false;
    }
    return m_bounds;
}

// ---- Scroll bar

void ZRScrollView::OnFrameEnd() {
    if (!m_camera_trans || !m_objects_panel_trans) return;
    FollowContent();
    // Taken out before it is used, so the repeat gets one chance: if the camera has moved or isn't
    // at rest, it is dropped.
    const auto hidden = std::exchange(m_hidden_refresh, std::nullopt);
    if (hidden && hidden->camera == m_camera_trans->LocalPosition() && IsAtRest())
        Refresh(hidden->re_position);
    const Vector3 camera = m_camera_trans->LocalPosition();
    // The last position is updated only when this holds, so slow movement adds up: at 0.4 units a
    // frame, the third frame reaches 1.2 and counts as moved.
    if ((camera - m_last_camera_pos).SquaredLength() > 1) {
        CameraMoved();
        m_last_camera_pos = camera;
    } else {
        CameraRests();
    }
}

void ZRScrollView::CameraMoved() {
    m_start_time = false;
    SetScrollBarState(true);
    UpdateScrollBarPosition();
    UpdateScrollBar();
}

void ZRScrollView::CameraRests() {
    // Starts one countdown for each rest. Without this check every still frame would restart it,
    // and the bar would never be hidden.
    if (m_start_time) return;
    m_start_time = true;
    m_stop_scroll_time = 0;
    // An earlier countdown must end first, as both would count in the same field.
    m_hide_timer.Stop();
    m_hide_timer = Run(CaculateScrollStopTime());
}

engine::Step ZRScrollView::CaculateScrollStopTime() {
    // The first pass finds 0, counts to 1 and waits a second; the second finds 1, which is above
    // 0.99, and hides the bar. The loop also ends when the bar has been hidden meanwhile.
    while (m_show_scroll_bar) {
        if (m_stop_scroll_time > 0.99f) {
            SetScrollBarState(false);
            break;
        }
        m_stop_scroll_time += 1;
        co_await engine::Seconds{1};
    }
}

void ZRScrollView::SetScrollBarState(bool active) {
    if (m_scroll_bar)
        engine::BeginTweener<engine::UITweenAlpha>(m_scroll_bar->Owner(), active ? 0.1f : 1.0f,
                                                   active ? 1.0f : 0.0f);
    // Set even without a bar, because the countdown depends on it.
    m_show_scroll_bar = active;
}

// Puts the bar at the right-hand side of the view, starting at the lower end.
void ZRScrollView::UpdateScrollBarPosition() {
    if (!m_scroll_bar || !m_camera_trans) return;
    const Vector3 camera = m_camera_trans->LocalPosition(), view = ViewportSize();
    const auto* container = Owner().Get<RenderContainer>();
    // The container asked here is the view's own, not the content's. With none, a view 400 wide
    // and a camera at 0 put the bar at 200, the right edge.
    const float width =
        container ? container->m_size.x + container->m_padding.x + container->m_padding.y : view.x;
    Transform& bar = m_scroll_bar->GetTransform();
    bar.SetLocalPosition({camera.x - view.x / 2 + width, camera.y - view.y / 2, bar.LocalPosition().z});
}

void ZRScrollView::UpdateScrollBarLength() {
    engine::UIWidget* background = m_scroll_bar ? m_scroll_bar->backgroundWidget.Get() : nullptr;
    if (!background) return;
    const Vector3 view = ViewportSize();
    if (m_dirction == ScrollDirction::Horizontal)
        background->SetWidth(static_cast<int>(std::lrint(view.x)));
    else
        background->SetHeight(static_cast<int>(std::lrint(view.y)));
}

void ZRScrollView::UpdateScrollBar() {
    // Comes before the check for a bar, so floating windows follow the camera in views without
    // one.
    UpdateFloatWindowPosition();
    if (!m_scroll_bar || !m_camera_trans) return;
    const Bounds bounds = GetObjectsPanelBounds();
    const Vector3 camera = m_camera_trans->LocalPosition(), view = ViewportSize();
    // The bar is given the lengths hidden before and after the view, then those of content and
    // view. With content from -600 to 400, a camera at 100 and a view 400 high, 100 are hidden
    // above and 500 below, which with the view make up the 1000.
    const bool across = m_dirction == ScrollDirction::Horizontal;
    if (across)
        m_scroll_bar->Show(camera.x - view.x / 2 - bounds.low.x, bounds.high.x - (camera.x + view.x / 2),
                           bounds.Size().x, view.x);
    else
        m_scroll_bar->Show(bounds.high.y - (camera.y + view.y / 2), camera.y - view.y / 2 - bounds.low.y,
                           bounds.Size().y, view.y);
}

void ZRScrollView::UpdateFloatWindowPosition() {
    if (!m_camera_trans) return;
    for (const Ref<Transform>& window : m_float_window_list)
        if (window) window->PlaceAt(*m_camera_trans, {});
}

Transform* ZRScrollView::GetFloatTrans(std::string_view name) const {
    // Searched from the end, so of several windows with the same name the one added last is found.
    for (auto window = m_float_window_list.rbegin(); window != m_float_window_list.rend(); ++window)
        if (*window && (*window)->Name() == name) return window->Get();
    return nullptr;
}

// ---- Camera

void ZRScrollView::SetSpringPosition(bool enabled) {
    if (!m_camera_trans) return;
    if (auto* spring = m_camera_trans->Owner().Get<engine::SpringPosition>()) spring->SetEnabled(enabled);
}

void ZRScrollView::StopMomentum() {
    if (m_draggable_camera) m_draggable_camera->StopMomentum();
}

void ZRScrollView::ConstrainToBounds(bool immediate) {
    if (!m_draggable_camera) return;
    // The content may have changed since the last time, so the bounds are worked out before the
    // camera is held to them.
    m_draggable_camera->CalculateBounds();
    m_draggable_camera->ConstrainToBounds(immediate);
}

// Takes a world position, or an offset from the anchor if there is one. The camera may end
// elsewhere, since it is held within the content afterwards. m_brought needs no reset, as it
// counts only while the camera is at its place.
void ZRScrollView::SetCameraPosition(Vector3 position, const Transform* anchor) {
    if (!m_camera_trans) return;
    SetSpringPosition(false);
    StopMomentum();
    m_camera_trans->SetPosition(anchor ? position + anchor->Position() : position);
    ImmediateConstrain();
}

void ZRScrollView::Draggable(bool state) {
    // A drag can begin on the view's own collider or on a relay in the content, so both are
    // switched.
    if (m_box_collider) m_box_collider->SetEnabled(state);
    if (!m_objects_panel_trans) return;
    for (auto* relay : m_objects_panel_trans->Owner().GetAllBelow<UIDragRelay>())
        relay->SetEnabled(state);
}

// ---- Previews

bool ZRScrollView::PreviewTrans(const std::string& name, bool immediate, Callback finished) {
    if (!m_objects_panel_trans || !m_camera_trans) return false;
    const Transform* target = ZRUI::FindTrans(m_objects_panel_trans.Get(), name, false);
    if (!target) return false;
    Vector3 shift;
    // Adds up the local positions from the object to the content: a button at (40, -20) in a row
    // at (0, -500) gives (40, -520), of which a vertical view uses -520. This holds as long as
    // nothing in between is scaled or turned.
    for (const Transform* at = target; at != m_objects_panel_trans.Get(); at = at->Parent())
        shift += at->LocalPosition();
    const Vector2 axes = DragScale(m_dirction);
    const Vector3 old = m_camera_trans->LocalPosition();
    m_camera_trans->SetLocalPosition(m_objects_panel_trans->LocalPosition() +
                                     Vector3(shift.x * axes.x, shift.y * axes.y));
    return FinishPreview(old, immediate, std::move(finished));
}

bool ZRScrollView::ConstrainTrans(const std::string& name, bool immediate, Callback finished) {
    if (!m_objects_panel_trans || !m_camera_trans || !m_viewport) return false;
    const Transform* target = ZRUI::FindTrans(m_objects_panel_trans.Get(), name, false);
    if (!target) return false;
    const Bounds box = engine::UIWidget::RelativeBounds(m_camera_trans->Parent(), *target);
    const Vector3 old = m_camera_trans->LocalPosition();
    const Vector2 eye = {old.x, old.y}, half = m_viewport->Size() * 0.5f;
    Vector2 offset = UIDraggableCamera::Constrain({box.low.x, box.low.y}, {box.high.x, box.high.y},
                                                  eye - half, eye + half);
    // Movement across the scroll axis is dropped, even if the object sticks out there; None keeps
    // both axes.
    if (m_dirction == ScrollDirction::Horizontal) offset.y = 0;
    if (m_dirction == ScrollDirction::Vertical) offset.x = 0;
    // The offset says how the object would have to move into view. Here the camera moves, so it
    // goes the opposite way.
    m_camera_trans->MoveLocal(-Vector3(offset));
    return FinishPreview(old, immediate, std::move(finished));
}

bool ZRScrollView::FinishPreview(Vector3 old_position, bool immediate, Callback finished) {
    SetSpringPosition(false);
    StopMomentum();
    // Read before the camera is constrained, so a later resize can aim for the place that was
    // really asked for.
    const Vector3 wanted = m_camera_trans->LocalPosition();
    ImmediateConstrain();
    // Has to precede GlideFrom, which puts the camera back, while BroughtTo records its present
    // position as the goal.
    BroughtTo(wanted);
    // An immediate preview doesn't call finished.
    if (immediate)
        UpdateScrollBar();
    else
        GlideFrom(old_position, std::move(finished));
    return true;
}

void ZRScrollView::GlideFrom(Vector3 old_position, Callback finished) {
    // A way of at most one unit needs no spring: the camera stays at the goal and the callback
    // comes at once.
    if ((m_camera_trans->LocalPosition() - old_position).SquaredLength() <= 1) return Call(finished);
    const Vector3 goal = m_camera_trans->LocalPosition();
    m_camera_trans->SetLocalPosition(old_position);
    auto* spring = engine::SpringPosition::Begin(m_camera_trans->Owner(), goal, kGlideStrength);
    // Lets the glide go on while the game's time is slowed or stopped.
    spring->ignoreTimeScale = true;
    spring->onFinished = [view = Ref<ZRScrollView>(this), finished = std::move(finished)] {
        Call(finished);
        // The content may have become shorter during the glide.
        if (view && view->IsAtRest()) view->ConstrainToBounds(false);
    };
}

bool ZRScrollView::IsAtRest() const {
    if (!m_draggable_camera) return true;
    return !m_draggable_camera->IsSpringing() && (!m_draggable_camera->IsPressing() || IsBrought());
}

// ---- Pulls past the ends

template <class Condition>
void ZRScrollView::OnRelease(Condition condition, Callback callback) {
    UIDraggableCamera* camera = GetDraggableCamera();
    if (!camera) return;
    // The listener can be added before Setup, but does nothing until Setup has stored the
    // draggable camera.
    camera->onPress.Add([this_view = Ref<ZRScrollView>(this), condition, callback](bool pressed) {
        if (pressed || !this_view || !this_view->m_draggable_camera) return;
        if (condition(this_view->m_draggable_camera->GetCameraOffset().y)) callback();
    });
}

void ZRScrollView::SetDragBottomCallback(Callback callback, int distance) {
    // With a distance of 50, a pull of -51 triggers the callback on release and -50 doesn't; at
    // the top end it takes more than 50.
    OnRelease([distance](float pull) { return pull + static_cast<float>(distance) < 0; },
              std::move(callback));
}

void ZRScrollView::SetDragTopCallback(Callback callback, int distance) {
    OnRelease([distance](float pull) { return pull - static_cast<float>(distance) > 0; },
              std::move(callback));
}

// A further call replaces in and out, whereas each refresh callback is added to the earlier ones.
void ZRScrollView::SetDragCallback(Callback in, Callback out, Callback refresh, int distance) {
    m_cb_in_offset = std::move(in);
    m_cb_out_offset = std::move(out);
    m_offset_distance = distance;
    SetDragBottomCallback(std::move(refresh), distance);
}

void ZRScrollView::SetLeftOrRightDragCallBack(Callback left, Callback right, int distance) {
    UIDraggableCamera* camera = GetDraggableCamera();
    // The direction is checked now, not on release, so it must be set before this call.
    if (m_dirction != ScrollDirction::Horizontal || !camera) return;
    camera->onPress.Add([view = Ref<ZRScrollView>(this), left, right, distance](bool pressed) {
        if (!view || !view->m_draggable_camera) return;
        const float place = view->m_draggable_camera->GetTransform().LocalPosition().x;
        if (pressed) {
            view->start_pos = place;
            return;
        }
        // Measures the camera's way since the press. With a distance of 80, -90 calls left, 90
        // calls right, and 30 calls neither.
        const float way = place - view->start_pos;
        if (way < 0 && way < static_cast<float>(-distance)) left();
        if (way > 0 && way > static_cast<float>(distance)) right();
        if (way == 0) view->StopMomentum();  // a leaf that isn't turned stays
    });
}

void ZRScrollView::OnUpdate() {
    // Looks at every fifth frame only, and only during a drag.
    if (engine::Time::FrameCount() % 5 != 0 || !m_draggable_camera || !m_draggable_camera->IsDraging())
        return;
    if (!m_cb_in_offset && !m_cb_out_offset) return;
    // Uses the same limit as the release: at a distance of 50, a pull of -60 gives -10 and calls
    // out, while -30 gives 20 and calls in.
    const float pull = m_draggable_camera->GetCameraOffset().y + static_cast<float>(m_offset_distance);
    Call(pull < 0 ? m_cb_out_offset : m_cb_in_offset);
}

}  // namespace game
