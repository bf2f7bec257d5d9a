/*
 * Climbs from a touched widget through its parents to the nearest window or scene, gathering names
 * into a path and form values into a payload, which the two other methods then query and log.
 */
#include "ui/input/touch_origin.h"

#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/scene/scene_graph.h"
#include "core/settings/const.h"
#include "platform/services/crash_service.h"
#include "ui/input/form.h"
#include "ui/windows/view_base.h"
#include "ui/windows/window_names.h"

namespace game {

TouchOrigin TouchOrigin::Of(engine::Transform& widget, engine::Table payload, bool logs_replaced) {
    TouchOrigin origin;
    origin.payload = std::move(payload);
    for (engine::Transform* at = &widget; at; at = at->Parent()) {
        const std::string& name = at->Name();
        origin.path = origin.path.empty() ? name : name + "/" + origin.path;
        if (at->Owner().Get<Form>()) {
            std::vector<FormParam*> params;
            Util::GetAllWidget(at, params);
            for (const FormParam* param : params) {
                if (logs_replaced && origin.payload.Has(param->ParamKey()))
                    Debuger::LogError("[FormParam exist].");
                // The value may be a password.
                Debuger::LogWarning(param->ParamKey());
                // Forms are met from the inside out, so the outer value is written last and wins.
                // A key that came with the caller's payload is replaced as well.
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
    // The climb has passed the root: window stays null, while path and payload hold what was
    // gathered.
    Debuger::LogError("uiwindow not exist!");
    return origin;
}

// Needs a window, so it must not be called after a climb that found none.
bool TouchOrigin::IsScriptWindow() const {
    return window->Owner().Get<ViewBaseLua>() != nullptr;
}

void TouchOrigin::Log() const {
    if (!Const::INIT_REQUEST_OVER) return;
    LogManager::CBLog(CB_LOG_TYPE::OTHER, "click_button:" + path);
    engine::CrashService::Get().LogWarning("click_button:" + path);
}

}  // namespace game
