/*
 * Runs the boot from the opened window to the logged-in player as one coroutine, action_open,
 * which waits by polling flags between its stages. It hands downloads to AssetUpdateManager and
 * broadcasts a message that starts action_check_progress; that second coroutine draws the bar and
 * sets m_download_finish, for which action_open waits. Two tickets, m_start and m_download, tell a
 * coroutine whether a newer run has taken its place. A failed init request or an account change
 * ends the current run, and the boot begins again through action_error_commit. s_stage decides
 * whether the standstill message may offer that restart.
 */
#include "screens/loading_ctl.h"

#include <algorithm>
#include <utility>

#include "audio_fx/sound_manager.h"
#include "core/account/account_login_model.h"
#include "core/account/account_util.h"
#include "core/account/login_model.h"
#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/scene/scene_graph.h"
#include "core/scripts/lua_manager.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/settings/device_identity.h"
#include "core/settings/url_replace_model.h"
#include "core/text/numbers.h"
#include "net/monitor_log_manager.h"
#include "net/net_selection.h"
#include "net/net_socket_protocol.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/system/random.h"
#include "resources/asset_update_client.h"
#include "resources/asset_update_manager.h"
#include "resources/svr_meta_manager.h"
#include "screens/error_ctl.h"
#include "services/analytics/mat_stat.h"
#include "services/proxy_deep_link_manager.h"
#include "services/purchases/iap_manager.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

using engine::RealSeconds;
using engine::Table;

constexpr float TIME_LIMIT = 1;  // seconds that the logo animation may take
// Upper ends of the bar's stretches: 0.2 for opening, 0.3 for the init request, 0.4 for the
// packages, 0.5 for the base files. They must rise, as the view doesn't move the bar back.
constexpr float stage_1_rate = 0.2f, stage_2_rate = 0.3f, stage_3_rate = 0.4f, stage_4_rate = 0.5f;
constexpr int32_t kProgressText = 62079;
constexpr int kDamaged = 1;  // the exit status
constexpr const char* kStandstill = "standstill";
constexpr int kPatience = 600;  // looks at a download that stands still: half a minute

void Log(const char* text) {
    LogManager::CBLog(CB_LOG_TYPE::LOADING, text, {}, true, true);
}

float Now() {
    return static_cast<float>(engine::Time::RealSinceStart());
}

std::string Megabytes(int64_t bytes) {
    return Util::FixedToString(static_cast<double>(bytes) / 1024 / 1024, 2) + "MB";
}

// Transfers retry by themselves for as long as it takes; this tells the player why nothing moves. Until
// scripts run, the button restarts the boot and so asks the server again: the files it named first may be
// gone.
void TellOfStandstill() {
    const engine::Transform* box = WindowManager::GetPluginTrans("Error", false);
    if (box && box->Owner().IsActive()) return;  // it may report a failure
    Table message{{"content", LoginModel::GetAccountErrLabel(NetReq::kNetError)}, {"about", kStandstill}};
    if (LoadingCtl::Stage() != LoadingStage::Entering)
        message.Set("ok_callback", "Loading:action_error_commit");
    MsgManager::Broadcast("Error:action_open", message);
}

// The line that was fastest when it was last measured, or the configured server.
void ChooseServer(std::string& host, int32_t& port) {
    if (Const::NET_SELECTION_OPEN) {
        std::string region = ZRCountryCode::GetCountryCode().value_or("");
        NetSelectionMgr::Init(region.empty() ? "default" : region);
    }
    NetSocketProtocol::ChooseFirstServer(host, port);
}

NetReqPtr InitRequest() {
    JSONObject param(JSONObject::Type::OBJECT);
    param.AddField("rid", JSONObject(AccountUtil::AccountRid()));
    // E-mail and password are texts whatever they look like: a hash may be all digits.
    param.AddField("email", JSONObject::StringJson(AccountUtil::AccountEmail()));
    param.AddField("passwd", JSONObject::StringJson(AccountUtil::AccountPassword()));
    param.AddField("thid", JSONObject(std::string()));
    param.AddField("new_game_flag", JSONObject(AccountLoginModel::AccountNewGame ? 1 : 0));
    param.AddField("acc_uid", JSONObject(AccountLoginModel::AccUid));
    param.AddField("new_sid", JSONObject(AccountLoginModel::NewAccountSid));
    param.AddField("province_id", JSONObject(AccountLoginModel::NewAccountPid));

    auto request = std::make_shared<NetReq>("init", static_cast<int>(PackageType::CLIENT__LOGIN_REQ), 1);
    request->m_time_out = 30;
    request->AddJsonParam(param.ToString());
    return request;
}

