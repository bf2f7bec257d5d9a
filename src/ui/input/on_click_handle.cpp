#include "ui/input/on_click_handle.h"

#include "core/bus/msg_manager.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/scene/scene_graph.h"
#include "core/settings/const.h"
#include "platform/engine/scene_object.h"
#include "platform/services/crash_service.h"
#include "platform/toolkit/ui_input.h"
#include "ui/api/ui_util.h"
#include "ui/windows/view_base.h"
#include "ui/windows/window_names.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

struct Origin {
    Transform* window = nullptr;
    std::string plugin;
    std::string path;  // from the window down to the widget
    Table payload;
};

// Climbs to the window and takes the values of every form on the way; those of an outer form win.
Origin WalkToWindow(Transform& widget, Table payload, bool tells_replaced) {
    Origin origin;
    origin.payload = std::move(payload);
    for (Transform* at = &widget; at; at = at->Parent()) {
        const std::string& name = at->Name();
        origin.path = origin.path.empty() ? name : name + "/" + origin.path;
        if (at->Owner().Get<Form>()) {
            std::vector<FormParam*> params;
            Util::GetAllWidget(at, params);
            for (const FormParam* param : params) {
                if (tells_replaced && origin.payload.Has(param->ParamKey()))
                    Debuger::LogError("[FormParam exist].");
                // The value may be a password.
                Debuger::LogWarning(param->ParamKey());
                origin.payload.Set(param->ParamKey(), param->ParamValue());
            }
        }
        for (std::string_view end : {WINDOW_END, SCENE_END}) {
            if (!name.ends_with(end)) continue;
            origin.window = at;
            origin.plugin = Without(name, end);
            return origin;
        }
    }
    Debuger::LogError("uiwindow not exist!");
    return origin;
}

bool IsScriptWindow(const engine::SceneObject& window) {
    return window.Get<ViewBaseLua>() != nullptr;
}

void LogClick(const std::string& path) {
    if (!Const::INIT_REQUEST_OVER) return;
    LogManager::CBLog(CB_LOG_TYPE::OTHER, "click_button:" + path);
    engine::CrashService::Get().LogWarning("click_button:" + path);
}

std::string WithoutBrackets(std::string text) {
    for (size_t open = text.find('['); open != std::string::npos; open = text.find('[', open)) {
        size_t close = text.find(']', open);
        if (close == std::string::npos) break;
        text.erase(open, close - open + 1);
    }
    return text;
}

}  // namespace

std::string FormParam::ParamValue() const {
    if (auto* input = Owner().Get<engine::UIInput>()) return input->Value();
    return UiUtil::GetLabel(&GetTransform());
}

void OnClickHandle::OnClick() {
    if (IsEnabled() && trigger == Click) Handle();
}

void OnClickHandle::OnPress(bool pressed) {
    if (IsEnabled() && trigger == (pressed ? Press : Release)) Handle();
}

void OnClickHandle::Handle() {
    Transform& widget = GetTransform();
    Origin origin = WalkToWindow(widget, Table{{"button", &widget}}, false);
    if (!origin.window) return;
    LogClick(origin.path);
    onHandled.Guarded("OnClickHandle", &widget);
    if (const auto* form = Owner().Get<RewardForm>()) {
        MsgManager::Broadcast("RewardDialog:action_open",
                              Table{{"trans", &widget}, {"reward", form->m_reward}});
        return;
    }
    const std::string key = MsgHelper::Action(origin.plugin, "action_" + widget.Name());
    ClickPreAction();
    if (IsScriptWindow(origin.window->Owner()) || origin.window->Name().ends_with(SCENE_END))
        ClickCallback(WithoutBrackets(key), &widget, delay, style);
    else
        MsgManager::Broadcast(key, std::move(origin.payload));
}

void OnPressHandle::OnPress(bool pressed) {
    if (!IsEnabled()) return;
    Transform& widget = GetTransform();
    Origin origin = WalkToWindow(widget, Table{{"button", &widget}}, true);
    if (!origin.window) return;
    LogClick(origin.path);
    const std::string key = MsgHelper::Action(origin.plugin, "action_press_" + widget.Name());
    if (IsScriptWindow(origin.window->Owner()))
        PressAction(WithoutBrackets(key), &widget, pressed);
    else
        MsgManager::Broadcast(key, std::move(origin.payload));
}

void OnDragHandle::OnDrag(engine::Vector2 delta) {
    Transform& widget = GetTransform();
    Origin origin = WalkToWindow(widget, Table{{"button", &widget}, {"delta", delta}}, true);
    if (!origin.window) return;
    const std::string key = MsgHelper::Action(origin.plugin, "action_drag_" + widget.Name());
    MsgManager::Broadcast(key, std::move(origin.payload));
    DragAction(WithoutBrackets(key), &widget, delta);
}

}  // namespace game
