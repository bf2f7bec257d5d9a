#pragma once

#include <cstdint>
#include <string>

#include "core/bus/session.h"
#include "platform/engine/last_asked.h"
#include "ui/windows/window_base_ctl.h"

namespace game {

// How far the start has come.
enum class LoadingStage { Preparing, Connecting, Updating, Entering };

// The loading screen. It runs the second half of the start, from the connection to the logged-in player:
//
//   "init" request → content packages → base files → logo → scripts → login → the window closes
class LoadingCtl : public WindowBaseCtl {
  public:
    // Makes "system:game_load" open the window.
    static void Init();
    static void LoadMainScenFinish();
    static LoadingStage Stage() { return s_stage; }

    engine::Step action_init(engine::Table map) override;
    engine::Step action_open(engine::Table map) override;
    engine::Step action_close(engine::Table map) override;
    // Moves the bar from one value to another while the base files come.
    engine::Step action_check_progress(engine::Table map);
    engine::Step action_anim_event(engine::Table map);
    engine::Step action_error_commit(engine::Table map);

  private:
    void ShowProgress(const engine::Table& map, float progress, float max_progress, float rate);
    void StartDownloadWindow(float min_progress, float max_progress);
    void SetErrorWindow(int32_t err_code);
    void DestroyLogin();
    engine::Step CheckZuroAccountReplace();

    bool m_is_animation_finish = false;
    engine::LastAsked m_download;
    engine::LastAsked m_start;
    bool m_download_finish = false;
    static inline SessionVariable<LoadingStage> s_stage{LoadingStage::Preparing};
};

}  // namespace game
