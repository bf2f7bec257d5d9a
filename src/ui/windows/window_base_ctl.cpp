/*
 * Runs the steps in the life of a client window and passes several of them on to the view through
 * RenderView. action_init has to come first, because it stores the plugin name that action_open
 * logs and action_refresh_adv_window sends.
 */
#include "ui/windows/window_base_ctl.h"

#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "platform/engine/class.h"
#include "platform/engine/scene_object.h"
#include "platform/services/crash_service.h"
#include "platform/toolkit/ui_play_tween.h"
#include "ui/windows/window_names.h"

namespace game {

using engine::Table;

engine::Step WindowBaseCtl::action_init(Table map) {
    m_cur_plugin = Without(Class().Name(), "Ctl");
    RenderView(map);
    co_await engine::NextFrame{};
}

engine::Step WindowBaseCtl::action_uninit(Table map) {
    Debuger::LogWarning(Name() + " action_uninit.");
    RenderView(map);
    co_return;
}

engine::Step WindowBaseCtl::action_open(Table map) {
    LogManager::CBLog(CB_LOG_TYPE::OTHER, "window_open:" + m_cur_plugin);
    engine::CrashService::Get().LogWarning("window_open:" + m_cur_plugin);
    // Otherwise a window that is still fading out would be hidden at the end of the fade, and this step with
    // it.
    if (auto* fade = Owner().Get<engine::UIPlayTween>()) fade->Play(true);
    // Added just when the caller sent it, since view_open tests for the key before it reads the
    // value.
    if (map.Has("top")) AddParam(map, "top", map.Get<bool>("top"));
    co_await engine::EndOfFrame{};
}

engine::Step WindowBaseCtl::action_close(Table) {
    co_await engine::NextFrame{};
}

engine::Step WindowBaseCtl::action_gem_btn(Table map) {
    RenderView(map);
    co_return;
}

engine::Step WindowBaseCtl::action_adv_click_btn(Table) {
    co_return;
}

engine::Step WindowBaseCtl::action__d_adv_item(Table) {
    co_return;
}

engine::Step WindowBaseCtl::action_refresh_adv_window(Table map) {
    // view_refresh_adv_window reads the name from this table, so it must be added before
    // rendering.
    AddParam(map, "cur_plugin", m_cur_plugin);
    RenderView(map);
    co_return;
}

}  // namespace game
