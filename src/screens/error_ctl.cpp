/*
 * Runs the message box: action_open turns the caller's table into parameters for the view and
 * keeps a message key for each button, and a tap goes through Press, which closes the box and then
 * sends the key. m_about tags the box, so that TakeBack can close it once its message has lapsed.
 * A table tagged kBoot is also kept in m_boot_question, and SwitchedOff opens it again after
 * another box has taken its place. m_is_open tells an open box from one that is fading out.
 */
#include "screens/error_ctl.h"

#include "core/account/login_model.h"
#include "core/bus/msg_manager.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/scene_object.h"
#include "platform/system/dispatcher.h"
#include "resources/asset_update_manager.h"
#include "ui/windows/window_manager.h"

namespace game {

using engine::Table;

// Returned by reference, so a caller can put in another quit_game. The disk-full button calls
// whatever stands there at the time of the tap.
ErrorCtl::FromAbove& ErrorCtl::HandedIn() {
    static FromAbove s_handed_in;
    return s_handed_in;
}

void ErrorCtl::Init() {
    MsgManager::AddListener("system:action_disk_full",
                            Messenger::Callback(&ErrorCtl::action_handle_disk_full));
    MsgManager::AddListener("system:action_disk_full_call_back",
                            Messenger::TableCallback(&ErrorCtl::action_disk_full_call_back));
}

// The tag kBoot makes the question return if another box replaces it. Without has_close_btn the
// view shows off_tab, which leaves the one button that quits.
void ErrorCtl::action_handle_disk_full() {
    AssetUpdateManager::SetDiskFull();
    MsgManager::Broadcast(
        "Error:action_open",
        Table{{"content", LoginModel::GetAccountErrLabel(static_cast<int32_t>(ERR_CODE::DISK_OVERLOAD))},
              {"about", kBoot},
              {"ok_callback", "system:action_disk_full_call_back"}});
}

void ErrorCtl::action_disk_full_call_back(const Table&) {
    HandedIn().quit_game();
}

// Closes nothing itself, as Press has done that before action_center_btn calls it. It only logs,
// and only for 30000 to 39999 with both ends included.
void ErrorCtl::CloseWindow(int32_t err_code) {
    if (err_code >= 30000 && err_code <= 39999) Debuger::LogError("CloseWindow");
}

void ErrorCtl::TakeBack(const std::string& about) {
    const engine::Transform* box = WindowManager::GetPluginTrans("Error", false);
    const auto* control = box ? box->Owner().Get<ErrorCtl>() : nullptr;
    // action_close_btn gives Press no key, so a box that is taken back answers none of its
    // callbacks.
    if (control && control->m_about == about) MsgManager::Announce("Error:action_close_btn", Table());
}

// Only once the other box has faded out, so that a second tap doesn't answer the question that comes back.
void ErrorCtl::SwitchedOff() {
    // Closing the question's own box has reset m_boot_question, so only a box that took its place
    // gets past this line.
    if (m_is_open || !m_boot_question) return;
    engine::Dispatcher::Post([self = engine::Ref<ErrorCtl>(this)] {
        if (self && !self->m_is_open && self->m_boot_question)
            MsgManager::Announce("Error:action_open", Table(*self->m_boot_question));
    });
}

engine::Step ErrorCtl::action_open(Table map) {
    // Set before the first wait, so that a reopening posted by SwitchedOff finds the box taken and
    // gives way.
    m_is_open = true;
    if (map["about"].Or<std::string>("") == kBoot) m_boot_question = map;
    co_await WindowBaseCtl::action_open(map);
    ClearParam(map);
    if (!Owner().IsActiveSelf()) Util::SetActive(&Owner(), true);
    m_err_code = map["err_code"].Or<int32_t>(0);
    m_about = map["about"].Or<std::string>("");

    AddParam(map, "left_lb", map["left_btn_lb"]);
    AddParam(map, "right_lb", map["right_btn_lb"]);
    AddParam(map, "center_lb", map["center_btn_lb"]);
    AddParam(map, "button_num", map["button_num"].Or<int32_t>(1));
    AddParam(map, "err_desc", map["content"].As<std::string>());
    for (const char* name : {"err_title", "has_close_btn"})
        if (map.Has(name)) AddParam(map, name, map[name]);

    // All three are set at each opening, so no button keeps the key of the box before.
    m_ok_callback = map.Get<Key>("ok_callback");
    m_left_call_back = map.Get<Key>("left_callback");
    m_right_call_back = map.Get<Key>("right_callback");
    ShowContent(true);
    RenderView(map);
    co_await engine::NextFrame{};
}

void ErrorCtl::TreeSwitchedOn() {
    // action_open has already marked this box as open and shows the content itself.
    if (m_is_open) return;
    ShowContent(false);
    // One that is opened at the end of a frame is filled at the end of the next.
    engine::Dispatcher::Post([self = engine::Ref<ErrorCtl>(this)] {
        engine::Dispatcher::Post([self] {
            if (self) self->ShowContent(true);
        });
    });
}

void ErrorCtl::ShowContent(bool shown) {
    Util::SetActiveSelf(Util::GetTrans(&GetTransform(), "error_root"), shown);
}

engine::Step ErrorCtl::action_close(Table map) {
    // A second finger on a box that fades out already only closes it.
    m_ok_callback = m_left_call_back = m_right_call_back = std::nullopt;
    m_err_code = 0;
    // Only its own box settles the question; closing another one keeps it for SwitchedOff. The
    // test must come before m_about is cleared.
    if (m_about == kBoot) m_boot_question.reset();
    m_about.clear();
    m_is_open = false;
    ClearParam(map);
    RenderView(map);
    co_await engine::NextFrame{};
}

// The box begins to close before the button's key is sent: its receiver may open the next box.
void ErrorCtl::Press(const Table& map, const Key& callback) {
    // A copy, because callback refers to a member such as m_ok_callback, which action_close
    // empties before the key is sent.
    const Key key = callback;
    ClearParam(map);
    MsgManager::Announce("Error:action_close", Table());
    if (key) MsgManager::Broadcast(*key, Table());
}

engine::Step ErrorCtl::action_center_btn(Table map) {
    // Both values are read before Press, since closing the box clears them.
    const bool only_closes = !m_ok_callback;
    const int32_t err_code = m_err_code;
    Press(map, m_ok_callback);
    if (only_closes && err_code != 0) CloseWindow(err_code);
    co_return;
}

engine::Step ErrorCtl::action_left_btn(Table map) {
    Press(map, m_left_call_back);
    co_return;
}

engine::Step ErrorCtl::action_right_btn(Table map) {
    Press(map, m_right_call_back);
    co_return;
}

engine::Step ErrorCtl::action_close_btn(Table map) {
    Press(map, std::nullopt);
    co_return;
}

engine::Step ErrorCtl::action_err_reload(Table) {
    MsgManager::Broadcast("system:reload");
    co_return;
}

}  // namespace game
