#include "ui/describe_ui.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/icons/zr_icon.h"
#include "ui/input/form.h"
#include "ui/input/on_click_handle.h"
#include "ui/input/on_click_poly_handle.h"
#include "ui/input/on_drag_handle.h"
#include "ui/input/on_press_handle.h"
#include "ui/input/on_scene_event_handle.h"
#include "ui/input/on_ui_event_handle.h"
#include "ui/input/reward_form.h"
#include "ui/input/scene_camera.h"
#include "ui/layout/generated.h"
#include "ui/layout/render_container.h"
#include "ui/lists/describe_lists.h"
#include "ui/models/describe_models.h"
#include "ui/text/describe_text.h"
#include "ui/widgets/color_watcher.h"
#include "ui/widgets/describe_widgets.h"
#include "ui/widgets/render_queue.h"
#include "ui/widgets/restore_gray_color.h"
#include "ui/widgets/tab_group.h"
#include "ui/windows/describe_views.h"
#include "ui/windows/window_base_ctl.h"
#include "ui/windows/window_base_view.h"

namespace game {

using engine::Class;

void Describe(Class<BaseController>& c) {
    c.Base<engine::Component>()
        .Method("action_execute", &BaseController::action_execute)
        .Method("action_init", &BaseController::action_init)
        .Method("action_uninit", &BaseController::action_uninit)
        .Method("action_open", &BaseController::action_open)
        .Method("action_close", &BaseController::action_close);
}

void Describe(Class<WindowBaseCtl>& c) {
    c.Base<BaseController>()
        .Method("action_gem_btn", &WindowBaseCtl::action_gem_btn)
        .Method("action_adv_click_btn", &WindowBaseCtl::action_adv_click_btn)
        .Method("action__d_adv_item", &WindowBaseCtl::action__d_adv_item)
        .Method("action_refresh_adv_window", &WindowBaseCtl::action_refresh_adv_window);
}

void Describe(Class<BaseView>& c) {
    c.Base<engine::Component>()
        .Method("view_init", &BaseView::view_init)
        .Method("view_uninit", &BaseView::view_uninit)
        .Method("view_open", &BaseView::view_open)
        .Method("view_close", &BaseView::view_close);
}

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

void Describe(Class<Form>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<FormParam>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<OnClickHandle>& c) {
    c.Base<engine::Component>()
        .Field("trigger", &OnClickHandle::trigger)
        .Field("delay", &OnClickHandle::delay)
        .Field("style", &OnClickHandle::style)
        .Method("OnClick", &OnClickHandle::OnClick)
        .Method("OnPress", &OnClickHandle::OnPress)
        .Static("SetClickCallback", &OnClickHandle::SetClickCallback)
        .ForScripts();
}

void Describe(Class<OnPressHandle>& c) {
    c.Base<engine::Component>()
        .Method("OnPress", &OnPressHandle::OnPress)
        .Static("SetPressCallback", &OnPressHandle::SetPressCallback)
        .ForScripts();
}

void Describe(Class<OnDragHandle>& c) {
    c.Base<engine::Component>()
        .Method("OnDrag", &OnDragHandle::OnDrag)
        .Static("SetDragCallback", &OnDragHandle::SetDragCallback)
        .ForScripts();
}

void Describe(Class<RewardForm>& c) {
    c.Base<engine::Component>().Field("m_reward", &RewardForm::m_reward);
}

// Scripts may name the kind of a listener: the call gives the function back.
template <class Listener>
Listener Same(Listener listener) {
    return listener;
}

void Describe(Class<OnUIEventHandle>& c) {
    c.Base<engine::Component>()
        .Static("VoidDelegate", Same<OnUIEventHandle::VoidDelegate>)
        .Static("BoolDelegate", Same<OnUIEventHandle::BoolDelegate>)
        .Static("FloatDelegate", Same<OnUIEventHandle::FloatDelegate>)
        .Static("VectorDelegate", Same<OnUIEventHandle::VectorDelegate>)
        .Static("ObjectDelegate", Same<OnUIEventHandle::ObjectDelegate>)
        .State("onClick", &OnUIEventHandle::onClick)
        .State("onPress", &OnUIEventHandle::onPress)
        .State("onScroll", &OnUIEventHandle::onScroll)
        .State("onDrag", &OnUIEventHandle::onDrag)
        .State("onDragStart", &OnUIEventHandle::onDragStart)
        .State("onDragOver", &OnUIEventHandle::onDragOver)
        .State("onDragOut", &OnUIEventHandle::onDragOut)
        .State("onDragEnd", &OnUIEventHandle::onDragEnd)
        .Method("OnClick", &OnUIEventHandle::OnClick)
        .Method("OnPress", &OnUIEventHandle::OnPress)
        .Method("OnScroll", &OnUIEventHandle::OnScroll)
        .Method("OnDrag", &OnUIEventHandle::OnDrag)
        .Method("OnDragStart", &OnUIEventHandle::OnDragStart)
        .Method("OnDragOver", &OnUIEventHandle::OnDragOver)
        .Method("OnDragOut", &OnUIEventHandle::OnDragOut)
        .Method("OnDragEnd", &OnUIEventHandle::OnDragEnd)
        .ForScripts();
}

void Describe(Class<PolygonArea>& c) {
    c.Base<engine::Component>().Field("points", &PolygonArea::points);
}

void Describe(Class<OnClickPolyHandle>& c) {
    c.Base<engine::Component>()
        .Field("pc2ds", &OnClickPolyHandle::pc2ds)
        .Method("OnClick", &OnClickPolyHandle::OnClick)
        .Method("OnPress", &OnClickPolyHandle::OnPress);
}

void Describe(Class<OnSceneEventHandle>& c) {
    c.Base<engine::Component>()
        .Method("OnClick", &OnSceneEventHandle::OnClick)
        .Method("OnPress", &OnSceneEventHandle::OnPress);
}

void Describe(Class<ZRIcon>& c) {
    c.Base<engine::Component>()
        .Field("m_icon_name", &ZRIcon::m_icon_name)
        .Field("m_default_icon_name", &ZRIcon::m_default_icon_name)
        .Field("m_is_static", &ZRIcon::m_is_static)
        .Field("m_need_merge", &ZRIcon::m_need_merge)
        .Field("m_limit_width", &ZRIcon::m_limit_width)
        .Field("m_limit_height", &ZRIcon::m_limit_height)
        .Field("m_tex_border", &ZRIcon::m_tex_border)
        .Field("m_tex_type", &ZRIcon::m_tex_type)
        .Field("m_has_init", &ZRIcon::m_has_init);
}

void Describe(Class<RestoreGrayColor>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<ColorWatcher>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<RenderQueue>& c) {
    c.Base<engine::Component>().Field("num", &RenderQueue::num);
}

void Describe(Class<TabGroupGameobject>& c) {
    c.Base<engine::Component>().Field("m_tab", &TabGroupGameobject::m_tab);
}

void Describe(Class<ZRImgDepth>& c) {
    c.Base<engine::Component>().Field("m_depthType", &ZRImgDepth::depthType);
}

void Describe(Class<RenderContainer>& c);
void DescribeZRUI();

void DescribeUi() {
    DescribeZRUI();
    DescribeLists();
    DescribeModels();
    DescribeSceneCamera();
    DescribeText();
    DescribeWidgets();
    DescribeViews();
    engine::DescribeAll<Form, FormParam, OnClickHandle, OnPressHandle, OnDragHandle, RewardForm,
                        OnUIEventHandle, PolygonArea, OnClickPolyHandle, OnSceneEventHandle, BaseController,
                        WindowBaseCtl, BaseView, WindowBaseView>();
    engine::DescribeAll<RenderContainer, ZRIcon, RestoreGrayColor, ColorWatcher, RenderQueue,
                        TabGroupGameobject, ZRImgDepth>();
}

}  // namespace game
