#pragma once

#include <cstdint>

#include "core/settings/url_replace_model.h"
#include "ui/windows/window_base_ctl.h"

namespace engine {
template <class T>
class Class;
}

namespace game {

// The first screen of a development build: which back end to play against, and as whom. Choosing a back end
// starts the game. Release builds know no such window.
class AMeauCtl : public WindowBaseCtl {
  public:
    enum DEV_PLATFORM_TYPE : int32_t { Base, alpha, beta, gamma };

    // The build's configuration may choose at once.
    engine::Step action_open(engine::Table map) override;
    engine::Step action_close(engine::Table map) override;
    engine::Step action_check_version(engine::Table map);

    engine::Step action_dev_use_btn(engine::Table map);
    // Sets the back end, starts the game and closes the menu.
    engine::Step Enter(BACKSTAGE_SELECT_TYPE environment, engine::Table map);
    engine::Step CheckAutoTest(engine::Table map);

    engine::Step action_dev_platform_btn(engine::Table map);
    engine::Step ChoosePlatform(DEV_PLATFORM_TYPE platform, engine::Table map);

    engine::Step action_set_rate_btn(engine::Table map);
    engine::Step action_set_uid_btn(engine::Table map);
    engine::Step action_clear_uid_btn(engine::Table map);
    engine::Step action_new_account_btn(engine::Table map);
    engine::Step action_show_doc_id_checkbox(engine::Table map);
    engine::Step action_download_btn(engine::Table map);
    engine::Step action_recording_results_btn(engine::Table map);
    engine::Step action_recording_perform_btn(engine::Table map);
    // For steps that take effect in the view only.
    engine::Step Render(engine::Table map);

  private:
    bool m_show_select_meau = false;
    DEV_PLATFORM_TYPE cur_type = Base;
};

void Describe(engine::Class<AMeauCtl>& c);

}  // namespace game
