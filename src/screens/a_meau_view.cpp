/*
 * Draws the back-end menu and checks which environments this build may enter. Its view_ methods
 * answer the controller's actions of the same name, taking their data from the map or from the
 * shared settings that the action has just changed. During the version check the menu is hidden,
 * until the install list has answered, the attempts are used up or the pointer has rested on a
 * certain button; EndCheck then brings it back. The static _select_type remembers the environment
 * last chosen, so that a later opening can hide the others.
 */
#include "screens/a_meau_view.h"

#include <algorithm>
#include <filesystem>

#include "core/bus/msg_manager.h"
#include "core/files/data_paths.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "core/settings/build_settings.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/text/numbers.h"
#include "core/text/time_text.h"
#include "devtools/auto_test.h"
#include "devtools/overlays.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/web_request.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "resources/res_mgr.h"
#include "screens/install_list.h"
#include "ui/api/ui_util.h"

namespace game {
namespace {

using engine::Table;
using engine::Time;
using engine::Transform;

// What stands for each environment, and what its build is called on the install server.
struct Environment {
    BACKSTAGE_SELECT_TYPE type;
    const char* object;
    const char* name;
};
// Both view_open and the version check go through this table. The alpha, beta and gamma variants
// of dev have no row, as they are entered with the dev button.
constexpr Environment kEnvironments[] = {{BACKSTAGE_SELECT_TYPE::dev, "dev_root", "dev"},
                                         {BACKSTAGE_SELECT_TYPE::test, "test_use_btn", "test"},
                                         {BACKSTAGE_SELECT_TYPE::num, "num_use_btn", "op"},
                                         {BACKSTAGE_SELECT_TYPE::prod, "prod_use_btn", "prod"}};

constexpr const char* kNormalAccount = "当前走正常账号流程";
constexpr const char* kNewAccount = "当前使用新账号";

std::string QuickLoginKey() {
    return std::to_string(ConfigUtil::GetIntField(ConfigType::QUICK_LOGIN_KEY));
}

// At most one decimal, and no 0 that says nothing: 4, 2.4, .5
std::string Short(double number) {
    // 4.0 becomes "4.0" and then "4"; 0.5 becomes ".5". The tail goes first, so a number that
    // rounds to 0.0 loses both parts and leaves an empty text.
    std::string result = Util::FixedToString(number, 1);
    if (result.ends_with(".0")) result.resize(result.size() - 2);
    if (result.starts_with("0")) result.erase(0, 1);
    return result;
}

// The overlay is added to "Game" when it is first shown and afterwards only enabled or disabled.
// Hiding one that was never shown creates nothing.
template <class T>
void SwitchOverlay(bool shown) {
    engine::SceneObject* game = engine::Scene::Find("Game");
    if (!game) return Debuger::LogError("no object \"Game\" for the overlays");
    T* overlay = game->Get<T>();
    if (!overlay && shown) overlay = game->Add<T>();
    if (overlay) overlay->SetEnabled(shown);
}

// Null when no touch is held, so a finger that has been lifted no longer counts as resting on the
// object it last hit.
const engine::SceneObject* Hovered() {
    return engine::UICamera::HoldsTouch() ? engine::UICamera::lastHit.object.Get() : nullptr;
}

}  // namespace

// This and the helpers below do nothing when the object is absent, so callers needn't test for it.
void AMeauView::Show(const char* name, bool shown) const {
    if (Transform* object = Find(name)) Util::SetActiveSelf(object, shown);
}

void AMeauView::Write(const char* name, const std::string& text) const {
    if (Transform* object = Find(name)) UiUtil::SetLabel(object, text);
}

void AMeauView::Type(const char* input, const std::string& text) const {
    Transform* object = Find(input);
    if (auto* field = object ? object->Owner().Get<engine::UIInput>() : nullptr) field->SetValue(text);
}

void AMeauView::Tick(const char* check_box, bool ticked) const {
    Transform* object = Find(check_box);
    if (auto* toggle = object ? object->Owner().Get<engine::UIToggle>() : nullptr) toggle->SetValue(ticked);
}

// A missing object or toggle counts as not ticked.
bool AMeauView::IsTicked(const char* check_box) const {
    const Transform* object = Find(check_box);
    const auto* toggle = object ? object->Owner().Get<engine::UIToggle>() : nullptr;
    return toggle && toggle->Value();
}

void AMeauView::view_init(const Table&) {
    m_play_tween = Owner().Get<engine::UIPlayTween>();
    if (m_play_tween) m_play_tween->tweenTarget = &Owner();
    SetDepthAboveBasic(91);
    std::error_code ignored;
    // The error_code overload keeps a failed removal from throwing; a file that isn't there is no
    // error at all.
    std::filesystem::remove(Util::GetPersistentDataPath() + "qiv_config.json", ignored);
}

engine::Step AMeauView::view_open(Table) {
    Type("login_uid_input", QuickLoginKey());
    Type("rate_input", std::to_string(Const::FrameRate));
    Tick("show_doc_id_checkbox", Const::ShowDocId);
    Util::SetActive(&Owner(), true);
    if (m_play_tween) m_play_tween->Play(true);
    ShowAccount();
    Write("build_time", "Build Time ：" + Util::SecToYMDHMS(Const::BUILD_VERSION_TIME()));
    SetProfileInfo();
    // Without a test id there is nothing to record or replay for, so both buttons are hidden.
    for (const char* button : {"recording_results_btn", "recording_perform_btn"})
        Show(button, !AutoTest::GetTestId().empty());
    // Matches the controller, which has just reset its own list state and platform to closed and
    // Base.
    ShowPlatformMenu(false);
    Write("dev_type_root", "base");
    // Before any choice, or with a type that has no row, nothing is hidden. Without this test
    // every button would differ from _select_type and vanish.
    const bool is_chosen = std::any_of(std::begin(kEnvironments), std::end(kEnvironments),
                                       [](const Environment& e) { return e.type == _select_type; });
    for (const Environment& environment : kEnvironments)
        if (is_chosen && environment.type != _select_type) Show(environment.object, false);
    co_return;
}

engine::Step AMeauView::view_close(Table) {
    // With a tween the window plays its closing motion; without one it is switched off at once.
    if (m_play_tween) {
        m_play_tween->Play(false);
    } else {
        Debuger::LogError("-----------view_close");
        Owner().SetActive(false);
    }
    co_return;
}

void AMeauView::ShowAccount() const {
    std::string text = kNormalAccount;
    // The order decides: a replaced account wins over a quick login, and the normal text remains
    // when neither is set.
    if (ConfigUtil::GetBoolField(ConfigType::IsAccountReplaced))
        text = kNewAccount;
    else if (ConfigUtil::GetBoolField(ConfigType::USE_QUICK_LOGIN))
        text = "当前使用UID ：" + QuickLoginKey();
    Write("load_status_info_lb", text);
}

void AMeauView::SetProfileInfo() {
    const auto facts = engine::Device::Facts();
    // The low profile is asked for first, then the medium one; whatever is neither is shown as
    // high.
    const char* level = ResMgr::IsLowProfileDevice()      ? "低端机"
                        : ResMgr::IsMediumProfileDevice() ? "中端机"
                                                          : "高端机";
    // A frequency of 2400 reads 2.4GHz and a memory of 4000 reads 4GB. Graphics memory is divided
    // by 1024 instead, so 512 reads .5GB.
    Write("profile_lb", "CPU:" + Short(facts->processor_frequency / 1000.0) +
                            "GHz  RAM:" + Short(facts->system_memory / 1000.0) +
                            "GB  Graphics:" + Short(facts->graphics_memory / 1024.0) + "GB  " + level);
    Write("did_lb", "GID:" + Util::GetDeviceId());
    // Boxes and overlays are cleared together, so that each opening starts with both in the same
    // state.
    for (const char* check_box : {"fps_checkbox", "luamemory_checkbox", "netstatus_checkbox"})
        Tick(check_box, false);
    SetShowFPS(false);
    SetShowLuaMemory(false);
    SetShowNetStatus(false);
}

void AMeauView::SetShowFPS(bool shown) {
    SwitchOverlay<ShowFPS>(shown);
}
void AMeauView::SetShowLuaMemory(bool shown) {
    SwitchOverlay<ShowLuaMemory>(shown);
}
void AMeauView::SetShowNetStatus(bool shown) {
    SwitchOverlay<ShowNetwork>(shown);
}

void AMeauView::view_dev_platform_btn(const Table& map) {
    ShowPlatformMenu(map.Get<bool>("show_meau"));
}

void AMeauView::ShowPlatformMenu(bool is_shown) {
    Show("select_platform_meau", is_shown);
    // The button is turned half round about its x axis while the list is closed and stands upright
    // while it is open.
    if (Transform* button = Find("dev_platform_btn"))
        button->SetLocalAngles({is_shown ? 0.0f : 180.0f, 0, 0});
}

void AMeauView::ShowPlatform(const Table& map) {
    Write("dev_type_root", map.Get<std::string>("cur_type"));
}

// The controller renders this only after it has accepted and stored a new UID, so the key read
// here is the new one.
void AMeauView::view_set_uid_btn(const Table&) {
    Write("load_status_info_lb", "当前使用UID ：" + QuickLoginKey());
}

void AMeauView::view_clear_uid_btn(const Table&) {
    // The key has been set to 0 by now, so the input shows "0".
    Type("login_uid_input", QuickLoginKey());
    Write("load_status_info_lb", kNormalAccount);
}

void AMeauView::view_new_account_btn(const Table&) {
    Write("load_status_info_lb", kNewAccount);
}

engine::Step AMeauView::GetAndSendNotiToken() {
    co_return;
}

// Used both by the check when it lets the player in and by the long press that cuts the waiting
// short.
void AMeauView::EndCheck() const {
    Show("btn_meau", true);
    Show("init_check_root", false);
}

// Ends in one of three ways. A list that allows this build some environment shows their buttons
// and opens the menu. An error, or a list with no environment for it, leaves the menu hidden and a
// text asking for a new download. If no attempt is answered in time, the menu opens with its
// buttons as they were.
engine::Step AMeauView::view_check_version(Table map) {
    Write("lbl_person_env", "");
    // In the editor no list is fetched and the menu is left as it is.
    if (is_editor) {
        Show("init_check_root", false);
        co_return;
    }
    Show("btn_meau", false);
    Show("init_check_root", true);
    const Table nothing;
    // Sent before the waiting starts, because it leads to view_check_force_enter, which must watch
    // for the long press while the requests run.
    MsgManager::Broadcast("AMeau:action_check_force_enter", nothing);

    constexpr int kAttempts = 3;
    for (int attempt = 1; attempt <= kAttempts; ++attempt) {
        const engine::WebRequest request(Const::Setting(setting::kInstallListPage));
        // The first second is always waited out; then as many more as there were attempts.
        const double begin = Time::RealSinceStart();
        // Unanswered attempts wait about 2, 3 and 4 seconds. The limit is worked out anew on each
        // pass, so an answer after 1.4 seconds ends the loop at the next step of 0.2 seconds. The
        // dots run from 1 to 6 and start again: 6 % 6 + 1 is 1.
        for (size_t dots = 1; Time::RealSinceStart() <= begin + (request.IsDone() ? 1 : 1 + attempt);
             dots = dots % 6 + 1) {
            Write("init_check_desc", "正在确认版本信息" + std::string(dots, '.'));
            co_await engine::Seconds{0.2};
        }
        // Too late: the next attempt makes a new request, and after the third the loop runs out
        // into EndCheck.
        if (!request.IsDone()) continue;
        // Only a missing answer is tried again; a reported error ends the check at once.
        if (request.Error()) {
            Write("init_check_desc",
                  "无法确认版本信息,请点击[下载新版本]"
                  "\n如果网页正常打开，请联系Orrik解决问题，否则联系Tamsel\n" +
                      *request.Error());
            co_return;
        }
        // The second value is true on every platform but Android, the third when the configuration
        // asks for a person version.
        const InstallList::Build build{Const::BUILD_VERSION_TIME(),
                                       engine::Device::Facts()->platform != engine::PlatformKind::Android,
                                       map["is_person_version"].Or(false)};
        const auto environments = InstallList::Environments(request.Text(), build);
        if (environments.empty()) {
            Write("init_check_desc", "此版本无法进入任何环境\n请点击[下载新版本]下载可用版本");
            co_return;
        }
        // Sets every button anew, showing the allowed ones and hiding the rest, whatever view_open
        // left behind.
        for (const Environment& environment : kEnvironments)
            Show(environment.object, environments.contains(environment.name));
        break;
    }
    EndCheck();
}

// Lets a tester skip the version check by holding the pointer on the UID button. It is looked at
// twice, 3 seconds apart, and must be on the button both times; what happens between isn't seen.
engine::Step AMeauView::view_check_force_enter(Table) {
    const Transform* button = Find("set_uid_btn");
    // The button may be destroyed during a wait, so the reference is tested again after each one.
    // No button means no loop.
    const engine::Ref<engine::SceneObject> trigger(button ? &button->Owner() : nullptr);
    while (trigger) {
        // Every pass must wait here at least once, or the continue below would spin without ever
        // giving the frame back.
        co_await engine::EndOfFrame{};
        if (!trigger || Hovered() != trigger.Get()) continue;
        co_await engine::Seconds{3};
        if (!trigger || Hovered() != trigger.Get()) continue;
        EndCheck();
        co_return;
    }
}

// Binds the view's method names. The check box entries read the box at the moment of the call, and
// the four environment entries only record the choice for the next view_open.
void Describe(engine::Class<AMeauView>& c) {
    c.Base<WindowBaseView>()
        .Method("view_check_version", &AMeauView::view_check_version)
        .Method("view_check_force_enter", &AMeauView::view_check_force_enter)
        .Method("view_dev_platform_btn", &AMeauView::view_dev_platform_btn)
        .Method("view_set_uid_btn", &AMeauView::view_set_uid_btn)
        .Method("view_clear_uid_btn", &AMeauView::view_clear_uid_btn)
        .Method("view_new_account_btn", &AMeauView::view_new_account_btn)
        .Method("view_get_token_btn", &AMeauView::view_get_token_btn)
        .Method("view_fps_checkbox",
                [](AMeauView& view) { AMeauView::SetShowFPS(view.IsTicked("fps_checkbox")); })
        .Method("view_luamemory_checkbox",
                [](AMeauView& view) { AMeauView::SetShowLuaMemory(view.IsTicked("luamemory_checkbox")); })
        .Method("view_netstatus_checkbox",
                [](AMeauView& view) { AMeauView::SetShowNetStatus(view.IsTicked("netstatus_checkbox")); })
        .Method("view_dev_use_btn", [](AMeauView&) { AMeauView::_select_type = BACKSTAGE_SELECT_TYPE::dev; })
        .Method("view_test_use_btn",
                [](AMeauView&) { AMeauView::_select_type = BACKSTAGE_SELECT_TYPE::test; })
        .Method("view_num_use_btn", [](AMeauView&) { AMeauView::_select_type = BACKSTAGE_SELECT_TYPE::num; })
        .Method("view_prod_use_btn",
                [](AMeauView&) { AMeauView::_select_type = BACKSTAGE_SELECT_TYPE::prod; });
    // One method serves all four, since the controller has already put the chosen platform's name
    // into the map.
    for (const char* name : {"view_base_btn", "view_alpha_btn", "view_beta_btn", "view_gamma_btn"})
        c.Method(name, &AMeauView::ShowPlatform);
}

}  // namespace game
