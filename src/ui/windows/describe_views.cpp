/*
 * Tells the engine under which names the members of the view classes can be reached. Each Describe
 * overload fills the description of one class, and DescribeViews hands all four classes to the
 * engine in one call. The two classes derived from ViewBase name it as their base and add only
 * what is their own.
 */
#include "ui/windows/describe_views.h"

#include "audio_fx/light/ae_bloom_mask.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/windows/view_base.h"

namespace game {

using engine::Class;

// Not marked with ForScripts, unlike the view classes below.
void Describe(Class<AE_Bloom_mask>& c) {
    c.Base<engine::Component>().Field("m_bloom_mask", &AE_Bloom_mask::m_bloom_mask);
}

// The strings are what callers by name depend on, so a member renamed in C++ has to keep its
// string. SetUICameraLayer is wrapped to be called on a view, though it ignores which one.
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

void Describe(Class<ViewBaseNative>& c) {
    c.Base<ViewBase>().ForScripts();
}

// A class that gets a Describe here also has to be added to this list.
void DescribeViews() {
    engine::DescribeAll<AE_Bloom_mask, ViewBase, ViewBaseLua, ViewBaseNative>();
}

}  // namespace game
