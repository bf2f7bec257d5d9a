/*
 * Joins the virtual list to a scroll view whose camera travels over the panel of entries.
 * UpdateView puts the staged entries in place, settles the camera and renews the scroll bar;
 * OnFrameEnd then follows the camera, fills in what came into view and advances the animations.
 * What is shown follows from the camera's local position less that of the panel. Entries may close
 * the window from their callbacks, so the camera is tested again between steps.
 */
#include "ui/lists/zr_list_view.h"

#include <algorithm>

#include "audio_fx/anim_curve.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "resources/res_mgr.h"
#include "ui/layout/render_container.h"

namespace game {

void ZRListView::Setup() {
    ZRScrollView::Setup();
    // The list places its entries itself.
    for (auto* container : Owner().GetAllBelow<RenderContainer>())
        container->SetDirty(false);
    m_last_mover_pos = {0, 0, -10000};
    RegisterTemplates();
    if (m_draggable_camera)
        m_draggable_camera->addContent = [list = engine::Ref<ZRListView>(this)](engine::Bounds& content) {
            // The list is held by a reference in case the camera outlives it. Without the list the
            // places stay empty, and the next test returns before the list is used.
            engine::Bounds places;
            if (list) list->AddPlaces(places);
            if (places.IsEmpty() || !list->m_objects_panel_trans || !list->m_camera_trans) return;
            const engine::Matrix seen =
                list->m_objects_panel_trans->ToSpaceOf(list->m_camera_trans->Parent());
            for (const Vector3 corner : {places.low, places.high})
                content.Add(seen.Point(corner));
        };
    LoadCurves();
}

// The curves are shared by all lists of this class. If the resource or one of its children is
// missing, that curve stays as it was; one without keys makes OnUpdateNewItemAnim use the resting
// value.
void ZRListView::LoadCurves() {
    const auto take = [](engine::Object* object) {
        const auto* curves = dynamic_cast<engine::SceneObject*>(object);
        if (!curves) return;
        for (const auto& [name, curve] : {std::pair{"list_view_scale_curve", &scaleAnimCurve},
                                          {"list_view_alpha_curve", &alphaAnimCurve},
                                          {"list_view_position_curve", &positionAnimCurve}}) {
            const Transform* child = curves->GetTransform().Find(name);
            if (const auto* holder = child ? child->Owner().Get<AnimCurve>() : nullptr)
                *curve = holder->curve;
        }
    };
    ResMgr::LoadObject("UI/Scene/MainCity/city_anim_curve", take, {});
}

void ZRListView::UpdateView(bool re_position, bool need_anim) {
    if (!m_viewport) Setup();
    if (!m_camera_trans || !m_objects_panel_trans) return;
    m_start_time = false;
    SetScrollBarState(true);
    const int count_before = ItemCount();
    Commit(re_position, need_anim);
    if (ItemCount() != count_before) KeepBeginning();
    if (!m_camera_trans) return;  // an entry has closed the window
    if (m_viewport) m_viewport->UpdateCam();
    Settle(re_position);
    if (!m_camera_trans) return;
    UpdateScrollBarPosition();
    UpdateScrollBarLength();
    UpdateScrollBar();
    // An update that ends early above doesn't get here, so previews stay off until a first one has
    // run through.
    m_can_preview_trans = true;
    HideMeasuringCopies();
    engine::Guarded("m_on_refresh", [this] { m_on_refresh(); });
}

void ZRListView::OnFrameEnd() {
    if (!m_camera_trans) return;
    const bool has_moved = HasMoved();
    if (has_moved)
        CameraMoved();
    else
        CameraRests();
    // Asked before the new entries appear but acted on afterwards, since the constraint needs them
    // in place. A running spring goes first.
    const bool is_brought = IsBrought();
    ShowWhatCameIntoView();
    const bool springs = m_draggable_camera && m_draggable_camera->IsSpringing();
    if (is_brought && !springs) StayBrought();  // constrained, also under a finger
    if (has_moved) KeepMoverPosition();
    OnUpdateItemAnim();
    OnUpdate();
}

engine::Bounds ZRListView::GetObjectsPanelBounds() {
    engine::Bounds bounds = CalculateItemsBounds(true);
    if (bounds.IsEmpty() || !m_objects_panel_trans) return {{}, {}};
    // Only the centre passes through the panel's transform; the size is carried over. For a panel
    // moved by (10, 0), a box with centre (0, -200) and half size (100, 200) runs from (-90, -400)
    // to (110, 0).
    const Vector3 seen = m_objects_panel_trans->ToParent().Point(bounds.Center()), half = bounds.Size() / 2;
    return {seen - half, seen + half};
}

// ---- The view

ZRListView::Vector3 ZRListView::ShownCentre() const {
    if (!m_camera_trans || !m_objects_panel_trans) return {};
    return m_camera_trans->LocalPosition() - m_objects_panel_trans->LocalPosition();
}

void ZRListView::ResetView() {
    if (!m_camera_trans || !m_objects_panel_trans) return;
    KeepBeginning();
    m_camera_trans->SetLocalPosition(ViewportCenter() + StripOffset());
    // Takes over the camera's new position, so the camera has to be set first. Afterwards
    // ShownCentre is zero.
    m_objects_panel_trans->SetLocalPosition(m_camera_trans->LocalPosition());
}

// The reverse of ShownCentre along the scroll axis. With a vertical list, the panel at (5, -100)
// and the place (40, -300), the camera goes to (5, -400).
void ZRListView::ShowAtCentre(Vector2 place) {
    if (!m_camera_trans || !m_objects_panel_trans) return;
    if (ScrollAxis() != Axis::Horizontal) place.x = 0;
    if (ScrollAxis() != Axis::Vertical) place.y = 0;
    m_camera_trans->SetLocalPosition(m_objects_panel_trans->LocalPosition() + Vector3(place));
}

// ---- Entries of horizontal lists come in along curves

void ZRListView::SetHorizontalAnimValue(float delay, int max_idx) {
    horizontalDelay = delay;
    maxAnimIdx = max_idx;
}

void ZRListView::SetUpNewAnimation(Item& item) {
    VirtualList::SetUpNewAnimation(item);
    item.m_anim_param.m_horizontal_scale_delay = static_cast<double>(item.m_idx) * horizontalDelay;
    if (ScrollAxis() != Axis::Horizontal) return;
    // Alpha and position get no delay of their own; only the scale is staggered. With the default
    // step of 0.06, entry 3 starts to scale 0.18 later.
    item.m_anim_param.m_delay = 0;
    item.m_anim_param.m_duration = 2;
}

void ZRListView::OnUpdateNewItemAnim(Item& item, double now) {
    if (ScrollAxis() != Axis::Horizontal) return VirtualList::OnUpdateNewItemAnim(item, now);
    const auto& animation = item.m_anim_param;
    // A limit of 5 animates the indices 0 to 4; the others are shown at rest.
    const bool takes_part = maxAnimIdx < 1 || item.m_idx < maxAnimIdx;
    const float part = Progress(item, now);
    // Entry 3 with a scale delay of 0.18 and a duration of 2 is halfway at 1.18 after the
    // beginning. Before 0.18 the value is negative, which is why it is raised to zero below.
    const auto scale_part = static_cast<float>(
        (now - animation.BeginTime() - animation.m_horizontal_scale_delay) / animation.m_duration);
    const auto at = [&](const engine::AnimationCurve& curve, float time, float otherwise) {
        return takes_part && !curve.keys.empty() ? curve.Evaluate(time) : otherwise;
    };
    item.m_trans->SetLocalScale(Vector3::One() * at(scaleAnimCurve, std::max(0.0f, scale_part), 1));
    SetItemAlpha(item, at(alphaAnimCurve, part, 1));
    item.m_trans->SetLocalPosition(item.m_position + Vector3(0, at(positionAnimCurve, part, 0) * 10));
}

// ---- Drags

void ZRListView::SetPressCallback(engine::Function<void(bool)> callback) {
    if (auto* camera = GetDraggableCamera()) camera->onPress.Add(std::move(callback));
}

void ZRListView::SetDragInViewCallback(int idx, engine::Function<void(bool)> callback) {
    m_in_view_idx = idx;
    m_in_view_callback = std::move(callback);
    auto* camera = GetDraggableCamera();
    if (!camera) return;
    // Made of object and method, so that the one given to Remove matches the one added earlier.
    const Callback report(this, &ZRListView::DragInViewCallback);
    if (m_in_view_callback)
        camera->onDrag.Add(report);
    else
        camera->onDrag.Remove(report);
}

void ZRListView::DragInViewCallback() {
    m_in_view_callback(IsPreviewIndex(m_in_view_idx, {}));
}

}  // namespace game
