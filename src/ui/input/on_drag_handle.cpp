/*
 * Turns a drag step into a broadcast that carries the widget and the delta, then hands the same
 * step to the script callback.
 */
#include "ui/input/on_drag_handle.h"

#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "ui/input/touch_origin.h"
#include "ui/windows/window_names.h"

namespace game {
namespace {

SessionPart<OnDragHandle::DragCallback> DragAction;

}  // namespace

void OnDragHandle::SetDragCallback(DragCallback callback) {
    *DragAction = std::move(callback);
}

void OnDragHandle::OnDrag(engine::Vector2 delta) {
    engine::Transform& widget = GetTransform();
    const engine::Ref<engine::Transform> kept(&widget);  // the controller may close the window
    TouchOrigin origin = TouchOrigin::Of(widget, engine::Table{{"button", &widget}, {"delta", delta}}, true);
    if (!origin.window) return;
    const std::string key = MsgHelper::Action(origin.plugin, "action_drag_" + widget.Name());
    // Listeners run first and may destroy the widget, so the callback gets what is left in kept
    // and not the reference taken above.
    MsgManager::Broadcast(key, std::move(origin.payload));
    (*DragAction)(WithoutBrackets(key), kept.Get(), delta);
}

}  // namespace game
