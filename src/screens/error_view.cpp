/*
 * Draws the message box from the parameters that ErrorCtl prepares: title, text, close button and
 * answer buttons. view_init finds the tween and fills the tab group, and has to run before
 * view_open uses them.
 */
#include "screens/error_view.h"

#include "core/account/login_model.h"
#include "core/settings/const.h"
#include "platform/engine/scene_object.h"
#include "ui/api/ui_util.h"

namespace game {

using engine::Table;
using engine::Transform;

void ErrorView::view_init(const Table&) {
    if (Transform* tabs = Find("close_btn_tab_root"))
        for (const char* name : {"on_tab", "off_tab"})
            if (Transform* tab = tabs->Find(name)) m_close_tab_group.AddTab(tab);
    m_play_tween = Owner().Get<engine::UIPlayTween>();
    // One above the 100 of the login page, so that a login error lies over the form.
    SetDepthAboveBasic(101);
}

engine::Step ErrorView::view_open(Table map) {
    Util::SetActive(&Owner(), true);
    if (m_play_tween) m_play_tween->Play(true);
    Transform* info = Find("info_root");
    if (map.Has("err_title") && info)
        UiUtil::SetLabel(info->Find("title_lb"), map.Get<std::string>("err_title"));
    m_close_tab_group.SetTab(map["has_close_btn"].Or<bool>(false) ? "on_tab" : "off_tab");
    UiUtil::SetLabel(Find("error_desc"), map.Get<std::string>("err_desc"));

    const auto button_num = map.Get<int32_t>("button_num");
    auto show = [this](const char* name, bool shown) {
        if (Transform* group = Find(name)) Util::SetActive(group, shown);
    };
    show("one_button_tab", button_num == 1);
    // 0 shows neither group and 1 the single button; any other number shows the pair, so 3 looks
    // like 2.
    show("two_button_tab", button_num != 0 && button_num != 1);
    if (button_num == 1) {
        const auto text = map.Get<std::string>("center_lb");
        // The default is written out, as the label could otherwise still show the text of an
        // earlier box.
        UiUtil::SetLabel(Find("center_btn"), text.empty() ? LoginModel::GetLoginAccountLabel(62031) : text);
    } else if (button_num != 0) {
        for (const char* side : {"left", "right"}) {
            const auto text = map.Get<std::string>(std::string(side) + "_lb");
            // Left and right have no default: an empty text leaves the label as it is.
            if (!text.empty()) UiUtil::SetLabel(Find(std::string(side) + "_btn"), text);
        }
    }
    co_await engine::NextFrame{};
}

engine::Step ErrorView::view_close(Table) {
    if (m_play_tween) m_play_tween->Play(false);
    co_await engine::NextFrame{};
}

}  // namespace game
