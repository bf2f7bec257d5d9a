/*
 * Tells the engine's class builder which input types there are and which of their members can be
 * reached by name. DescribeInput is the way in: it hands twelve types to DescribeAll, and each of
 * them has a Describe overload here. The strings are independent of the C++ names beside them, so
 * renaming a member in C++ leaves the registered name as it was. The chains of the form parts,
 * RewardForm, PolygonArea and the poly and scene handles do not end in ForScripts; the others do.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/describe_ui.h"
#include "ui/input/form.h"
#include "ui/input/on_click_handle.h"
#include "ui/input/on_click_poly_handle.h"
#include "ui/input/on_drag_handle.h"
#include "ui/input/on_press_handle.h"
#include "ui/input/on_scene_event_handle.h"
#include "ui/input/on_ui_event_handle.h"
#include "ui/input/reward_form.h"
#include "ui/input/scene_camera.h"

namespace game {

using engine::Class;

// Form has no members of its own, so naming the base is enough.
void Describe(Class<Form>& c) {
    c.Base<engine::Component>();
}

// Key and value are worked out on request from the object's name and its text, which leaves
// nothing to store or list.
void Describe(Class<FormParam>& c) {
    c.Base<engine::Component>();
}

// Of the three fields, trigger decides whether OnClick or OnPress leads to Handle, while delay and
// style are merely passed on to the click callback. The setter is static, as all handles share one
// callback. Handle and onHandled have no entry.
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

// Lists no fields, unlike OnClickHandle: there is only the method that takes the press and the
// static setter.
void Describe(Class<OnPressHandle>& c) {
    c.Base<engine::Component>()
        .Method("OnPress", &OnPressHandle::OnPress)
        .Static("SetPressCallback", &OnPressHandle::SetPressCallback)
        .ForScripts();
}

// Built like OnPressHandle, with the drag in place of the press.
void Describe(Class<OnDragHandle>& c) {
    c.Base<engine::Component>()
        .Method("OnDrag", &OnDragHandle::OnDrag)
        .Static("SetDragCallback", &OnDragHandle::SetDragCallback)
        .ForScripts();
}

// m_reward is what OnClickHandle sends along when it opens the reward dialog for a widget with
// this component.
void Describe(Class<RewardForm>& c) {
    c.Base<engine::Component>().Field("m_reward", &RewardForm::m_reward);
}

// Scripts may name the kind of a listener: the call gives the function back.
template <class Listener>
Listener Same(Listener listener) {
    // Nothing is done to the listener itself. The parameter type does the work, as the argument
    // has to become a Listener on the way in.
    return listener;
}

// The eight listeners and the eight methods differ only in the case of their first letter: onClick
// is the listener, OnClick the method. A new event needs both entries, and one more delegate at
// the top if its listener is of a new kind.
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

// Takes clicks and presses under the same method names as OnClickHandle, but lists no callback
// setter and no trigger.
void Describe(Class<OnClickPolyHandle>& c) {
    c.Base<engine::Component>()
        .Field("pc2ds", &OnClickPolyHandle::pc2ds)
        .Method("OnClick", &OnClickPolyHandle::OnClick)
        .Method("OnPress", &OnClickPolyHandle::OnPress);
}

// The same two methods again, with no field beside them.
void Describe(Class<OnSceneEventHandle>& c) {
    c.Base<engine::Component>()
        .Method("OnClick", &OnSceneEventHandle::OnClick)
        .Method("OnPress", &OnSceneEventHandle::OnPress);
}

// A plain type and not a component, hence no base. It can be made with the constructor without
// arguments. deltaTime goes through the function DeltaTime and can be read but not set; the other
// entries are data members.
void Describe(Class<SceneCamera::MouseOrTouch>& c) {
    using Pointer = SceneCamera::MouseOrTouch;
    c.Field("pos", &Pointer::pos)
        .Field("lastPos", &Pointer::lastPos)
        .Field("delta", &Pointer::delta)
        .Field("totalDelta", &Pointer::totalDelta)
        .Field("pressedCam", &Pointer::pressedCam)
        .Field("last", &Pointer::last)
        .Field("current", &Pointer::current)
        .Field("pressed", &Pointer::pressed)
        .Field("dragged", &Pointer::dragged)
        .Field("pressTime", &Pointer::pressTime)
        .Field("clickTime", &Pointer::clickTime)
        .Field("clickNotification", &Pointer::clickNotification)
        .Field("touchBegan", &Pointer::touchBegan)
        .Field("pressStarted", &Pointer::pressStarted)
        .Field("dragStarted", &Pointer::dragStarted)
        .ReadOnly("deltaTime", &Pointer::DeltaTime)
        .Constructor<>()
        .ForScripts();
}

// Raycast is entered twice under one name, for the C++ method itself and for a point with three
// coordinates. Mouse and touch have a drag and a click threshold each. The eight callback kinds at
// the end share one function whose parameter is an OnScreenResize, so the name of the kind makes
// no difference to the result; OnUIEventHandle instead uses a Same of the matching type for each
// name.
void Describe(Class<SceneCamera>& c) {
    c.Base<engine::Component>()
        .Field("eventReceiverMask", &SceneCamera::eventReceiverMask)
        .Field("debug", &SceneCamera::debug)
        .Field("allowMultiTouch", &SceneCamera::allowMultiTouch)
        .Field("mouseDragThreshold", &SceneCamera::mouseDragThreshold)
        .Field("mouseClickThreshold", &SceneCamera::mouseClickThreshold)
        .Field("touchDragThreshold", &SceneCamera::touchDragThreshold)
        .Field("touchClickThreshold", &SceneCamera::touchClickThreshold)
        .Field("scrollAxisName", &SceneCamera::scrollAxisName)
        .Field("fallThrough", &SceneCamera::fallThrough)
        .State("lastTouchPosition", &SceneCamera::lastTouchPosition)
        .State("curTouchPosition", &SceneCamera::curTouchPosition)
        .State("lastWorldPosition", &SceneCamera::lastWorldPosition)
        .State("lastHit", &SceneCamera::lastHit)
        .State("currentScheme", &SceneCamera::currentScheme)
        .State("currentTouchID", &SceneCamera::currentTouchID)
        .State("currentKey", &SceneCamera::currentKey)
        .State("currentTouch", &SceneCamera::currentTouch)
        .State("controller", &SceneCamera::controller)
        .State("activeTouches", &SceneCamera::activeTouches)
        .State("isDragging", &SceneCamera::isDragging)
        .State("isZooming", &SceneCamera::isZooming)
        .State("hoveredObject", &SceneCamera::hoveredObject)
        .State("onScreenResize", &SceneCamera::onScreenResize)
        .State("onClick", &SceneCamera::onClick)
        .State("onDoubleClick", &SceneCamera::onDoubleClick)
        .State("onHover", &SceneCamera::onHover)
        .State("onPress", &SceneCamera::onPress)
        .State("onScroll", &SceneCamera::onScroll)
        .State("onDrag", &SceneCamera::onDrag)
        .State("onDragStart", &SceneCamera::onDragStart)
        .State("onDragOver", &SceneCamera::onDragOver)
        .State("onDragOut", &SceneCamera::onDragOut)
        .State("onDragEnd", &SceneCamera::onDragEnd)
        .State("onDrop", &SceneCamera::onDrop)
        .State("onKey", &SceneCamera::onKey)
        .State("onMouseMove", &SceneCamera::onMouseMove)
        .State("onScale", &SceneCamera::onScale)
        .State("onScaleStart", &SceneCamera::onScaleStart)
        .State("onScaleEnd", &SceneCamera::onScaleEnd)
        .StaticField("currentCamera", &SceneCamera::currentCamera)
        .StaticField("onAllClick", &SceneCamera::onAllClick)
        .StaticField("onAllDragStart", &SceneCamera::onAllDragStart)
        .StaticField("onAllDragEnd", &SceneCamera::onAllDragEnd)
        .ReadOnly("currentRay", &SceneCamera::CurrentRay)
        .ReadOnly("cachedCamera", &SceneCamera::CachedCamera)
        .Method("IsPressed", &SceneCamera::IsPressed)
        .Method("Raycast", &SceneCamera::Raycast)
        .Method("Raycast",
                [](SceneCamera& camera, engine::Vector3 point) {
                    // Drops z: the point (3, 4, 9) is looked up as (3, 4).
                    return camera.Raycast({point.x, point.y});
                })
        .Method("GetMouse", &SceneCamera::GetMouse)
        .Method("GetTouch", &SceneCamera::GetTouch)
        .Method("RemoveTouch", &SceneCamera::RemoveTouch)
        .Method("SetTouchOtherCallback", &SceneCamera::SetTouchOtherCallback)
        .Method("ProcessMouse", &SceneCamera::ProcessMouse)
        .Method("ProcessTouches", &SceneCamera::ProcessTouches)
        .Method("ProcessTouch", &SceneCamera::ProcessTouch)
        .Method("GetActiveHeight", &SceneCamera::GetActiveHeight)
        .Method("GetCameraSize", &SceneCamera::GetCameraSize)
        .Method("SetCameraSize", &SceneCamera::SetCameraSize)
        .ForScripts();
    // Scripts may name the kind of a callback, or hand the function in as it is.
    for (const char* kind : {"VoidDelegate", "BoolDelegate", "FloatDelegate", "VectorDelegate",
                             "ObjectDelegate", "KeyCodeDelegate", "MoveDelegate", "OnScreenResize"})
        c.Static(kind, [](SceneCamera::OnScreenResize function) { return function; });
}

// A new type needs both an overload above and a place in this list.
void DescribeInput() {
    engine::DescribeAll<Form, FormParam, OnClickHandle, OnPressHandle, OnDragHandle, RewardForm,
                        OnUIEventHandle, PolygonArea, OnClickPolyHandle, OnSceneEventHandle,
                        SceneCamera::MouseOrTouch, SceneCamera>();
    // The strings repeat the enumerators' spelling. An enumerator added in C++ has no name here
    // until it gets a line of its own.
    engine::Enumeration<SceneCamera::ControlScheme>("ControlScheme")
        .Name("Mouse", SceneCamera::ControlScheme::Mouse)
        .Name("Touch", SceneCamera::ControlScheme::Touch)
        .Name("Controller", SceneCamera::ControlScheme::Controller);
    // Entered under its bare name, like ControlScheme, without SceneCamera in front.
    engine::Enumeration<SceneCamera::ClickNotification>("ClickNotification")
        .Name("None", SceneCamera::ClickNotification::None)
        .Name("Always", SceneCamera::ClickNotification::Always)
        .Name("BasedOnDelta", SceneCamera::ClickNotification::BasedOnDelta);
}

}  // namespace game
