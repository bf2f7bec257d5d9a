#pragma once

#include <string>

#include "ui/windows/base_controller.h"

namespace game {

// Controls a window that is written in the client.
class WindowBaseCtl : public BaseController {
  public:
    engine::Step action_init(engine::Table map) override;
    engine::Step action_uninit(engine::Table map) override;
    // Logs the opening. The derived controller then fills and renders the view.
    engine::Step action_open(engine::Table map) override;
    engine::Step action_close(engine::Table map) override;
    engine::Step action_gem_btn(engine::Table map);
    engine::Step action_adv_click_btn(engine::Table map);
    engine::Step action__d_adv_item(engine::Table map);
    engine::Step action_refresh_adv_window(engine::Table map);

  protected:
    std::string m_cur_plugin;
};

}  // namespace game
