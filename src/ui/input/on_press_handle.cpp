/*
 * Counts the presses held on a widget and reports each as a pair of press and release, either to
 * the script callback or as a broadcast.
 */
#include "ui/input/on_press_handle.h"

#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "platform/engine/scene_object.h"
#include "ui/input/touch_origin.h"
#include "ui/windows/window_names.h"

namespace game {
namespace {

SessionPart<OnPressHandle::PressCallback> PressAction;

}  // namespace

void OnPressHandle::SetPressCallback(PressCallback callback) {
    *PressAction = std::move(callback);
}

void OnPressHandle::OnPress(bool pressed) {
    // A release without a counted press is dropped, for example when SwitchedOff has already
    // reported it.
    if (!IsEnabled() || (!pressed && m_fingers == 0)) return;
    m_fingers += pressed ? 1 : -1;
    Tell(pressed);
}

// Hiding counts as a release, or a script would go on repeating its "hold" action.
void OnPressHandle::SwitchedOff() {
    // The count is zeroed before the first report, so a late release is not told twice. Two held
    // fingers give two releases, a dying object none.
    for (int fingers = std::exchange(m_fingers, 0); fingers > 0 && !Owner().IsDying(); --fingers)
        Tell(false);
}

void OnPressHandle::Tell(bool pressed) {
    engine::Transform& widget = GetTransform();
    TouchOrigin origin = TouchOrigin::Of(widget, engine::Table{{"button", &widget}}, true);
    if (!origin.window) return;
    origin.Log();
    const std::string key = MsgHelper::Action(origin.plugin, "action_press_" + widget.Name());
    if (origin.IsScriptWindow())
        (*PressAction)(WithoutBrackets(key), &widget, pressed);
    else
        MsgManager::Broadcast(key, std::move(origin.payload));
}

}  // namespace game
