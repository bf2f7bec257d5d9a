/*
 * Handles the actions of the menu that picks a back end, a frame rate and an account before the
 * game loads. Opening either enters the environment named in the build's configuration or starts a
 * version check; from then on each button runs one action. The actions change shared settings
 * (Const, ConfigUtil, AccountLoginModel, UrlReplaceModel) and put what the view needs into the map
 * before they call RenderView, so the order of those two steps matters. All ways into the game
 * meet in Enter.
 */
#include "screens/a_meau_ctl.h"

#include <optional>

#include "core/account/account_login_model.h"
#include "core/bus/msg_manager.h"
#include "core/logs/debuger.h"
#include "core/settings/build_settings.h"
#include "core/settings/config_asset.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "devtools/auto_test.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/loop.h"
#include "platform/services/system_links.h"
#include "platform/system/player_settings.h"
#include "platform/system/read_number.h"

namespace game {
namespace {

using engine::Table;

constexpr const char* kShowDocId = "offline:show_doc_id_checkbox";
// Indexed by DEV_PLATFORM_TYPE, so the order must follow that enum.
constexpr const char* kPlatformNames[] = {"base", "alpha", "beta", "gamma"};

// Accepts one leading plus, so "+45" reads as 45. In "+-5" the plus stays, or the text would turn
// into a valid -5. The result is empty when no number can be read.
std::optional<int32_t> WholeNumber(std::string_view text) {
    if (text.starts_with('+') && text.size() > 1 && text[1] != '-') text.remove_prefix(1);
    return engine::ReadNumber<int32_t>(text);
}

void ShowError(const char* text) {
    MsgManager::Broadcast("Error:action_open", Table{{"content", text}});
}

void StoreShowDocId() {
    engine::PlayerSettings::SetInt(kShowDocId, Const::ShowDocId);
}

}  // namespace

engine::Step AMeauCtl::action_open(Table map) {
    co_await WindowBaseCtl::action_open(map);
    // A stored choice wins over the default in Const; on the first run that default is written
    // down instead.
    if (engine::PlayerSettings::Has(kShowDocId))
        Const::ShowDocId = engine::PlayerSettings::GetInt(kShowDocId) == 1;
    else
        StoreShowDocId();
    // The view opens with the platform list closed and "base" written on it, so both fields must
    // start again from the same state.
    m_show_select_meau = false;
    cur_type = Base;
    RenderView(map);

    // Only "dev", "test" and "op" enter at once, and "op" means the num back end. Every other
    // value, an absent one or "prod" included, leads to the version check and leaves the choice to
    // the player.
    const JSONObject common = LoadConfigAsset("Config/game_config")["common"];
    const std::string environment = common.GetString("ENTER_DEBUG_ENV");
    if (environment == "dev") {
        co_await Enter(BACKSTAGE_SELECT_TYPE::dev, map);
    } else if (environment == "test") {
        co_await Enter(BACKSTAGE_SELECT_TYPE::test, map);
    } else if (environment == "op") {
        co_await Enter(BACKSTAGE_SELECT_TYPE::num, map);
    } else {
        Table param;
        param.Set("is_person_version", common.GetBool("ENV_PERSON_VERSION"));
        // Goes out as a message to this window's own plugin instead of a direct call, so the check
        // runs as an action of its own and is rendered as such.
        MsgManager::Broadcast(MsgHelper::Action(m_cur_plugin, "action_check_version"), param);
    }
}

engine::Step AMeauCtl::action_close(Table map) {
    RenderView(map);
    co_return;
}

engine::Step AMeauCtl::action_check_version(Table map) {
    // An absent flag counts as false, and the view finds it in the map under the same key.
    AddParam(map, "is_person_version", map["is_person_version"].Or(false));
    RenderView(map);
    co_return;
}

engine::Step AMeauCtl::action_dev_use_btn(Table map) {
    // Indexed by cur_type, in the order of DEV_PLATFORM_TYPE: with beta chosen (2), the button
    // enters beta_dev. A new platform needs a row here and a name in kPlatformNames.
    constexpr BACKSTAGE_SELECT_TYPE kOfPlatform[] = {
        BACKSTAGE_SELECT_TYPE::dev, BACKSTAGE_SELECT_TYPE::alpha_dev, BACKSTAGE_SELECT_TYPE::beta_dev,
        BACKSTAGE_SELECT_TYPE::gamma_dev};
    co_await Enter(kOfPlatform[cur_type], map);
}

engine::Step AMeauCtl::Enter(BACKSTAGE_SELECT_TYPE environment, Table map) {
    // Must be set before system:game_load goes out, so that whatever the message starts already
    // sees the chosen back end.
    UrlReplaceModel::BACKSTAGE_SELECT = environment;
    co_await CheckAutoTest(map);
    const Table nothing;
    MsgManager::Broadcast("system:game_load", nothing);
    MsgManager::Broadcast("AMeau:action_close", nothing);
    // Chosen by the build, this is still the opening: to render it would show the menu again.
    if (map["controller_current_action"].As<std::string>() != "action_open") RenderView(map);
}

engine::Step AMeauCtl::CheckAutoTest(Table) {
    co_return;
}

engine::Step AMeauCtl::action_dev_platform_btn(Table map) {
    // The state lives here and the view only draws it: the first press after opening sends true,
    // the second false.
    m_show_select_meau = !m_show_select_meau;
    AddParam(map, "show_meau", m_show_select_meau);
    RenderView(map);
    co_return;
}

engine::Step AMeauCtl::ChoosePlatform(DEV_PLATFORM_TYPE platform, Table map) {
    cur_type = platform;
    // The view writes this text on the platform button as it is, so it has to be in the map before
    // RenderView.
    AddParam(map, "cur_type", kPlatformNames[platform]);
    RenderView(map);
    co_return;
}

engine::Step AMeauCtl::action_set_rate_btn(Table map) {
    // Text that is no whole number ends the action without a message; a number outside the range
    // gets one. Thus "abc" is ignored, "20" shows the error and "45" is applied. Both 30 and 60
    // are allowed.
    const std::optional<int32_t> rate = WholeNumber(map["rate_value_lb"].As<std::string>());
    if (!rate) co_return;
    if (*rate < 30 || *rate > 60) {
        ShowError("帧数输入不合法");
        co_return;
    }
    // Kept besides the loop's own setting because the view fills its input from this value when it
    // opens.
    Const::FrameRate = *rate;
    engine::Loop::SetTargetFrameRate(*rate);
}

engine::Step AMeauCtl::action_set_uid_btn(Table map) {
    const std::optional<int32_t> uid = WholeNumber(map["login_uid_desc"].As<std::string>());
    // An unreadable text and a number below 1 share one message. The test for an unset value comes
    // first, since the later ones read it.
    if (!uid || *uid < 1) {
        ShowError("输入的UID格式不正确(全数字并且大于0，不做其他验证)。");
    } else if (*uid == ConfigUtil::GetIntField(ConfigType::QUICK_LOGIN_KEY)) {
        ShowError("UID没有发生变化");
    } else {
        // The view tests IsAccountReplaced before USE_QUICK_LOGIN, so a flag left on here would
        // hide the UID when the menu next opens. Rendering comes last because the view reads the
        // key back from the configuration.
        ConfigUtil::ModifyField(ConfigType::IsAccountReplaced, false);
        ConfigUtil::ModifyField(ConfigType::USE_QUICK_LOGIN, true);
        ConfigUtil::ModifyField(ConfigType::QUICK_LOGIN_KEY, *uid);
        AccountLoginModel::AccountNewGame = false;
        RenderView(map);
    }
    co_return;
}

// Undoes action_set_uid_btn and action_new_account_btn alike: afterwards neither a quick login nor
// a new account is asked for.
engine::Step AMeauCtl::action_clear_uid_btn(Table map) {
    ConfigUtil::ModifyField(ConfigType::IsAccountReplaced, false);
    ConfigUtil::ModifyField(ConfigType::USE_QUICK_LOGIN, false);
    // Zero is below the smallest UID that can be entered, so after this no input is turned down as
    // unchanged.
    ConfigUtil::ModifyField(ConfigType::QUICK_LOGIN_KEY, 0);
    AccountLoginModel::AccountNewGame = false;
    RenderView(map);
    co_return;
}

engine::Step AMeauCtl::action_new_account_btn(Table map) {
    AccountLoginModel::AccountNewGame = true;
    RenderView(map);
    co_return;
}

engine::Step AMeauCtl::action_show_doc_id_checkbox(Table) {
    // Flips the flag without asking the check box. The two start out alike because the view ticks
    // the box from this flag on opening.
    Const::ShowDocId = !Const::ShowDocId;
    StoreShowDocId();
    co_return;
}

engine::Step AMeauCtl::action_download_btn(Table) {
    const std::string page = Const::Setting(setting::kDownloadPage);
    if (page.empty())
        Debuger::LogWarning("no page to download builds from (download_page)");
    else
        engine::OpenWithSystem(page);
    co_return;
}

engine::Step AMeauCtl::action_recording_results_btn(Table map) {
    // Started without being awaited, so the view is rendered without waiting for the upload to
    // end.
    Run(AutoTest::RequestRecordUpload());
    RenderView(map);
    co_return;
}

engine::Step AMeauCtl::action_recording_perform_btn(Table map) {
    Run(AutoTest::RequestExecuteUpload());
    RenderView(map);
    co_return;
}

// Changes nothing here; it passes the action on to the view, which has a method for each name
// bound to this one.
engine::Step AMeauCtl::Render(Table map) {
    RenderView(map);
    co_return;
}

// Binds action names to methods. Lambdas supply the fixed argument where several buttons share one
// method; the dev button has a method of its own because its target depends on cur_type.
void Describe(engine::Class<AMeauCtl>& c) {
    c.Base<WindowBaseCtl>()
        .Method("action_check_version", &AMeauCtl::action_check_version)
        .Method("action_dev_use_btn", &AMeauCtl::action_dev_use_btn)
        .Method("action_test_use_btn",
                [](AMeauCtl& menu, Table map) { return menu.Enter(BACKSTAGE_SELECT_TYPE::test, map); })
        .Method("action_num_use_btn",
                [](AMeauCtl& menu, Table map) { return menu.Enter(BACKSTAGE_SELECT_TYPE::num, map); })
        .Method("action_prod_use_btn",
                [](AMeauCtl& menu, Table map) { return menu.Enter(BACKSTAGE_SELECT_TYPE::prod, map); })
        .Method("action_dev_platform_btn", &AMeauCtl::action_dev_platform_btn)
        .Method("action_base_btn",
                [](AMeauCtl& menu, Table map) { return menu.ChoosePlatform(AMeauCtl::Base, map); })
        .Method("action_alpha_btn",
                [](AMeauCtl& menu, Table map) { return menu.ChoosePlatform(AMeauCtl::alpha, map); })
        .Method("action_beta_btn",
                [](AMeauCtl& menu, Table map) { return menu.ChoosePlatform(AMeauCtl::beta, map); })
        .Method("action_gamma_btn",
                [](AMeauCtl& menu, Table map) { return menu.ChoosePlatform(AMeauCtl::gamma, map); })
        .Method("action_set_rate_btn", &AMeauCtl::action_set_rate_btn)
        .Method("action_set_uid_btn", &AMeauCtl::action_set_uid_btn)
        .Method("action_clear_uid_btn", &AMeauCtl::action_clear_uid_btn)
        .Method("action_new_account_btn", &AMeauCtl::action_new_account_btn)
        .Method("action_show_doc_id_checkbox", &AMeauCtl::action_show_doc_id_checkbox)
        .Method("action_download_btn", &AMeauCtl::action_download_btn)
        .Method("action_recording_results_btn", &AMeauCtl::action_recording_results_btn)
        .Method("action_recording_perform_btn", &AMeauCtl::action_recording_perform_btn);
    for (const char* name : {"action_check_force_enter", "action_fps_checkbox", "action_netstatus_checkbox",
                             "action_luamemory_checkbox"})
        c.Method(name, &AMeauCtl::Render);
}

}  // namespace game