// Without this window the game can't start, nor say so in a window.
void OpenOrEnd(const Table& message) {
    // A window that has its component was already reached by the message and is left alone. One
    // found only by the second lookup gets action_open run directly. Without window or component
    // the game quits.
    const std::string kWindow = "Loading";
    const engine::Transform* window = WindowManager::GetPluginTrans(kWindow, false);
    if (window && window->Owner().Get<LoadingCtl>()) return;
    std::string why;
    if (!window) {
        // Collects the error lines that the engine logs during the second lookup, for the message
        // at the end. The tap writes to the local why by reference, so it has to be removed before
        // this function returns.
        const int tap = engine::Log::AddTap([&](engine::LogLevel level, std::string_view line) {
            if (level >= engine::LogLevel::Error) why.append("\n  ").append(line);
        });
        window = WindowManager::GetPluginTrans(kWindow, true);
        engine::Log::RemoveTap(tap);
    }
    if (auto* controller = window ? window->Owner().Get<LoadingCtl>() : nullptr) {
        // A script has renamed the window or taken its name, so the message didn't reach it.
        Util::SetActive(&controller->Owner(), true);
        controller->Run(controller->action_execute(Table{{"action", "action_open"}, {"param", message}}));
        return;
    }
    if (window) why = "\n  it has no component LoadingCtl";
    engine::Log::Write(engine::LogLevel::Exception,
                       "The game can't start: its loading window is damaged." + why);
    engine::Loop::Quit(kDamaged);
}

}  // namespace

void LoadingCtl::Init() {
    MsgManager::AddListener("system:game_load", "Loading:action_open", true);
    // Heard after the window has been asked to open.
    MsgManager::AddListener("system:game_load", Messenger::TableCallback(&OpenOrEnd));
}

void LoadingCtl::LoadMainScenFinish() {
    Const::IS_IN_GAME = true;
}

engine::Step LoadingCtl::action_init(Table map) {
    co_await WindowBaseCtl::action_init(map);
}

// The view shows progress plus rate times the seconds passed, capped at max_progress. From 0 to
// 0.2 at a rate of 0.04 the bar takes 5 seconds, then stands until the next call.
void LoadingCtl::ShowProgress(const Table& map, float progress, float max_progress, float rate) {
    AddParam(map, "progress", progress);
    AddParam(map, "max_progress", max_progress);
    AddParam(map, "rate", rate);
    RenderView(map);
}

void LoadingCtl::StartDownloadWindow(float min_progress, float max_progress) {
    // Cleared before the message goes out: after the packages the flag is still true, and the wait
    // for the base files would otherwise end at once.
    m_download_finish = false;
    MsgManager::Broadcast("Loading:action_check_progress", Table{{"cur_min_progress", min_progress},
                                                                 {"cur_max_progress", max_progress},
                                                                 {"lb_id", kProgressText}});
}

