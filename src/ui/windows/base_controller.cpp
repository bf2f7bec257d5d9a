/*
 * Runs a window's actions by name and lets listeners of the message bus step in before and after.
 * action_execute writes the action's name into the parameter table under ACTION_SYSTEM, and
 * ActionOf reads it there to find the entry of m_action_params that a later call means. The action
 * fills that entry, then Render turns the action's name into that of a view step, and RenderBase
 * runs the step on the object's components.
 */
#include "ui/windows/base_controller.h"

#include "core/bus/msg_manager.h"
#include "core/logs/debuger.h"
#include "platform/engine/scene_object.h"
#include "ui/windows/window_names.h"

namespace game {

using engine::Component;
using engine::Table;
using engine::Value;

engine::Step BaseController::action_execute(Table map) {
    const std::string action = map.Get<std::string>("action");
    Table action_param = map["param"].As<Table>();
    action_param.Set(ACTION_SYSTEM, action);
    if (!action_param.Has("module")) action_param.Set("module", WithoutWindowEnd(Name()));
    m_action_params[action] = Table{{"action_param", action_param}};

    const Value window(Table{{"trans", &GetTransform()}});
    const Value param(action_param);
    const bool opens_or_closes = action == "action_open" || action == "action_close";
    const std::string window_hook = "window_" + action;
    const std::string own_hook = Name() + ":" + action;

    // The result is ignored here: only a listener of the window's own hook can cut the action.
    // Even then both end announcements go out.
    if (opens_or_closes) MsgManager::Announce(window_hook + ":begin", window);
    if (!MsgManager::Announce(own_hook + ":begin", param)) {
        if (!Class().FindMethod(action)) Debuger::LogWarning("no action " + own_hook);
        engine::StepHandle running = StartNamed(action, param);
        // The end of these three is announced at once, while their step may still run.
        if (action != "action_init" && action != "action_uninit" && action != "action_close")
            co_await running;
    }
    if (opens_or_closes) MsgManager::Announce(window_hook + ":end", window);
    MsgManager::Announce(own_hook + ":end", param);
}

std::string BaseController::ActionOf(const Table& param, const char* operation) const {
    if (param.Has(ACTION_SYSTEM)) return param.Get<std::string>(ACTION_SYSTEM);
    Debuger::LogError(std::string(operation) + " ERROR! Do not have action.");
    return {};
}

void BaseController::Render(const Table& param, std::string_view view, const char* operation) {
    const std::string action = ActionOf(param, operation);
    if (action.empty()) return;
    std::string step = action;
    // For "action_open", "view" gives view_open and "preview" gives preview_open. A name without
    // "action" stays as it is.
    if (size_t at = step.find("action"); at != std::string::npos) step.replace(at, 6, view);
    RenderBase(action, step);
}

void BaseController::RenderBase(const std::string& cur_action, const std::string& view) {
    const std::string hook = Name() + ":" + view;
    const Value p(m_action_params[cur_action]);
    if (!MsgManager::Announce(hook + ":begin", p)) {
        const std::vector<Component*> components = Owner().Components();
        // A step may destroy components of the same object, so the loop holds references and tests
        // each one before use.
        for (const engine::Ref<Component>& component :
             std::vector<engine::Ref<Component>>(components.begin(), components.end())) {
            // An exception is logged for its component alone; the remaining ones still run.
            try {
                if (component) component->RunNamed(view, &p);
            } catch (const std::exception& error) {
                Debuger::LogError(std::string(error.what()) + " RenderView ERROR: " + view);
            }
        }
    }
    MsgManager::Announce(hook + ":end", p);
}

void BaseController::AddParam(const Table& param, std::string_view key, Value val) {
    const std::string action = ActionOf(param, "AddParam");
    if (!action.empty()) AddParam(action, key, std::move(val));
}

void BaseController::AddParam(const std::string& action, std::string_view key, Value val) {
    // Creates the table if the action has none yet.
    m_action_params[action].Set(key, std::move(val));
}

void BaseController::SetParam(const Table& param) {
    const std::string action = ActionOf(param, "SetParam");
    // Replaces the whole table, including the action_param entry that action_execute put there.
    if (!action.empty()) m_action_params[action] = param;
}

void BaseController::ClearParam(const Table& param) {
    const std::string action = ActionOf(param, "ClearParam");
    if (!action.empty()) m_action_params[action].Clear();
}

}  // namespace game
