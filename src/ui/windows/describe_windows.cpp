/*
 * Describes the controllers and views of windows to the engine, so that their methods can be found
 * by name. BaseController depends on this: it starts actions and view steps from strings that are
 * put together while the program runs. An action and its view step therefore share the ending of
 * their names, as action_gem_btn and view_gem_btn do. DescribeWindows hands over all the classes
 * in one call.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/describe_ui.h"
#include "ui/windows/view_base.h"
#include "ui/windows/window_base_ctl.h"
#include "ui/windows/window_base_view.h"

namespace game {

using engine::Class;

// The four actions after action_execute are pure virtual. A pointer to a virtual method calls the
// override of the object's own class, so these entries serve derived controllers too.
void Describe(Class<BaseController>& c) {
    c.Base<engine::Component>()
        .Method("action_execute", &BaseController::action_execute)
        .Method("action_init", &BaseController::action_init)
        .Method("action_uninit", &BaseController::action_uninit)
        .Method("action_open", &BaseController::action_open)
        .Method("action_close", &BaseController::action_close);
}

// Render finds a view step for an action only if the names match: action_refresh_adv_window leads
// to view_refresh_adv_window, which WindowBaseView describes.
void Describe(Class<WindowBaseCtl>& c) {
    c.Base<BaseController>()
        .Method("action_gem_btn", &WindowBaseCtl::action_gem_btn)
        .Method("action_adv_click_btn", &WindowBaseCtl::action_adv_click_btn)
        .Method("action__d_adv_item", &WindowBaseCtl::action__d_adv_item)
        .Method("action_refresh_adv_window", &WindowBaseCtl::action_refresh_adv_window);
}

// These are the counterparts of the four basic actions; for example, RenderView during action_open
// runs view_open.
void Describe(Class<BaseView>& c) {
    c.Base<engine::Component>()
        .Method("view_init", &BaseView::view_init)
        .Method("view_uninit", &BaseView::view_uninit)
        .Method("view_open", &BaseView::view_open)
        .Method("view_close", &BaseView::view_close);
}

// No action described above has the ending of view_set_adv_info, so Render doesn't derive it from
// one of them; RenderBase takes such a name directly. window_depth is read and written like a
// field but goes through the two methods.
void Describe(Class<WindowBaseView>& c) {
    c.Base<BaseView>()
        .Method("view_gem_btn", &WindowBaseView::view_gem_btn)
        .Method("view_set_adv_info", &WindowBaseView::view_set_adv_info)
        .Method("view_refresh_adv_window", &WindowBaseView::view_refresh_adv_window)
        .Method("AddSlide", &WindowBaseView::AddSlide)
        .Method("TransformSPToTex", &WindowBaseView::TransformSPToTex)
        .Method("SetTexture", &WindowBaseView::SetTexture)
        .Method("SetGems", &WindowBaseView::SetGems)
        .Accessor("window_depth", &WindowBaseView::WindowDepth, &WindowBaseView::SetWindowDepth);
}

// The two fields and two callbacks are reached as data, the rest as calls. SetCameraCallback
// belongs to the class and needs no view.
void Describe(Class<ViewBase>& c) {
    c.Base<engine::Component>()
        .Field("m_is_opaque_view", &ViewBase::m_is_opaque_view)
        .Field("m_is_float_view", &ViewBase::m_is_float_view)
        .State("UpdateCallback", &ViewBase::UpdateCallback)
        .State("LateUpdateCallback", &ViewBase::LateUpdateCallback)
        .Method("Init", &ViewBase::Init)
        .Method("OnMessage", &ViewBase::OnMessage)
        .Method("UpdateView", &ViewBase::UpdateView)
        .Method("SetFootExtra", &ViewBase::SetFootExtra)
        .Method("GetFootExtra", &ViewBase::GetFootExtra)
        .Method("IsFullView", &ViewBase::IsFullView)
        .Method("IsOpaqueView", &ViewBase::IsOpaqueView)
        .Method("IsFloatView", &ViewBase::IsFloatView)
        .Method("GetViewCamera", &ViewBase::GetViewCamera)
        .Method("GetScrollCamera", &ViewBase::GetScrollCamera)
        .Method("GetCameraDepth", &ViewBase::GetCameraDepth)
        .Method("SetCameraDepth", &ViewBase::SetCameraDepth)
        .Method("SetCameraEnable", &ViewBase::SetCameraEnable)
        .Method("SetCameraActive", &ViewBase::SetCameraActive)
        .Method("SetTouchOtherCallback", &ViewBase::SetTouchOtherCallback)
        .Method("SetTouchSelfCallback", &ViewBase::SetTouchSelfCallback)
        .Method("ProcessCamera", &ViewBase::ProcessCamera)
        .Method("SetBloom", &ViewBase::SetBloom)
        .Method("SetNewCamera", &ViewBase::SetNewCamera)
        .Method("SetUICameraLayer", [](ViewBase&, engine::SceneObject* view_camera, int layer,
                                       int depth) { ViewBase::SetUICameraLayer(view_camera, layer, depth); })
        .Static("SetCameraCallback", &ViewBase::SetCameraCallback)
        .ForScripts();
}

void Describe(Class<ViewBaseLua>& c) {
    c.Base<ViewBase>().State("InitFinishCallback", &ViewBaseLua::InitFinishCallback).ForScripts();
}

// Adds no members of its own to those of ViewBase.
void Describe(Class<ViewBaseNative>& c) {
    c.Base<ViewBase>().ForScripts();
}

void DescribeWindows() {
    engine::DescribeAll<BaseController, WindowBaseCtl, BaseView, WindowBaseView, ViewBase, ViewBaseLua,
                        ViewBaseNative>();
}

}  // namespace game
