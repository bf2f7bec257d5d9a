/*
 * Declares the view of the sign-in window, whose two pages live in one object and are switched by
 * tabs. The view_ methods are run by name when the controller renders an action, while the input
 * fields call the two watchers directly.
 */
#pragma once

#include <string>
#include <string_view>

#include "platform/toolkit/ui_play_tween.h"
#include "ui/widgets/tab_group.h"
#include "ui/windows/window_base_view.h"

namespace game {

class AccountLoginPopView : public WindowBaseView {
  public:
    void view_init(const engine::Table& map) override;
    engine::Step view_open(engine::Table map) override;
    engine::Step view_close(engine::Table map) override;
    void view_forget_btn(const engine::Table& map) { ShowForgetPage(); }
    void view_can_submit_callback(const engine::Table& map) { ShowLoginPage(); }
    void view_close_btn(const engine::Table& map) { ShowLoginPage(); }

    // The buttons can be pressed once there is something to send.
    void LoginInputChanged();
    void ForgetInputChanged();

    static void SetInput(engine::Transform* input, const std::string& text);

  private:
    void ShowLoginPage();
    void ShowForgetPage();
    std::string TypedText(std::string_view input) const;

    engine::Ref<engine::UIPlayTween> m_play_tween;
    // The first group picks the page, the other two the enabled or disabled form of each page's
    // button.
    TabGroup m_account_login_tab_group, m_login_tab_group, m_submit_tab_group;
    std::string m_email_input, m_password_input;
    // The page that TypedText searches, null until one has been shown.
    engine::Ref<engine::Transform> m_curr_page_trans;
};

}  // namespace game