// A restart doesn't cancel the older run, which goes on until it next checks is_newest and shares
// all members with the new one. Code added behind a wait must check the ticket before it changes
// anything.
engine::Step LoadingCtl::action_open(Table map) {
    const engine::LastAsked::Ticket is_newest = m_start.Ask();  // when the boot restarts, the older run stops
    s_stage = LoadingStage::Preparing;
    AssetUpdateManager::Init();
    Const::SetAppID();
    MonitorLogManager::Instance()->Init();
    m_is_animation_finish = false;
    const float start_time = Now();
    MATStat::TrackDailyFirstOpen();
    Const::IS_IN_GAME = false;
    ShowProgress(map, 0, stage_1_rate, 0.04f);
    Log("loading_open");
    SoundManager::SetSoundSwitch(ConfigUtil::GetBoolField(ConfigType::MusicOn),
                                 ConfigUtil::GetBoolField(ConfigType::SoundOn));
    SoundManager::PlayBG("BGM_Loading", 0);
    UrlReplaceModel::StartReplaceUrl();

    std::string host;
    int32_t port = 0;
    ChooseServer(host, port);
    Log("check_account");
    s_stage = LoadingStage::Connecting;
    NetSocketProtocol::Connect(host, port);
    if (AccountUtil::IsAccountReplace()) {
        // The sequence starts again once there is another account.
        Run(CheckZuroAccountReplace());
        co_return;
    }

    const NetReqPtr request = InitRequest();
    NetSocketProtocol::AddRequest(request);
    ShowProgress(map, stage_1_rate, stage_2_rate, 0.04f);
    Log("send_init_request");
    while (!request->IsDone())
        co_await engine::EndOfFrame{};
    // A replaced run leaves before it looks at the result, or its failure would put an error
    // window in front of the newer run.
    if (!is_newest) co_return;
    if (request->m_err_code != 0) {
        LogManager::CBLog(CB_LOG_TYPE::OTHER,
                          "[LoadingTrack]Load Init error:" + std::to_string(request->m_err_code), {}, true,
                          false);
        Debuger::LogError("[loading]init failed");
        SetErrorWindow(request->m_err_code);
        co_return;
    }
    ConfigUtil::ModifyField(ConfigType::AccUid, JSONObject(0));
    Const::INIT_REQUEST_OVER = true;

    s_stage = LoadingStage::Updating;
    AssetUpdateManager::UpdateInterval = 15;
    // The wait can end for three reasons: a newer run, a finished download or new meta data. The
    // code behind each wait has to find out which one it was, in that order of importance.
    const auto is_waiting = [&] { return is_newest && !m_download_finish && !SvrMetaManager::HasNewMeta(); };
    do {
        // The packages that the server has changed.
        AssetUpdateManager::LoadMeta();
        StartDownloadWindow(stage_2_rate, stage_3_rate);
        while (is_waiting())
            co_await RealSeconds{0.05};
        if (!is_newest) co_return;
        // In a do-while loop, continue jumps to the condition. That asks the same question again,
        // so the loop starts over with LoadMeta instead of leaving.
        if (SvrMetaManager::HasNewMeta()) continue;

        // The files that must be there before the game starts.
        AssetUpdateManager::InitDownLoadSize();
        AssetUpdateManager::UpdatePkgVersion();
        Debuger::LogError("check begin time = " + std::to_string(Now()));
        AssetUpdateManager::CheckBaseFile({});
        StartDownloadWindow(stage_3_rate, stage_4_rate);
        // The second for the logo is counted from the start of the boot, not from here. If the
        // init request and the packages have already used it up, there is no extra wait.
        while (!m_is_animation_finish && Now() - start_time < TIME_LIMIT)
            co_await RealSeconds{0.05};
        while (is_waiting())
            co_await RealSeconds{0.05};
        if (!is_newest) co_return;
        // Again if a new version was published meanwhile: the old files may be gone from the server.
    } while (SvrMetaManager::HasNewMeta());

    AssetUpdateManager::InitDownLoadSize();
    Log("download_resource");
    s_stage = LoadingStage::Entering;
    ErrorCtl::TakeBack(kStandstill);  // its button would restart the boot
    IapManager::Init();
    AccountLoginModel::Init();
    if (engine::SceneObject* game = engine::Scene::Find("Game"))
        game->GetOrAdd<LuaManager>();
    else
        Debuger::LogError("no object \"Game\" for the scripts");
    LoginModel::IsFinishedLogin = false;  // before the call: scripts may have the player in at once
    // Only a positive frame_step turns the replay on. Clock and seed are set before MainInit, so
    // that the scripts' first use of time and random numbers already follows them.
    if (const auto facts = engine::Device::Facts(); facts->frame_step > 0) {
        engine::Time::StartReplay(facts->frame_step);
        engine::Random::Seed(static_cast<uint64_t>(facts->random_seed));
    }
    LuaManager::CallGlobal("MainInit");
    while (!LoginModel::IsFinishedLogin)
        co_await engine::EndOfFrame{};
    if (!is_newest) co_return;

    AssetUpdateManager::UpdateInterval = 200;
    AssetUpdateClient::SetSaveDiskCout(2);
    if (engine::ScriptState* state = Manager::GameLua()) state->CollectGarbage();
    co_await RealSeconds{0.05};

    BinDatabase::SetLoginOver(true);
    // A version that came during the login: pushed, so that it is still queued, or with a reply.
    SvrMetaManager::UpdateMeta();
    SvrMetaManager::ReloadIfAsked();
    NetSocketProtocol::HeartBeatStart();
    ProxyDeepLinkManager::OnGameLoadFinished();
    co_await RealSeconds{0.05};
    // A replaced run must not go on to DestroyLogin, which would remove the window that the newer
    // run is using.
    if (!is_newest) co_return;

    DestroyLogin();
    Log("loading_close");
}

