/*
 * Turns a click, a press or a release, whichever trigger names, into one of three results: a
 * reward dialog, a call of the shared click callback or a broadcast message. OnClick and OnPress
 * filter, and Handle does the work for both.
 */
#include "ui/input/on_click_handle.h"

#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_camera.h"
#include "ui/input/reward_form.h"
#include "ui/input/touch_origin.h"
#include "ui/windows/window_names.h"

namespace game {

using engine::Table;

namespace {

SessionPart<OnClickHandle::ClickAction> ClickCallback;

}  // namespace

void OnClickHandle::SetClickCallback(ClickAction callback) {
    *ClickCallback = std::move(callback);
}

void OnClickHandle::OnClick() {
    if (IsEnabled() && trigger == Click) Handle();
}

void OnClickHandle::OnPress(bool pressed) {
    // The button belongs to another row by now.
    if (!pressed && engine::UICamera::IsForgotten(Owner())) return;
    if (IsEnabled() && trigger == (pressed ? Press : Release)) Handle();
}

void OnClickHandle::Handle() {
    engine::Transform& widget = GetTransform();
    TouchOrigin origin = TouchOrigin::Of(widget, Table{{"button", &widget}}, false);
    if (!origin.window) return;
    origin.Log();
    onHandled.Guarded("OnClickHandle", &widget);
    // A RewardForm takes the click for itself: neither ClickPreAction nor the widget's action
    // follows.
    if (const auto* form = Owner().Get<RewardForm>()) {
        MsgManager::Broadcast("RewardDialog:action_open",
                              Table{{"trans", &widget}, {"reward", form->m_reward}});
        return;
    }
    // A widget named buy asks for action_buy, together with the plugin of its window.
    const std::string key = MsgHelper::Action(origin.plugin, "action_" + widget.Name());
    // ClickPreAction may remove this component; widget, delay and style are used afterwards only
    // if it is still there.
    const engine::Ref<OnClickHandle> kept(this);
    ClickPreAction();
    if (!kept) return;
    if (origin.IsScriptWindow() || origin.window->Name().ends_with(SCENE_END))
        (*ClickCallback)(WithoutBrackets(key), &widget, delay, style);
    else
        MsgManager::Broadcast(key, std::move(origin.payload));
}

}  // namespace game
