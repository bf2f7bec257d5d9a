/*
 * Fits a window to the screen and keeps its cameras in one rising order of depths. Init prepares
 * the window once. ProcessCamera then either shows it, taking a pooled camera record whose layer
 * and depth are passed on to the window's own camera and its scroll cameras, or hides it and gives
 * up the glow layers. Shows and glows asked for while the window isn't running are noted and done
 * by SwitchedOn. Extra cameras come from prefabs that arrive later, so their callbacks test
 * whether view and object still exist. All windows share one camera callback and one glow picture.
 */
#include "ui/windows/view_base.h"

#include <cmath>

#include "audio_fx/light/ae_bloom_mask.h"
#include "core/bus/session.h"
#include "platform/engine/input.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/system/guard.h"
#include "platform/toolkit/ui_widget.h"
#include "resources/res_mgr.h"
#include "ui/api/ui_util.h"
#include "ui/api/zrui.h"
#include "ui/layout/render_util.h"
#include "ui/lists/zr_scroll_view.h"

namespace game {

using engine::Camera;
using engine::Guarded;
using engine::Ref;
using engine::SceneObject;
using engine::Transform;
using engine::UICamera;

namespace {

// What all windows share.
struct Shared {
    ViewBase::CameraCallback camera_callback;
    Ref<engine::Texture> glow;  // the picture that all glowing objects are drawn into
};
SessionPart<Shared> s_shared;

constexpr size_t kScrollDepths = 6;  // further scroll views share the last one's depth
constexpr const char* kBloomCamera = "BloomCamera";
constexpr const char* kExtraCamera = "UICamera";

// Does nothing for a null element or one without a RenderContainer, so callers can pass the result
// of Find straight in.
void Resize(const Transform* element, engine::Vector2 size) {
    auto* container = element ? element->Owner().Get<RenderContainer>() : nullptr;
    if (!container) return;
    container->m_size = size;
    container->SetDirty();
}

// Gives 0 where Resize would do nothing, so the two can be combined on an element that may be
// missing.
float HeightOf(const Transform* element) {
    const auto* container = element ? element->Owner().Get<RenderContainer>() : nullptr;
    return container ? container->m_size.y : 0;
}

// The cameras that hang below an object under one of these names.
template <class Visit>
void VisitCameras(const Transform& object, Visit visit) {
    // An object may carry both cameras, one from SetBloom and one from SetNewCamera, so the search
    // goes on after a hit.
    for (const char* name : {kBloomCamera, kExtraCamera})
        if (const Transform* camera = object.Find(name)) visit(camera->Owner());
}

void Switch(const SceneObject& object, bool active) {
    if (auto* camera = object.Get<Camera>()) camera->SetEnabled(active);
    if (auto* events = object.Get<UICamera>()) events->SetEnabled(active);
}

}  // namespace

ViewBase::ViewBase() = default;
// Defined here because the header merely declares RenderTree, and unique_ptr needs the full type
// to delete it.
ViewBase::~ViewBase() = default;

// ---- Preparation

void ViewBase::Init() {
    if (m_is_init) return;
    const Ref<ViewBase> kept(this);
    // Set before the activation, so that an Init reached from inside it returns at once. If the
    // view ends during the activation, the test of kept below skips the rest.
    m_is_init = true;
    ZRUI::SetActive(true, &GetTransform());
    if (kept) Prepare();
}

// Must run once per view, since a second run would push the camera back by another 5 units.
// SwitchedOff calls it without Init, which is why the flag is set here as well.
void ViewBase::Prepare() {
    m_is_init = true;
    m_render_tree = RenderUtil::GenerateRenderTree(&GetTransform());
    // These references turn empty when a scroll view ends, but the entries stay in place, so
    // whoever walks the list has to test them.
    m_views.clear();
    for (auto* view : Owner().GetAllBelow<ZRScrollView>(true))
        m_views.emplace_back(view);
    if (const Transform* camera = GetTransform().Find("UICamera")) {
        m_camera = camera->Owner().Get<Camera>();
        m_ui_camera = camera->Owner().Get<UICamera>();
    }
    if (m_camera) {
        // Steps back without changing the picture, so that objects in front of the window aren't clipped.
        constexpr float kStepBack = 5;
        m_camera->GetTransform().SetPosition(m_camera->GetTransform().Position() -
                                             engine::Vector3(0, 0, kStepBack));
        m_camera->nearClip += kStepBack;
        m_camera->farClip += kStepBack;
    }
    // FitPages reads the root's width, so the root must have its final size first.
    FitToScreen();
    FitPages();
}

void ViewBase::FitToScreen() {
    RenderContainer* root = m_render_tree ? m_render_tree->m_node.Get() : nullptr;
    if (!root) return;
    // Both sides are cast before dividing; in whole numbers 1280 / 720 would give 1.
    const float shape =
        static_cast<float>(engine::Screen::Width()) / static_cast<float>(engine::Screen::Height());
    // Between 1.7 and 1.8 the designed size stays. A 1024 x 768 screen has the shape 1.33, so a
    // root 1280 wide becomes 960 high; a 2400 x 1080 screen has 2.22, so a root 720 high becomes
    // 1600 wide. The other side keeps its designed length.
    if (shape < 1.7f)
        root->m_size.y = root->m_size.x / shape;
    else if (shape > 1.8f)
        root->m_size.x = shape * root->m_size.y;
    root->SetDirty();
}

// Stretches the sections of a page to the root's width and keeps their heights. One page with a
// head, a body and a foot is enough to make the window a full one, even if there is no root to
// take a width from.
void ViewBase::FitPages() {
    const RenderContainer* root = m_render_tree ? m_render_tree->m_node.Get() : nullptr;
    m_is_full_view = false;
    for (const Transform* page : GetTransform().Children()) {
        // A name ending in "_pop_page" also ends in "_page", so it has to be ruled out separately.
        if (!page->Name().ends_with("_page") || page->Name().ends_with("_pop_page")) continue;
        const Transform *head = page->Find("head"), *body = page->Find("body"), *foot = page->Find("foot");
        if (!head || !body || !foot) continue;
        m_is_full_view = true;
        if (!root) continue;
        const float width = root->m_size.x;
        for (const Transform* section : {head, body, foot})
            Resize(section, {width, HeightOf(section)});
        const Transform* title = head->Find("win_title_root");
        Resize(title, {width, HeightOf(title)});
        const Transform* line = title ? title->Find("cutbar_img") : nullptr;
        // The widget takes a whole number, and the fraction is cut off: 1599.9 becomes 1599.
        if (auto* picture = line ? line->Owner().Get<engine::UIWidget>() : nullptr)
            picture->SetWidth(static_cast<int>(std::lrint(std::trunc(width))));
        // The body kept its height above, so adapt_root gets exactly the body's size.
        Resize(body->Find("adapt_root"), {width, HeightOf(body)});
    }
}

void ViewBase::UpdateView() {
    if (m_render_tree) RenderUtil::UpdateUI(*m_render_tree, false);
    for (auto view = m_views.rbegin(); view != m_views.rend(); ++view)
        if (*view) (*view)->UpdateFloatWindowPosition();
}

std::vector<Transform*> ViewBase::FootExtras() const {
    std::vector<Transform*> extras;
    if (!m_is_full_view) return extras;
    for (const Transform* page : GetTransform().Children()) {
        Transform* extra =
            page->Name().ends_with("_page") ? page->Find("foot/foot_extra_height_root") : nullptr;
        // Leaving out objects without a RenderContainer lets SetFootExtra read the width without a
        // test.
        if (extra && extra->Owner().Get<RenderContainer>()) extras.push_back(extra);
    }
    return extras;
}

void ViewBase::SetFootExtra(float height) {
    // Equal heights are skipped, so setting the same value again doesn't mark the container dirty.
    for (const Transform* extra : FootExtras())
        if (HeightOf(extra) != height)
            Resize(extra, {extra->Owner().Get<RenderContainer>()->m_size.x, height});
}

float ViewBase::GetFootExtra() const {
    const auto extras = FootExtras();
    // SetFootExtra gives all of them the same height, so the first one stands for the rest.
    return extras.empty() ? 0 : HeightOf(extras.front());
}

// ---- Cameras

Camera* ViewBase::GetScrollCamera(std::string_view name) const {
    // If several views have the same name, the first in the list wins.
    for (const auto& view : m_views)
        if (view && view->Name() == name) return view->GetCamera();
    return nullptr;
}

int ViewBase::GetCameraDepth() const {
    // Cuts off the fraction, so 12.9 gives 12. A result of 0 can also mean that there is no
    // camera.
    return m_camera ? static_cast<int>(std::lrint(std::trunc(m_camera->depth))) : 0;
}

void ViewBase::SetCameraDepth(int depth) {
    m_window_depth = depth;
    // The scroll cameras are counted up afresh from the new depth. A window that is switched off
    // just stores the depth, and ShowCameras uses it at the next show.
    m_inner_cam_depth = 0;
    if (Owner().IsActiveSelf()) ProcessCamera(true);
}

void ViewBase::SetUICameraLayer(SceneObject* view_camera, int, int depth) {
    if (!view_camera) return;
    if (auto* camera = view_camera->Get<Camera>()) camera->depth = static_cast<float>(depth);
    UiUtil::SetUICameraLayer(view_camera, view_camera->layer);
}

void ViewBase::SetCameraCallback(CameraCallback func) {
    s_shared->camera_callback = std::move(func);
}

void ViewBase::ProcessCamera(bool show_camera) {
    const Ref<ViewBase> kept(this);
    Init();
    if (!kept) return;
    // The old record is let go before ShowCameras asks for another one.
    m_camera_obj = nullptr;
    // Showing needs a running window, so an early request is noted here and SwitchedOn repeats it;
    // the camera callback waits until then too. A request to hide wipes out a noted show.
    m_shows_when_on = show_camera && !IsRunning();
    if (m_shows_when_on) return;
    if (show_camera) {
        ShowCameras();
    } else {
        RecycleBloomLayer();
        m_inner_cam_depth = 0;  // or it would rise with each opening, until it is above the next window
    }
    // Comes last, so that the callback finds layers and depths already settled.
    Guarded("ProcessCameraCallback", [&] { s_shared->camera_callback(&GetTransform(), this, show_camera); });
}

void ViewBase::ShowCameras() {
    m_camera_obj = UICameraManeger::GetInstance().GetCamera(&GetTransform(), true, m_window_depth);
    // SetUICameraLayer goes by the layer of the camera object, so the window gets its layer before
    // the cameras are set up.
    Owner().SetLayer(m_camera_obj->m_layer);
    const int depth = m_camera_obj->m_camera_depth;
    if (m_camera) SetUICameraLayer(&m_camera->Owner(), m_camera_obj->m_layer, depth);
    // The window is drawn by its own camera, not by the pooled one.
    if (m_camera_obj->m_camera) ZRUI::SetActive(false, m_camera_obj->m_camera.Get());
    // Stored relative to the window's depth. With a record depth of 100 and three scroll views, a
    // first show puts them at 102, 104 and 106 and stores 6, so NextDepth then gives 107.
    m_inner_cam_depth = LiftScrollCameras(m_views, depth + m_inner_cam_depth) - depth;
}

int ViewBase::LiftScrollCameras(const std::vector<Ref<ZRScrollView>>& views, int depth) {
    for (size_t i = 0; i < views.size(); ++i) {
        // From a depth of 100 the sixth view gets 112, and so does the seventh. An empty entry
        // among the first six still uses up its step, so the depths of the others don't depend on
        // it.
        if (i < kScrollDepths) depth += 2;
        if (!views[i] || !views[i]->m_camera_trans) continue;
        SceneObject& camera = views[i]->m_camera_trans->Owner();
        SetUICameraLayer(&camera, camera.layer, depth);
    }
    // Sorted once, after all depths are set.
    UICamera::ReSortCamera();
    return depth;
}

// Leaves the cameras drawing and merely stops or resumes their handling of touches, unlike
// SetCameraActive.
void ViewBase::SetCameraEnable(bool enabled) {
    if (m_ui_camera) m_ui_camera->acceptsEvents = enabled;
    for (const auto& view : m_views) {
        if (!view) continue;
        if (auto* dragged = view->Owner().GetBelow<engine::UIDraggableCamera>(true)) {
            // Without this, a list that was still gliding would keep its momentum for the time
            // when dragging is allowed again.
            dragged->StopMomentum();
            dragged->SetEnabled(enabled);
        }
        for (auto* relay : view->Owner().GetAllBelow<engine::UIDragRelay>(true))
            relay->SetEnabled(enabled);
        view->SetSpringPosition(false);
        // With dragging off and the spring stopped, a list pulled past its end would stay there,
        // so it is put back at once.
        if (!enabled) view->ImmediateConstrain();
        const Transform* camera = view->m_camera_trans.Get();
        if (auto* events = camera ? camera->Owner().Get<UICamera>() : nullptr)
            events->acceptsEvents = enabled;
    }
}

void ViewBase::SetCameraActive(bool active) {
    if (m_camera) Switch(m_camera->Owner(), active);
    for (const auto& view : m_views)
        if (view && view->m_camera_trans) Switch(view->m_camera_trans->Owner(), active);
    // An object that got both kinds of camera is listed twice; switching it twice gives the same
    // result. Objects that have ended are skipped.
    for (const auto& object : m_new_add_cam_trans_list)
        if (object) VisitCameras(*object, [&](SceneObject& camera) { Switch(camera, active); });
}

// ---- Objects with cameras of their own

float ViewBase::NextDepth() {
    // Counts up before use, so two calls after a stored 6 give 7 and 8 above the window's camera.
    // This keeps a later camera above the earlier ones and above the scroll views.
    return (m_camera ? m_camera->depth : 0) + static_cast<float>(++m_inner_cam_depth);
}

void ViewBase::CopyView(SceneObject& to, int layer) {
    UiUtil::SetUICameraLayer(&to, layer);
    auto* camera = to.Get<Camera>();
    if (!camera || !m_camera) return;
    // Position, size and clip planes match the window's own camera, so the object appears in the
    // same place as before. Without an own camera there is nothing to copy, and just the layer has
    // been set.
    to.GetTransform().SetPosition(m_camera->GetTransform().Position());
    camera->orthographicSize = m_camera->orthographicSize;
    camera->nearClip = m_camera->nearClip;
    camera->farClip = m_camera->farClip;
    camera->depth = NextDepth();
    UICamera::ReSortCamera();
}

void ViewBase::SetNewCamera(Transform* trans, int layer) {
    if (!trans) return;
    if (const Transform* known = trans->Find(kExtraCamera)) {
        // An object that already has its camera is brought to the top of the window; nothing is
        // loaded, and the layer argument has no effect.
        if (auto* camera = known->Owner().Get<Camera>()) camera->depth = NextDepth();
        UICamera::ReSortCamera();
        return;
    }
    // Holds references instead of plain pointers, because the window or the object may end before
    // the prefab arrives.
    const auto arrived = [view = Ref<ViewBase>(this), object = Ref<Transform>(trans), layer](
                             engine::Value, Transform* camera) {
        if (!view || !object || !camera) return;
        // Later calls and SetCameraActive find the camera by this name.
        camera->Owner().name = kExtraCamera;
        view->CopyView(camera->Owner(), layer);
        view->m_new_add_cam_trans_list.push_back(object);
    };
    ResMgr::LoadPrefab("prefab/ui/UICamera", arrived, {}, &trans->Owner());
}

int ViewBase::BloomLayerOf(const Transform& trans) const {
    for (const Bloom& bloom : m_blooms)
        if (bloom.object == &trans) return bloom.layer;
    // 0 can stand for "none" because SetBloom doesn't store a layer of 0.
    return 0;
}

void ViewBase::SetBloom(Transform* trans) {
    if (!trans) return;
    if (!IsRunning()) {
        // Taking a layer now would break the rule that a hidden window holds none. SwitchedOn
        // passes the noted objects to this method again.
        m_blooms_when_on.emplace_back(trans);
        return;
    }
    // An object keeps its layer until the window is hidden or the object ends.
    std::erase_if(m_blooms, [](const Bloom& bloom) { return !bloom.object; });
    int layer = BloomLayerOf(*trans);
    if (layer == 0) {
        const UILayer taken = UICameraManeger::GetInstance().GetBloomLayer();
        // Without a layer the object simply goes without its glow.
        if (taken == 0) return;
        m_blooms.push_back({trans, taken});
        layer = taken;
    }
    // The camera of an earlier opening is used again. RecycleBloomLayer had parked it on the
    // temporary layer, so both object and camera need the new one.
    if (const Transform* known = trans->Find(kBloomCamera)) {
        trans->Owner().SetLayer(layer);
        UiUtil::SetUICameraLayer(&known->Owner(), layer);
        if (auto* camera = known->Owner().Get<Camera>()) camera->depth = NextDepth();
        UICamera::ReSortCamera();
        return;
    }
    // One mask on the window's camera serves all its glowing objects, so it is added with the
    // first of them.
    if (m_camera && !m_camera->Owner().Get<AE_Bloom_mask>()) {
        const Ref<AE_Bloom_mask> mask(m_camera->Owner().Add<AE_Bloom_mask>());
        const auto loaded = [mask](engine::Object* material) {
            if (!mask) return;
            // The cast gives null if nothing was loaded or if it is no material; LayGlowOver then
            // does nothing.
            mask->m_bloom_mask = dynamic_cast<engine::Material*>(material);
            LayGlowOver(*mask);
        };
        ResMgr::LoadObject("Materials/BloomBlend", loaded, {});
    }
    const auto arrived = [view = Ref<ViewBase>(this), object = Ref<Transform>(trans)](engine::Value,
                                                                                      Transform* camera) {
        if (!view || !object || !camera) return;
        camera->Owner().name = kBloomCamera;
        // The window may have been hidden meanwhile, and the layer be another's.
        const int layer = view->BloomLayerOf(*object);
        // With no layer held, the object keeps its present one and the camera waits on the
        // temporary layer. The next SetBloom finds it by name and gives it a layer.
        if (layer != 0) object->Owner().SetLayer(layer);
        view->CopyView(camera->Owner(), layer != 0 ? layer : UICameraManeger::UI_TEMP_LAYER);
        view->ShowBloom(camera->Owner());
        view->m_new_add_cam_trans_list.push_back(object);
    };
    ResMgr::LoadPrefab("prefab/ui/BloomCamera", arrived, {}, &trans->Owner());
}

// The glow is drawn into a picture that the window's own camera lays over its view.
void ViewBase::ShowBloom(SceneObject& camera) {
    Ref<engine::Texture>& glow = s_shared->glow;
    // Made at first use, at the screen's size at that moment, and then used by the glow cameras of
    // all windows.
    if (!glow) {
        glow = engine::Scene::Make<engine::Texture>();
        glow->width = engine::Screen::Width();
        glow->height = engine::Screen::Height();
    }
    if (auto* component = camera.Get<Camera>()) component->targetTexture = glow;
    if (const auto* mask = m_camera ? m_camera->Owner().Get<AE_Bloom_mask>() : nullptr) LayGlowOver(*mask);
}

// The material and the picture may arrive in either order.
void ViewBase::LayGlowOver(const AE_Bloom_mask& mask) {
    if (mask.m_bloom_mask && s_shared->glow) mask.m_bloom_mask->Set("_MainTex1", s_shared->glow);
}

void ViewBase::RecycleBloomLayer() {
    for (const Bloom& bloom : m_blooms) {
        // The camera must not draw the layer's next user.
        const Transform* camera = bloom.object ? bloom.object->Find(kBloomCamera) : nullptr;
        if (camera) UiUtil::SetUICameraLayer(&camera->Owner(), UICameraManeger::UI_TEMP_LAYER);
    }
    // The objects aren't noted for the next opening, so SetBloom has to be called for them again.
    // Requests still waiting are dropped too.
    m_blooms.clear();
    m_blooms_when_on.clear();
}

// ---- Each frame

void ViewBase::Update() {
    const Ref<ViewBase> kept(this);
    Guarded("UpdateCallback", [this] { UpdateCallback(); });
    // The script's callback may end this view, so its members are read again only if it is still
    // there.
    if (kept) ReportTouches();
}

void ViewBase::LateUpdate() {
    Guarded("LateUpdateCallback", [this] { LateUpdateCallback(); });
}

void ViewBase::ReportTouches() {
    if (!m_touch_other_callback && !m_touch_self_callback) return;
    const auto& touches = engine::Input::Touches();
    // Looks at the first touch alone, and just in the frame in which it begins, so a held finger
    // is reported once.
    if (touches.empty() || touches.front().phase != engine::Touch::Phase::Began) return;
    Transform* touched = nullptr;
    // A touch that has hit nothing has no camera; then the window's own one is used.
    const Camera* camera = UICamera::CurrentCamera();
    if (!camera) camera = m_camera.Get();
    if (camera)
        touched = engine::Physics::RayCast(camera->ScreenRay(touches.front().position), engine::Physics::kFar,
                                           camera->cullingMask)
                      .GetTransform();
    const bool is_own = touched && touched->IsChildOf(GetTransform());
    // A hit inside the window goes to the self callback, and a hit elsewhere or on nothing goes to
    // the other one. With no camera at all, both are called with null. The self callback is copied
    // first, because the other one may end this view.
    const TouchCallback self = !camera || is_own ? m_touch_self_callback : nullptr;
    if (!is_own) Guarded("touch callback", [&] { m_touch_other_callback(touched); });
    Guarded("touch callback", [&] { self(touched); });
}

void ViewBase::SwitchedOn() {
    const Ref<ViewBase> kept(this);
    // Cameras come before glows, since SetBloom counts its depths up from the window's camera and
    // scroll cameras.
    if (m_shows_when_on) ProcessCamera(true);
    if (!kept) return;
    // The list is taken out of the member first, so the loop isn't disturbed if SetBloom adds to
    // the member. Objects that have ended arrive as null, which SetBloom ignores.
    for (const auto& object : std::exchange(m_blooms_when_on, {}))
        SetBloom(object.Get());
}

void ViewBase::SwitchedOff() {
    // Init would switch the window on again.
    if (!m_is_init) Prepare();
    ProcessCamera(false);
}

void ViewBaseLua::Started() {
    const Ref<ViewBaseLua> kept(this);
    Init();
    if (!kept) return;
    // Moved into a local, so it can't run a second time and outlasts the view if the call ends it.
    const Callback callback = std::exchange(InitFinishCallback, nullptr);
    Guarded("InitFinishCallback", [&] { callback(); });
}

}  // namespace game
