/*
 * Handles the taps in the sign-in window: it checks what was typed, sends a login or reset
 * request, polls it every 0.1 seconds and then closes the window or opens a message box. Both
 * requests go through Send, which keeps the last one in m_sent so that an equal tap can share it
 * while it is pending. m_login and m_reset hand out a ticket for each tap, and a coroutine whose
 * ticket has lapsed leaves the answer to the later one. Boxes are opened by message and carry the
 * key of the action here that their button sends back.
 */
#include "screens/account_login_pop_ctl.h"

#include "core/account/account_login_model.h"
#include "core/account/account_util.h"
#include "core/account/login_model.h"
#include "core/bus/bin_database.h"
#include "core/bus/msg_manager.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "core/settings/build_settings.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "net/net_socket_protocol.h"
#include "platform/services/system_links.h"
#include "platform/system/pattern.h"
#include "platform/system/url_text.h"
#include "screens/account_login_pop_view.h"
#include "screens/error_ctl.h"
#include "services/analytics/firebase_util.h"

namespace game {
namespace {

using engine::RealSeconds;
using engine::Table;

// A letter, mark, digit or connector of any script.
constexpr const char* kEmail = R"(^([a-zA-Z0-9][\w\.\-]*)@(((([\w]+[\-]*[\w]+)|([\w]))\.)+)([a-zA-Z]+)$)";
// Compared with std::string::size(), so it counts bytes: letters that take several bytes reach the
// limit with fewer characters.
constexpr size_t kLongestEmail = 254;
// 6 to 15 characters: abc_12 just passes, abc12 is one too short, and abc-123 fails because of its
// hyphen.
constexpr const char* kPassword = "^[0-9a-zA-Z_]{6,15}$";

// A text that the pattern cannot decide within its limits counts as no match.
bool Matches(const char* expression, const std::string& text) {
    try {
        return engine::Pattern(expression).IsIn(text);
    } catch (const engine::ArgumentError&) {
        return false;
    }
}

std::string Text(int32_t id) {
    return LoginModel::GetLoginAccountLabel(id);
}

void OpenBox(Table box) {
    MsgManager::Broadcast("Error:action_open", std::move(box));
}

constexpr const char* kLogin = "login";

// The tag kLogin lets a later successful login close this box through ErrorCtl::TakeBack.
void ShowError(int32_t err_code) {
    OpenBox(Table{
        {"err_title", Text(124)}, {"content", LoginModel::GetAccountErrLabel(err_code)}, {"about", kLogin}});
}

}  // namespace

// The length is tested first, so the pattern doesn't run on a text that is too long anyway.
bool AccountLoginPopCtl::IsEmail(const std::string& text) {
    return text.size() <= kLongestEmail && Matches(kEmail, text);
}

bool AccountLoginPopCtl::IsPassword(const std::string& text) {
    return Matches(kPassword, text);
}

bool AccountLoginPopCtl::CheckEmail(const std::string& email) {
    if (IsEmail(email)) return true;
    ShowError(static_cast<int32_t>(ERR_CODE::EMAIL_FORMAT_ERR));
    return false;
}

bool AccountLoginPopCtl::CheckPassword(const std::string& password) {
    if (IsPassword(password)) return true;
    ShowError(static_cast<int32_t>(ERR_CODE::PASSWORD_FORMAT_ERR));
    return false;
}

// Gives the request to wait for, either the pending one or a new one. Equal means the same command
// and the same parameters, so a double tap shares one request, while a corrected password sends
// another. Login and reset share the one slot m_sent: a reset sent between two equal logins takes
// the slot, and the second login goes out anew.
NetReqPtr AccountLoginPopCtl::Send(const AccountRequest& request) {
    if (m_sent && !NetSocketProtocol::HasRequestFinish(m_sent->m_seq_num) &&
        m_sent->m_command == request.command && m_sent->GetJsonParam() == request.json)
        return m_sent;
    // Reconnecting would fail the request of an earlier tap.
    if (!NetSocketProtocol::IsConnecting()) NetSocketProtocol::Reconnect();
    // This drops only the member's pointer to the former request. A coroutine that still waits for
    // that one holds a pointer of its own.
    m_sent = std::make_shared<NetReq>(request.command, request.service_type, request.request_type);
    m_sent->AddJsonParam(request.json);
    NetSocketProtocol::AddRequest(m_sent);
    return m_sent;
}

// When the table has no page_state, only the base's step runs: m_page_state keeps its value and
// nothing is rendered from here.
engine::Step AccountLoginPopCtl::action_open(Table map) {
    co_await WindowBaseCtl::action_open(map);
    if (!map.Has("page_state")) co_return;
    m_page_state = map.Get<int32_t>("page_state");
    AddParam(map, "page_state", m_page_state);
    RenderView(map);
}

engine::Step AccountLoginPopCtl::action_close(Table map) {
    RenderView(map);
    co_return;
}

engine::Step AccountLoginPopCtl::action_can_login_btn(Table map) {
    const auto email = map.Get<std::string>("email_input"), password = map.Get<std::string>("password_input");
    // A wrong email ends the check, so two wrong fields still open only one box.
    if (CheckEmail(email) && CheckPassword(password)) {
        // Each tap takes a new ticket, which voids the one before. Two quick taps with the same
        // input thus wait for the same request, but only the later one stores the account or opens
        // a box.
        const engine::LastAsked::Ticket ticket = m_login.Ask();
        const NetReqPtr request = Send(AccountLoginModel::RequestLogin(email, password));
        while (!request->IsDone())
            co_await RealSeconds{0.1};
        if (!ticket) co_return;  // the player has tapped again, perhaps as somebody else
        if (request->m_err_code != 0) {
            Debuger::Log("Login failed");
            // When LoginOver() is true the failure is only logged.
            if (!BinDatabase::LoginOver()) ShowError(request->m_err_code);
        } else {
            // A box left from an earlier failed try would otherwise lie over a login that has
            // worked. Boxes with another tag stay open.
            ErrorCtl::TakeBack(kLogin);
            FirebaseUtil::LogLogin();
            AccountLoginModel::OnLoggedIn();
            // Reached only with error code 0, so an email and password that were refused don't get
            // here.
            AccountUtil::ModifyAccountField(email, password, true);
            MsgManager::Broadcast("AccountLoginPop:action_close", Table());
        }
    }
    // Runs after refused input, a failure and a success alike. Only an outdated tap has left
    // before this.
    RenderView(map);
}

engine::Step AccountLoginPopCtl::action_can_submit_btn(Table map) {
    const auto email = map.Get<std::string>("email_input");
    if (!CheckEmail(email)) co_return;
    const engine::LastAsked::Ticket ticket = m_reset.Ask();
    const NetReqPtr request = Send(AccountLoginModel::RequestForgetPassword(email));
    while (!request->IsDone())
        co_await RealSeconds{0.1};
    if (!ticket) co_return;  // the player has tapped again
    Debuger::Log("error code: " + std::to_string(request->m_err_code));
    if (request->m_err_code != 0) {
        Debuger::Log("Login failed");
        if (!BinDatabase::LoginOver()) ShowError(request->m_err_code);
        co_return;
    }
    Debuger::Log("A reset password link has been sent to your email");
    // No button_num is given, so ErrorCtl takes 1, and without a center_btn_lb the view falls back
    // on text 62031. The button's key leads to action_can_submit_callback, which turns the window
    // back to the login page.
    OpenBox(Table{{"has_close_btn", true},
                  {"err_title", Text(62075)},
                  {"content", Text(62030)},
                  {"ok_callback", "AccountLoginPop:action_can_submit_callback"}});
}

engine::Step AccountLoginPopCtl::action_new_game_btn(Table map) {
    // Only the left button has a callback. The right one and the close button just close the box,
    // and the account stays.
    OpenBox(Table{{"button_num", 2},
                  {"has_close_btn", true},
                  {"err_title", Text(62032)},
                  {"content", Text(62033)},
                  {"left_btn_lb", Text(62034)},
                  {"right_btn_lb", Text(62035)},
                  {"left_callback", "AccountLoginPop:action_new_game_btn_callback"}});
    RenderView(map);
    co_return;
}

// Sent by the left button of the box that action_new_game_btn opens, so the first tap alone gives
// nothing up.
engine::Step AccountLoginPopCtl::action_new_game_btn_callback(Table) {
    AccountUtil::ClearAccount();
    MsgManager::Broadcast("AccountLoginPop:action_close");
    AccountLoginModel::AccountNewGame = true;
    co_return;
}

engine::Step AccountLoginPopCtl::action_help_btn(Table map) {
    OpenBox(Table{{"has_close_btn", true},
                  {"err_title", Text(62001)},
                  {"content", Text(62002)},
                  {"center_btn_lb", Text(62003)},
                  {"ok_callback", "AccountLoginPop:action_help_btn_callback"}});
    RenderView(map);
    co_return;
}

engine::Step AccountLoginPopCtl::action_help_btn_callback(Table) {
    // Subject and body are escaped separately, since a bare & inside a translated text would begin
    // a new field of the link.
    const std::string mail = "mailto:" + engine::EscapeUri(Const::Setting(setting::kSupportMail)) +
                             "?&subject=" + engine::EscapeUriPart(Text(63007)) +
                             "&body=" + engine::EscapeUriPart(Text(62074));
    Debuger::Log("val = " + mail);
    engine::OpenWithSystem(mail);
    co_return;
}

engine::Step AccountLoginPopCtl::action_account_management_btn(Table) {
    MsgManager::Broadcast("AccountManagementPop:action_open", Table());
    co_return;
}

// Writes into the input fields directly, by their paths from the window's root. The password is
// emptied, so that one typed for the former email doesn't stay beside the new one.
engine::Step AccountLoginPopCtl::action_update_email(Table map) {
    const std::string form = "login_page/pop_window_frame/login_info_root/";
    AccountLoginPopView::SetInput(GetTransform().Find(form + "email_input_root/email_input"),
                                  map.Get<std::string>("email"));
    AccountLoginPopView::SetInput(GetTransform().Find(form + "password_input_root/password_input"), {});
    co_return;
}

// The setting changes with the tap itself and doesn't wait for a login.
engine::Step AccountLoginPopCtl::action_checkbox_choose_small(Table map) {
    AccountUtil::ModifyIsSaveAccount(!AccountUtil::IsSaveAccount());
    RenderView(map);
    co_return;
}

engine::Step AccountLoginPopCtl::action_forget_btn(Table map) {
    RenderView(map);
    co_return;
}

engine::Step AccountLoginPopCtl::action_can_submit_callback(Table map) {
    RenderView(map);
    co_return;
}

engine::Step AccountLoginPopCtl::action_close_btn(Table map) {
    RenderView(map);
    co_return;
}

}  // namespace game
