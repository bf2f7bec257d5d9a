/*
 * Shows the sign-in window as one of two pages, login or forgotten password, and unlocks the send
 * button of a page once its fields hold text. view_init collects the tabs and hooks up the input
 * fields, and has to run before view_open, which writes the labels, sets the depth and shows the
 * page given by page_state. After that a change in a field runs a watcher, which reads the current
 * page and switches the button's tab. The watchers only look for empty fields; AccountLoginPopCtl
 * checks the form of an email or password.
 */
#include "screens/account_login_pop_view.h"

#include "core/account/login_model.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_input.h"
#include "screens/account_login_pop_ctl.h"
#include "ui/api/ui_util.h"

namespace game {
namespace {

using engine::Table;
using engine::Transform;

// The id of a text and the path, from the window's root, of the label that shows it.
struct Label {
    int32_t text;
    const char* path;
};

// One id may serve several labels. 62015, for example, is written on both the enabled and the
// disabled login button, since each tab has a label of its own.
constexpr Label kLabels[] = {
    {62017, "login_page/pop_window_frame/title_lb"},
    {62017, "login_page/pop_window_frame/new_game_btn/new_game_lb"},
    {62006, "login_page/pop_window_frame/login_info_root/email_input_root/email_desc_lb"},
    {62008, "login_page/pop_window_frame/login_info_root/password_input_root/password_desc_lb"},
    {62016, "login_page/pop_window_frame/login_info_root/forget_btn/forget_lb"},
    {62016, "forget_page/pop_window_frame/window_title_desc"},
    {62015,
     "login_page/pop_window_frame/login_info_root/login_tab_group/can_login_tab_status/can_login_btn/"
     "login_lb"},
    {62015, "login_page/pop_window_frame/login_info_root/login_tab_group/cant_login_tab_status/login_lb"},
    {62018, "login_page/pop_window_frame/help_btn/help_lb"},
    {62053,
     "forget_page/pop_window_frame/forget_info_root/submit_tab_group/can_submit_tab_status/can_submit_btn/"
     "submit_lb"},
    {62053,
     "forget_page/pop_window_frame/forget_info_root/submit_tab_group/cant_submit_tab_status/submit_lb"},
    {62051, "forget_page/pop_window_frame/forget_info_root/forget_desc_lb"},
};

}  // namespace

void AccountLoginPopView::view_init(const Table&) {
    m_play_tween = Owner().Get<engine::UIPlayTween>();
    // The tween moves the whole window, so that Play(false) in view_close is enough to close it.
    if (m_play_tween) m_play_tween->tweenTarget = &Owner();
    // Tabs are picked by these names later on, so an object renamed in the scene must be renamed
    // here and in the SetTab calls. A name that isn't found is skipped.
    auto fill = [this](TabGroup& group, std::initializer_list<const char*> names) {
        for (const char* name : names)
            if (Transform* tab = Find(name)) group.AddTab(tab);
    };
    fill(m_account_login_tab_group, {"login_page", "forget_page"});
    fill(m_login_tab_group, {"can_login_tab_status", "cant_login_tab_status"});
    fill(m_submit_tab_group, {"can_submit_tab_status", "cant_submit_tab_status"});

    // Both forms have a field called email_input, so it is looked up inside its form. By its bare
    // name the two couldn't be told apart.
    auto watch = [this](const char* form, const char* input, void (AccountLoginPopView::*watcher)()) {
        Transform* found = Util::GetTrans(Find(form), input);
        auto* field = found ? found->Owner().Get<engine::UIInput>() : nullptr;
        if (field) field->onChange.Set(engine::Function<void()>(this, watcher));
    };
    watch("login_info_root", "email_input", &AccountLoginPopView::LoginInputChanged);
    watch("login_info_root", "password_input", &AccountLoginPopView::LoginInputChanged);
    watch("forget_info_root", "email_input", &AccountLoginPopView::ForgetInputChanged);
}

engine::Step AccountLoginPopView::view_open(Table map) {
    for (const Label& label : kLabels) {
        const std::string text = LoginModel::GetLoginAccountLabel(label.text);
        // An empty text isn't written, and the label keeps what it showed before.
        if (!text.empty()) UiUtil::SetLabel(GetTransform().Find(label.path), text);
    }
    m_email_input.clear();
    m_password_input.clear();
    const auto page_state = map.Get<int32_t>("page_state");
    if (page_state == LOGIN_PAGE_TYPE)
        SetDepthAboveBasic(100);
    else
        SetWindowDepth(0);
    // A page_state that is neither of the two gets depth 0 from above and leaves the page as it
    // was.
    if (page_state == LOGIN_PAGE_TYPE)
        ShowLoginPage();
    else if (page_state == FORGET_PAGE_TYPE)
        ShowForgetPage();
    co_return;
}

engine::Step AccountLoginPopView::view_close(Table) {
    // Without a tween nothing else here would hide the window, so it is switched off at once.
    if (m_play_tween)
        m_play_tween->Play(false);
    else
        Owner().SetActive(false);
    co_return;
}

// Does nothing for null or for an object without a UIInput, so callers can pass the result of a
// lookup unchecked.
void AccountLoginPopView::SetInput(Transform* input, const std::string& text) {
    if (auto* field = input ? input->Owner().Get<engine::UIInput>() : nullptr) field->SetValue(text);
}

void AccountLoginPopView::ShowLoginPage() {
    m_account_login_tab_group.SetTab("login_page");
    // TypedText searches below this page. If it didn't follow the tab, a watcher would read the
    // email_input of the other page.
    m_curr_page_trans = Find("login_page");
    Transform* form = Find("login_info_root");
    SetInput(Util::GetTrans(form, "email_input"), ConfigUtil::GetStringField(ConfigType::AccountUsername));
    SetInput(Util::GetTrans(form, "password_input"), {});
    // The password has just been emptied, so the button starts out locked even when a stored email
    // was filled in.
    m_login_tab_group.SetTab("cant_login_tab_status");
}

void AccountLoginPopView::ShowForgetPage() {
    m_account_login_tab_group.SetTab("forget_page");
    m_curr_page_trans = Find("forget_page");
    SetInput(Util::GetTrans(Find("forget_info_root"), "email_input"), {});
    m_submit_tab_group.SetTab("cant_submit_tab_status");
}

// Reads the label inside the field, not the UIInput. It gives an empty text when no page has been
// shown yet or the field isn't found, which the watchers take as nothing typed, and so the button
// stays locked.
std::string AccountLoginPopView::TypedText(std::string_view input) const {
    Transform* field = m_curr_page_trans ? Util::GetTrans(m_curr_page_trans.Get(), input) : nullptr;
    return field ? UiUtil::GetLabel(field->Find("input_lb")) : std::string();
}

void AccountLoginPopView::LoginInputChanged() {
    m_email_input = TypedText("email_input");
    m_password_input = TypedText("password_input");
    m_login_tab_group.SetTab(m_email_input.empty() || m_password_input.empty() ? "cant_login_tab_status"
                                                                               : "can_login_tab_status");
}

// m_email_input serves both pages and holds the text from the watcher that ran last.
void AccountLoginPopView::ForgetInputChanged() {
    m_email_input = TypedText("email_input");
    m_submit_tab_group.SetTab(m_email_input.empty() ? "cant_submit_tab_status" : "can_submit_tab_status");
}

}  // namespace game
