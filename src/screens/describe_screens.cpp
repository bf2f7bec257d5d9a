/*
 * Makes the window classes and their methods known to the engine by text, so that a message key or
 * a rendered action can find them. Each Describe names the base of one class and the methods it
 * adds, and DescribeScreens runs them together. The compiler doesn't compare a text with the
 * method beside it, so a renamed method needs its text changed here and in the keys that use it.
 */
#include "screens/describe_screens.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "screens/a_meau_ctl.h"
#include "screens/a_meau_view.h"
#include "screens/account_login_pop_ctl.h"
#include "screens/account_login_pop_view.h"
#include "screens/error_ctl.h"
#include "screens/error_view.h"
#include "screens/loading_ctl.h"
#include "screens/loading_view.h"

namespace game {

using engine::Class;

void Describe(Class<LoadingCtl>& c) {
    c.Base<WindowBaseCtl>()
        .Static("Init", &LoadingCtl::Init)
        .Method("action_check_progress", &LoadingCtl::action_check_progress)
        .Method("action_anim_event", &LoadingCtl::action_anim_event)
        .Method("action_error_commit", &LoadingCtl::action_error_commit);
}

void Describe(Class<LoadingView>& c) {
    c.Base<WindowBaseView>()
        .Method("view_check_progress", &LoadingView::view_check_progress)
        .Method("PlayLogoEffect", &LoadingView::PlayLogoEffect)
        .Method("PlayLoadingEffect", &LoadingView::PlayLoadingEffect)
        .Method("Sample", &LoadingView::Sample);
}

// Init is static and so is listed with Static. The two disk-full handlers are missing on purpose
// of the same kind: Init hands them to MsgManager as function pointers, which needs no name.
void Describe(Class<ErrorCtl>& c) {
    c.Base<WindowBaseCtl>()
        .Static("Init", &ErrorCtl::Init)
        .Method("action_center_btn", &ErrorCtl::action_center_btn)
        .Method("action_left_btn", &ErrorCtl::action_left_btn)
        .Method("action_right_btn", &ErrorCtl::action_right_btn)
        .Method("action_close_btn", &ErrorCtl::action_close_btn)
        .Method("action_err_reload", &ErrorCtl::action_err_reload);
}

// This view only overrides methods of its base, so it has no names of its own to add.
void Describe(Class<ErrorView>& c) {
    c.Base<WindowBaseView>();
}

// The boxes that this class opens send keys such as AccountLoginPop:action_new_game_btn_callback,
// whose last part is a name from this list. action_open and action_close are overrides and are
// left to the base.
void Describe(Class<AccountLoginPopCtl>& c) {
    c.Base<WindowBaseCtl>()
        .Method("action_can_login_btn", &AccountLoginPopCtl::action_can_login_btn)
        .Method("action_can_submit_btn", &AccountLoginPopCtl::action_can_submit_btn)
        .Method("action_new_game_btn", &AccountLoginPopCtl::action_new_game_btn)
        .Method("action_new_game_btn_callback", &AccountLoginPopCtl::action_new_game_btn_callback)
        .Method("action_help_btn", &AccountLoginPopCtl::action_help_btn)
        .Method("action_help_btn_callback", &AccountLoginPopCtl::action_help_btn_callback)
        .Method("action_account_management_btn", &AccountLoginPopCtl::action_account_management_btn)
        .Method("action_update_email", &AccountLoginPopCtl::action_update_email)
        .Method("action_checkbox_choose_small", &AccountLoginPopCtl::action_checkbox_choose_small)
        .Method("action_forget_btn", &AccountLoginPopCtl::action_forget_btn)
        .Method("action_can_submit_callback", &AccountLoginPopCtl::action_can_submit_callback)
        .Method("action_close_btn", &AccountLoginPopCtl::action_close_btn);
}

// Each of these pairs with the action of the same ending: view_forget_btn belongs to
// action_forget_btn. The input watchers are hooked up through member pointers and need no entry.
void Describe(Class<AccountLoginPopView>& c) {
    c.Base<WindowBaseView>()
        .Method("view_forget_btn", &AccountLoginPopView::view_forget_btn)
        .Method("view_can_submit_callback", &AccountLoginPopView::view_can_submit_callback)
        .Method("view_close_btn", &AccountLoginPopView::view_close_btn);
}

// A new window class needs both a Describe and a place in this list.
void DescribeScreens() {
    engine::DescribeAll<LoadingCtl, LoadingView, ErrorCtl, ErrorView, AccountLoginPopCtl, AccountLoginPopView,
                        AMeauCtl, AMeauView>();
}

}  // namespace game
