#include "screens/describe_screens.h"

#include "platform/engine/scene_object.h"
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

void Describe(Class<ErrorCtl>& c) {
    c.Base<WindowBaseCtl>()
        .Static("Init", &ErrorCtl::Init)
        .Method("action_center_btn", &ErrorCtl::action_center_btn)
        .Method("action_left_btn", &ErrorCtl::action_left_btn)
        .Method("action_right_btn", &ErrorCtl::action_right_btn)
        .Method("action_close_btn", &ErrorCtl::action_close_btn)
        .Method("action_err_reload", &ErrorCtl::action_err_reload);
}

void Describe(Class<ErrorView>& c) {
    c.Base<WindowBaseView>();
}

void DescribeScreens() {
    engine::DescribeAll<LoadingCtl, LoadingView, ErrorCtl, ErrorView>();
}

}  // namespace game
