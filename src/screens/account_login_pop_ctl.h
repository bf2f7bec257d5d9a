#pragma once

#include <cstdint>
#include <string>

#include "net/net_req.h"
#include "platform/engine/last_asked.h"
#include "ui/windows/window_base_ctl.h"

namespace game {

enum ACCOUNT_PAGE_TYPE : int32_t { LOGIN_PAGE_TYPE, FORGET_PAGE_TYPE };

// The window in which a player signs in with an e-mail account, asks for a new password, or gives the account
// up for a new game.
class AccountLoginPopCtl : public WindowBaseCtl {
  public:
    engine::Step action_open(engine::Table map) override;
    engine::Step action_close(engine::Table map) override;
    engine::Step action_can_login_btn(engine::Table map);
    engine::Step action_can_submit_btn(engine::Table map);
    engine::Step action_new_game_btn(engine::Table map);
    engine::Step action_new_game_btn_callback(engine::Table map);
    engine::Step action_help_btn(engine::Table map);
    engine::Step action_help_btn_callback(engine::Table map);
    engine::Step action_account_management_btn(engine::Table map);
    engine::Step action_update_email(engine::Table map);
    engine::Step action_checkbox_choose_small(engine::Table map);
    // These only tell the view: back to the login page, or on to the forgotten password.
    engine::Step action_forget_btn(engine::Table map);
    engine::Step action_can_submit_callback(engine::Table map);
    engine::Step action_close_btn(engine::Table map);

    static bool IsEmail(const std::string& text);
    static bool IsPassword(const std::string& text);

  private:
    // Opens a box and gives false when something is wrong.
    static bool CheckEmail(const std::string& email);
    static bool CheckPassword(const std::string& password);
    // Sends nothing while an equal request is pending.
    NetReqPtr Send(const struct AccountRequest& request);

    int32_t m_page_state = LOGIN_PAGE_TYPE;
    NetReqPtr m_sent;
    engine::LastAsked m_login, m_reset;
};

}  // namespace game