engine::Step LoadingCtl::action_check_progress(Table map) {
    const float min_progress = map.Get<float>("cur_min_progress"),
                max_progress = map.Get<float>("cur_max_progress");
    const std::string label = LoginModel::GetLoginAccountLabel(map.Get<int32_t>("lb_id"));
    const engine::LastAsked::Ticket ticket = m_download.Ask();
    // Nothing to load, so the bar goes to the upper end. The ticket is checked after the wait, so
    // that a replaced call can't report a newer download as finished.
    if (AssetUpdateManager::IsFinishedBaseUpdate()) {
        ShowProgress(map, max_progress, max_progress, 0.04f);
        co_await RealSeconds{0.05};
        if (ticket) m_download_finish = true;
        co_return;
    }
    int64_t loaded = 0, before = 0;
    int still = 0;
    for (bool finished = false; !finished;) {
        int64_t now = 0, total = 0;
        AssetUpdateManager::GetUpdateProgress(now, total);
        // The highest count so far, but at most the total: after 80 of 100, a count of 60 still
        // shows 80; if the total falls to 50, it shows 50.
        loaded = std::min(std::max(loaded, now), total);
        // By the bytes received, not by the bar: a transfer that has begun anew is behind what the bar shows.
        const int64_t received = AssetUpdateManager::GetNewSize();
        // exchange stores the new count and returns the old one, so counts of 100, 150, 150 give
        // 0, 0, 1. A count that drops adds a look too, and growth is then measured from the lower
        // value.
        still = std::exchange(before, received) < received ? 0 : still + 1;
        // A look takes 0.05 seconds, so 600 make 30 seconds. The message comes again at 1200, 1800
        // and so on while nothing arrives.
        if (still > 0 && still % kPatience == 0) TellOfStandstill();
        if (still == 0) ErrorCtl::TakeBack(kStandstill);
        // A total of 0 counts as complete. Halfway through the stretch from 0.4 to 0.5 the bar
        // stands at 0.45.
        const float part = total > 0 ? static_cast<float>(loaded) / static_cast<float>(total) : 1;
        AddParam(map, "loaded_size", loaded);
        AddParam(map, "total_size", total);
        AddParam(map, "extra_info", "   " + Megabytes(loaded) + "/" + Megabytes(total));
        AddParam(map, "tip_label", label);
        const float value = min_progress + (max_progress - min_progress) * part;
        // Both ends are the same value, so the rate has no effect and the bar doesn't run ahead of
        // the download.
        ShowProgress(map, value, value, 0.001f);
        // Read before the wait but acted on after it. The ticket is checked in between, so a
        // replaced loop leaves without setting the flag for its successor.
        finished = AssetUpdateManager::IsFinishedBaseUpdate();
        co_await RealSeconds{0.05};
        if (!ticket) co_return;  // another download is shown
    }
    ErrorCtl::TakeBack(kStandstill);
    m_download_finish = true;
}

engine::Step LoadingCtl::action_anim_event(Table) {
    m_is_animation_finish = true;
    co_return;
}

// Starts the boot from the top. The new run takes a new ticket, which makes the old one invalid.
engine::Step LoadingCtl::action_error_commit(Table) {
    MsgManager::Broadcast("Loading:action_open", Table());
    co_return;
}

engine::Step LoadingCtl::action_close(Table map) {
    RenderView(map);
    co_return;
}

void LoadingCtl::DestroyLogin() {
    ErrorCtl::TakeBack(kStandstill);
    // The close message goes out while the window still exists, so that its view can release what
    // it holds.
    MsgManager::Announce("Loading:action_close", Table());
    WindowManager::RemoveWindow("Loading_uiwindow");
}

void LoadingCtl::SetErrorWindow(int32_t err_code) {
    // The server wants another account.
    if ((err_code >= 42004 && err_code <= 42007) || AccountUtil::IsAccountReplace()) {
        // Has to come first, since CheckZuroAccountReplace returns at once unless a replacement is
        // pending. Code 42005 comes here; 42008 leads to the error window, unless a replacement is
        // already pending.
        AccountUtil::ReplaceAccount();
        Run(CheckZuroAccountReplace());
        return;
    }
    std::string content = LoginModel::GetAccountErrLabel(err_code);
    if (!Const::IS_RELEASE) content += ", error code:" + std::to_string(err_code);
    MsgManager::Broadcast("Error:action_open", Table{{"content", content},
                                                     {"about", ErrorCtl::kBoot},
                                                     {"ok_callback", "Loading:action_error_commit"}});
}

// Shows the account window and looks once a frame until the replacement is no longer pending, then
// restarts the boot. Where this is started, the current run ends right after.
engine::Step LoadingCtl::CheckZuroAccountReplace() {
    if (!AccountUtil::IsAccountReplace()) co_return;
    MsgManager::Broadcast("AccountLoginPop:action_open", Table{{"page_state", 0}});
    do {
        co_await engine::EndOfFrame{};
    } while (AccountUtil::IsAccountReplace());
    MsgManager::Broadcast("Loading:action_error_commit");
}

}  // namespace game
