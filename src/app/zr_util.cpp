/*
 * Gives the game's scripts their set of native functions and holds the code of those that need
 * more than a line or two. Describe fills one class builder in six passes, by subject, and then
 * opens the class to the scripts; many entries only pass the call on to another module. Scripts
 * find the functions by the names written here as text, so a changed name, order of parameters or
 * default breaks scripts without any error from the compiler. ModifyField and PlayAnimatorClip are
 * entered twice and told apart by their parameters. Messages to the rest of the game leave through
 * the message bus, either with a key from the script or with one fixed here.
 */
#include "app/zr_util.h"

#include <malloc.h>

#include <cmath>

#include "app/sdk_start.h"
#include "app/web_pages.h"
#include "core/account/account_login_model.h"
#include "core/account/account_util.h"
#include "core/account/login_model.h"
#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/name_params.h"
#include "core/files/data_paths.h"
#include "core/files/digest.h"
#include "core/files/external_lib.h"
#include "core/json/json_line.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/scene/scene_effects.h"
#include "core/scene/scene_graph.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/settings/device_identity.h"
#include "core/settings/url_replace_model.h"
#include "net/log_util.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/physics.h"
#include "platform/engine/screen.h"
#include "platform/script/script_state.h"
#include "platform/services/crash_service.h"
#include "platform/services/support_service.h"
#include "platform/services/system_links.h"
#include "platform/services/web_view.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/file_reach.h"
#include "platform/system/log.h"
#include "platform/system/pattern.h"
#include "platform/system/read_number.h"
#include "platform/system/url_text.h"
#include "platform/system/utf16.h"
#include "resources/asset_update_manager.h"
#include "resources/res_mgr.h"
#include "services/analytics/adjust_util.h"
#include "services/analytics/firebase_util.h"
#include "services/analytics/flurry_stat.h"
#include "services/analytics/kochava_util.h"
#include "services/notification_util.h"
#include "ui/text/native_edit_box.h"

namespace game {
namespace {

using engine::Log;
using engine::Table;
using engine::Transform;
using engine::Value;

// For messages whose key is fixed in this code. Unlike the two broadcast functions for scripts, it
// does not warn when nobody listens.
bool Tell(std::string_view key, Table payload = {}) {
    return MsgManager::Broadcast(key, std::move(payload));
}

// Null has two causes here: no transform, which is logged, or an object without an animator, which
// is not. Callers need to test only the result.
engine::Animator* AnimatorOf(Transform* trans) {
    if (!trans) Debuger::LogError("GetTrans trans null");
    return trans ? trans->Owner().Get<engine::Animator>() : nullptr;
}

}  // namespace

// Begins the lines that scripts log with the time since the start, so they can be set in order and
// compared.
std::string ZRUtil::LogPre() {
    return Util::FloatText(static_cast<float>(engine::Time::RealSinceStart())) + ">";
}

// The user stands in the upper 32 bits, the counters and a fixed start are added below: user 1
// with sequence 5 and offset 0 gives 4294967296 + 5 + 4000000000 = 8294967301. The sum may carry
// into the upper half, yet two users cannot meet as long as sequence plus offset stays from 0 to
// below 2^32, since each user then has a range of that length.
std::string ZRUtil::GetClientActionId(int64_t user_id, int64_t client_seq, int64_t client_offset) {
    constexpr uint64_t kFirstId = 4'000'000'000;
    // Unsigned, because an overflow then wraps around by rule, where a signed sum would be
    // undefined.
    const uint64_t id = (static_cast<uint64_t>(user_id) << 32) + static_cast<uint64_t>(client_seq) +
                        static_cast<uint64_t>(client_offset) + kFirstId;
    // Back to signed for the text, so an id with its highest bit set is printed with a minus.
    return std::to_string(static_cast<int64_t>(id));
}

namespace {

// Runs a calculation and turns whatever standard exception it throws into one kind of error with
// one beginning of the text, so callers have a single type to catch. The first message is kept at
// the end.
template <class Sum>
std::string NamingMd5Failure(const Sum& sum) {
    try {
        return sum();
    } catch (const std::exception& error) {
        throw engine::InputOutputError(std::string("GetMD5HashFromFile() fail,error:") + error.what());
    }
}

}  // namespace

std::string ZRUtil::GetFileMd5(const std::string& file_name) {
    return NamingMd5Failure([&] {
        // Inside the wrapped part on purpose: a refused read is reported in the same form as a
        // failed one. It stands before the hashing, so a file that may not be read is not opened
        // for it.
        engine::FileReach::CheckRead(file_name);
        return Md5TextOfFile(file_name);
    });
}

// Asks for one piece after another and adds it to the sum, so a large stream need not be in memory
// as a whole. Where the pieces are divided makes no difference to the result.
std::string ZRUtil::GetStreamMd5(const engine::Function<std::string()>& next_piece) {
    return NamingMd5Failure([&] {
        Md5 md5;
        // An empty piece is the sign for the end. A source that gives one in between cuts the sum
        // short, and one that never gives any keeps the loop running.
        for (std::string piece = next_piece(); !piece.empty(); piece = next_piece())
            md5.Add(piece);
        return md5.Text();
    });
}

// Takes out what needs two units in UTF-16, that is, everything beyond U+FFFF: "hi😀" is four units
// and becomes "hi". This is wider and narrower than emoji: rare Chinese characters from the upper
// planes go too, while signs such as ☺ (U+263A) stay.
std::string ZRUtil::FilterEmoji(std::string_view content) {
    std::u16string units = engine::ToUtf16(content);
    std::erase_if(
        units, [](char16_t unit) { return engine::IsHighSurrogate(unit) || engine::IsLowSurrogate(unit); });
    return engine::ToUtf8(units);
}

// Plays the state and sets the trigger of the same name. If there is a transform but no animator,
// a report with the names above it goes to the operation log, so the place in the scene can be
// found.
void ZRUtil::PlayAnimatorClip(Transform* trans, const std::string& name) {
    if (engine::Animator* animator = AnimatorOf(trans)) {
        // SetAnimatorStatus may have switched the animator off, so it is switched on before it is
        // asked to play.
        animator->SetEnabled(true);
        animator->SetTrigger(name);
        return animator->Play(name);
    }
    // AnimatorOf has already logged the missing transform, and there are no names to report.
    if (!trans) return;
    // Enough levels to recognise the place without writing the whole path. For "idle" on Body
    // below Hero the report reads "[bugtracker]idle>Body:Hero:"; it ends earlier if the root is
    // reached.
    constexpr int kNames = 5;
    std::string report = "[bugtracker]" + name + ">";
    for (int i = 0; trans && i < kNames; ++i, trans = trans->Parent())
        report += trans->Name() + ":";
    LogUtil::OperateLog(report);
}

void ZRUtil::ReleaseMemory() {
    // The scripts come first: what their collector frees can then be handed back to the system by
    // malloc_trim. The other way round, that memory would stay with the process until the next
    // call. Before the script host exists only the trimming is done.
    if (engine::ScriptState* state = Manager::GameLua()) state->CollectGarbage();
    malloc_trim(0);
}

void ZRUtil::Quit() {
    Debuger::LogError("Quit Game!");
    // Switched off before the exit, so the handler is no longer at work while the game is being
    // taken down.
    engine::CrashService::Get().SetHandler(false);
    ExportFunction::SafeExit();
}

namespace {

// Logs (the scripts' own lines are never switched off), the script host, hashes and texts.
void DescribeTexts(engine::Class<ZRUtil>& c) {
    // The three take any script value, not only text, as Describe makes the text for the log. They
    // go straight to the engine's log and pass no switch on the way.
    c.Static("Log", [](const Value& log) { Log::Info(ZRUtil::LogPre() + log.Describe()); })
        .Static("LogWarning", [](const Value& log) { Log::Warning(ZRUtil::LogPre() + log.Describe()); })
        .Static("LogError", [](const Value& log) { Log::Error(ZRUtil::LogPre() + log.Describe()); })
        .Static(
            "Assert", [](bool condition, const Value& log) {}, engine::Defaults(nullptr))
        .Static("OperateLog", &LogUtil::OperateLog)
        .Static(
            "CBLog",
            [](const std::string& type, const std::string& log, const std::string& parameters, bool immediate,
               bool only_did) { LogManager::CBLog(type, log, parameters, immediate, only_did); },
            engine::Defaults("", false, false))
        .Static("SetCBLogSendImmediately",
                [](bool immediately) { LogManager::ForceSendImmediately = immediately; })
        .Static("BuglyLog", [](const std::string& text) { engine::CrashService::Get().LogWarning(text); })
        .Static("RecordView", [](const std::string& window,
                                 const std::string& function) { ZRUtil::onRecordView(window, function); })
        .StaticField("onRecordView", &ZRUtil::onRecordView)
        .Static("DoFile",
                [](const std::string& file) {
                    // Before the script host exists the call does nothing, and the script is not
                    // told.
                    if (engine::ScriptState* state = Manager::GameLua()) state->RunFile(file);
                })
        .Static("GetMd5", &Md5Text)
        .Static("GetFileMd5", &ZRUtil::GetFileMd5)
        .Static("GetStreamMd5", &ZRUtil::GetStreamMd5)
        .Static("EncryptString", &ExternalLib::EncryptString)
        .Static("DecryptString", &ExternalLib::DecryptString)
        .Static("RegexIsMatch", [](std::string_view text,
                                   std::string_view regex) { return engine::Pattern(regex).IsIn(text); })
        .Static("StringToUri", &engine::EscapeUri)
        .Static("FilterEmoji", &ZRUtil::FilterEmoji)
        .Static("AddJsonString", &Util::AddJsonString)
        .Static("AddJsonInt", &Util::AddJsonInt)
        .Static("AddJsonLong", &Util::AddJsonLong)
        .Static("AddJsonFloat", &Util::AddJsonFloat)
        .Static("AddJsonBool", &Util::AddJsonBool)
        .Static("GetClientActionId", &ZRUtil::GetClientActionId)
        .Static("GetDragonModelName", [](int id, int stage) {
            // Id 3 at stage 2 gives "dragon_3_2".
            return "dragon_" + std::to_string(id) + "_" + std::to_string(stage);
        });
}

// Scripts may tell what nobody listens to, so the log stays free of it.
void WarnIfUnheard(const std::string& key) {
    // Only a warning: both callers send the message afterwards in any case. It goes to the script
    // host's warnings, with the key, so a mistyped name can be noticed.
    if (!MsgManager::IsHeard(key)) engine::ScriptState::Warn("nobody listens to \"" + key + "\"");
}

// What the scripts tell the bus.
void DescribeMessages(engine::Class<ZRUtil>& c) {
    c.Static("BroadcastMsgToClient",
             [](const std::string& key, const std::string& text) {
                 // The check comes before the sending, so the warning tells who listened at the
                 // moment of the call and not what the receivers changed. The text reaches them
                 // under the name "str".
                 WarnIfUnheard(key);
                 MsgManager::Broadcast(key, Table{{"str", text}});
             })
        .Static("BroadcastMsgToClientWithParam",
                [](const std::string& key, const Value& param) {
                    // Nil is turned away here with an error that names what was expected, before
                    // anything is sent. An empty table is a value and goes through.
                    if (!param) param.BadCast("a table");
                    WarnIfUnheard(key);
                    MsgManager::Broadcast(key, param.As<Table>());
                })
        .Static("SetBroadcastMsgToLuaCbk", &MsgManager::SetMsgToLuaCbk)
        .Static("StartSLGBattle",
                [](const std::string& input) {
                    // The receiver finds the script's text under "battle_input". It is passed on
                    // as it came, without being read here.
                    Tell("SLGBattle:action_start_battle", {{"battle_input", input}});
                })
        .Static("PauseSLGBattle", [] { Tell("SLGBattle:action_pause_battle"); })
        .Static("ResumeSLGBattle", [] { Tell("SLGBattle:action_resume_battle"); })
        .Static("ReplaySLGBattle", [] { Tell("SLGBattle:action_replay_battle"); })
        .Static(
            "EndSLGBattle", [](const std::string& msg_param) { Tell("SLGBattle:action_quit_battle"); },
            engine::Defaults(""))
        .Static("StartDragonFeed",
                [](const std::string& input, const std::string& config) {
                    // The same two fields as for changing the dragon below; only the key tells the
                    // receivers which of the two is meant.
                    Tell("DragonFeed:action_start_feed", {{"input", input}, {"config", config}});
                })
        .Static("ChangeFeedDragon",
                [](const std::string& input, const std::string& config) {
                    Tell("DragonFeed:action_change_feed_dragon", {{"input", input}, {"config", config}});
                })
        .Static("NotifyCardBattleModelClicked",
                [](Transform* trans) {
                    Tell("CardBattle:action_guide_model_clicked", {{"trans", trans}});
                })
        .Static("UpdateLoadingProgress", [](float from, float to) {
            // After the start the loading window is gone. A message would open it again, and nothing would
            // close it.
            if (BinDatabase::LoginOver()) return;
            // The two numbers are the bounds between which the bar is to move, so the scripts give
            // a stretch and not a single value.
            Tell("Loading:action_check_progress",
                 {{"cur_min_progress", from}, {"cur_max_progress", to}, {"lb_id", 62079}});
        });
}

// Settings, account, content.
void DescribeSettings(engine::Class<ZRUtil>& c) {
    c.Static("ModifyField",
             [](const std::string& key, double value) {
                 // Up to 2^53, which is 9007199254740992, a double holds every whole number
                 // exactly. Beyond that, neighbours fall together and a whole value no longer
                 // proves that it is the one meant.
                 constexpr double kExact = 1LL << 53;
                 // The script's number arrives as a double, so 7 has to be recognised as whole to
                 // be stored as an integer, while 7.5 stays as it is. The limit also keeps the
                 // conversion to int64_t in range; infinity and NaN fail it and remain doubles.
                 const bool is_whole = std::fabs(value) <= kExact && value == std::trunc(value);
                 ConfigUtil::ModifyField(
                     key, is_whole ? JSONObject(static_cast<int64_t>(value)) : JSONObject(value));
             })
        .Static("ModifyField",
                [](const std::string& key, const std::string& value) {
                    ConfigUtil::ModifyField(key, JSONObject::StringJson(value));
                })
        .Static("UpdateAccount", &AccountUtil::UpdateAccount)
        .Static("UpdateAccountInfo", &AccountUtil::UpdateAccountInfo)
        .Static("ModifyAccountField",
                [](const std::string& email, const std::string& password) {
                    AccountUtil::ModifyAccountField(email, password, true);
                })
        .Static("SetNewAccountInfo",
                [](bool is_new_account, int32_t sid, int32_t pid) {
                    // Plain static fields without a signal: whoever reads them sees the values of
                    // the last call. Scripts set the three in one call so that the numbers fit the
                    // flag.
                    AccountLoginModel::IsNewAccount = is_new_account;
                    AccountLoginModel::NewAccountSid = sid;
                    AccountLoginModel::NewAccountPid = pid;
                })
        .Static("SetAccountNewGame",
                [](bool is_new_game) { AccountLoginModel::AccountNewGame = is_new_game; })
        .Static("SetAccUid", [](int32_t acc_uid) { AccountLoginModel::AccUid = acc_uid; })
        .Static("UpdateIsFinishedLogin", [] { LoginModel::IsFinishedLogin = true; })
        .Static("GetSystemLanguageId",
                [] { return LoginModel::GetLangId(engine::Device::Facts()->language); })
        .Static("GetCurLanguageString", &Util::GetCurLanguageString)
        .Static("GetVersion", &Const::VersionText)
        .Static("IsAssetDownloaded", &AssetUpdateManager::IsAssetDownloaded, engine::Defaults(false, 0))
        .Static("GetDungeonPreDownloadProgress", &ResMgr::GetPreDownLoadProgress);
}

void DescribeServices(engine::Class<ZRUtil>& c) {
    c.Static("InitSdk", &InitSdk)
        .Static("BuglyInitParam", &BuglyInitParam)
        .Static("TrackMATAction", &TrackMATAction)
        .Static("TrackKochavaEvent", [](const std::string& name,
                                        const std::string& value) { KochavaUtil::TrackAction(name, value); })
        .Static("TrackFaceBookEvent",
                [](const std::string& name, const std::string& value) {
                    // The value comes as text; what cannot be read as a number counts as 0, and
                    // the event is sent all the same.
                    FlurryStat::TrackFacebookEvent(name, engine::ReadNumber<float>(value).value_or(0));
                })
        .Static("TrackAdjustEvent", &AdjustUtil::TrackTokenName)
        .Static("TrackAdjustCastleLvEvent", &AdjustUtil::TrackCastleLevelUpAction)
        .Static(
            "LogFirebaseEvent",
            [](const std::string& name, const Value& parameters) {
                // The parameters may be left out or nil, and then the event goes out by its name
                // alone. An empty table still takes the first way.
                if (parameters)
                    FirebaseUtil::LogEvent(name, parameters.As<Table>());
                else
                    FirebaseUtil::LogEvent(name);
            },
            engine::Defaults(nullptr))
        .Static("ServerNotification",
                [](engine::Function<void(std::string)> callback) {
                    NotificationUtil::ServerNotification(callback);
                })
        .Static("ResetNotification", &NotificationUtil::ResetBadgeNumber)
        .Static("EnabledNotification", [] { return false; })
        .Static("UpdateAIHelpSupportLanguage",
                [](const std::string& language) { engine::SupportService::Get().SetLanguage(language); })
        .Static(
            "GetWebView",
            [](engine::SceneObject* object, Transform* top, Transform* bottom, const std::string& url,
               PageMessage receive, PageFinished complete, const Value& should_close) {
                // The defaults cover the last three parameters, so a script has to give only the
                // object, the two markers and the address. The callbacks are moved on, as nothing
                // here needs them afterwards.
                return GetWebView(object, top, bottom, url, std::move(receive), std::move(complete));
            },
            engine::Defaults(nullptr, nullptr, nullptr))
        .Static("IsSupportWebView", [] { return Util::GetAndroidSdkLevel() > 20; })
        .Static("OpenURL", [](const std::string& url) { engine::OpenWithSystem(url); })
        .Static("OpenUrlByString", &OpenUrlByString)
        .Static("GetMsgParamsByString", &GetMsgParamsByString)
        .Static("SetClipBoard", &engine::Clipboard::SetText)
        .Static("GetClipBoard", &engine::Clipboard::Text);
}

void DescribeDevice(engine::Class<ZRUtil>& c) {
    // GetAdvertiseId is bound to the same function as GetDeviceId, so scripts get the same text
    // from both. The questions about iPhones have fixed answers, which lets scripts ask them
    // without first finding out the system.
    c.Static("GetDeviceId", &Util::GetDeviceId)
        .Static("GetAdvertiseId", &Util::GetDeviceId)
        .Static("GetDevice", &Util::GetDevice)
        .Static("GetOS", &Util::GetOS)
        .Static("IsiPhoneX", [] { return false; })
        .Static("IPhoneXAdaptHeight", [] { return 60; })
        .Static("GetiOSVersion", [] { return 0; })
        .Static("IsHighScreen", &Util::IsHighScreen)
        .Static("GetScreenSafeArea",
                [] {
                    // The whole screen from its corner at 0, 0: scripts that keep to this area
                    // lose nothing to a margin.
                    return engine::Rectangle{0, 0, engine::Screen::Size().x, engine::Screen::Size().y};
                })
        .Static("GetKeyboardHeight", &PluginMsgHandler::KeyboardHeight)
        .Static("SetNativeEditRect",
                [](Transform* trans, Transform* target) {
                    // A missing transform or an object without a native edit box is passed over in
                    // silence, so scripts may call this for fields of either kind.
                    auto* box = trans ? trans->Owner().Get<NativeEditBox>() : nullptr;
                    if (box) box->SetRectNative(target);
                })
        .Static("IsLowProfileDevice", &Util::IsLowProfileDevice)
        .Static("IsMediumProfileDevice", &Util::IsMediumProfileDevice)
        .Static("IsHighProfileDevice", &Util::IsHighProfileDevice)
        .Static("CheckAdCacheCount", &Util::CheckAdCacheCount)
        .Static("TextureSupportCompress", [] { return engine::Device::Facts()->supports_etc2; })
        .Static("IsDevEnv", [] { return UrlReplaceModel::BACKSTAGE_SELECT == BACKSTAGE_SELECT_TYPE::dev; })
        .Static("IsTestEnv", [] { return UrlReplaceModel::BACKSTAGE_SELECT == BACKSTAGE_SELECT_TYPE::test; })
        .Static("IsOpEnv", [] { return UrlReplaceModel::BACKSTAGE_SELECT == BACKSTAGE_SELECT_TYPE::num; })
        .Static("GetEnvName", &UrlReplaceModel::SelectedName)
        .Static(
            "GetEditorDataTestPath",
            [] { return engine::Device::Facts()->application_folder + "/ResourceDev/TestData/ByteData/"; })
        .Static("GetStreamassetPath", [] { return engine::Device::Facts()->streaming_assets_folder; })
        .Static("GetPersistentDataPath", &Util::GetPersistentDataPath)
        .Static("GetProtocolPath", &Util::GetScriptProtocolPath)
        .Static("GetTimeScale", &engine::Time::Scale)
        .Static("GetRealtimeSinceStartup", &engine::Time::RealSinceStart)
        .Static("SetAutoSimulation", &engine::Physics::SetAutomatic)
        .Static("ReleaseMemory", &ZRUtil::ReleaseMemory)
        .Static("Quit", &ZRUtil::Quit);
}

void DescribeScene(engine::Class<ZRUtil>& c) {
    c.Static("GetTransAllNodeCount",
             [](Transform* root) {
                 if (!root) Debuger::LogError("FindTrans par_trans null");
                 return Util::GetChildCount(root);
             })
        .Static("SetContainsNameObjLocalScale",
                [](Transform* root, const std::string& name, engine::Vector3 scale) {
                    // The matches are gathered before the first one is scaled. All of them get the
                    // same scale, which replaces their own and is not multiplied with it; without
                    // a match nothing happens.
                    for (Transform* trans : Util::GetAllTransContains(root, name))
                        trans->SetLocalScale(scale);
                })
        .Static("IsSceneObjectNull", [](const Value& object) { return object.IsNone(); })
        .Static("IsTransNull", [](Transform* trans) { return Util::IsTransNull(trans); })
        .Static("GetManagerObj", &Manager::GetManagerObj)
        .Static("ReStartAnimtor", &Util::ReStartAnimtor)
        .Static("GetAnimtorLength", &Util::GetAnimtorLength)
        .Static("GetAnimationClipLength", &Util::GetAnimationClipLength, engine::Defaults(""))
        .Static("PlayAnimatorClip", &ZRUtil::PlayAnimatorClip)
        .Static("PlayAnimatorClip",
                [](Transform* trans, const std::string& name, float normalized_time) {
                    // The form with a starting point: the time is a share of the clip, so 0.5
                    // begins halfway, and it plays on layer 0. A missing animator ends the call
                    // here without the report that the shorter form sends.
                    engine::Animator* animator = AnimatorOf(trans);
                    if (!animator) return;
                    animator->SetEnabled(true);
                    animator->SetTrigger(name);
                    animator->Play(name, 0, normalized_time);
                })
        .Static("SetAnimatorStatus",
                [](Transform* trans, bool status) {
                    // Switching off lasts until the next call with true or until one of the two
                    // forms of PlayAnimatorClip, both of which switch the animator on again.
                    if (engine::Animator* animator = AnimatorOf(trans)) animator->SetEnabled(status);
                })
        .Static("SetLowProfile", &Util::SetLowProfile)
        .Static("SetQualitySettingAnisotropicFiltering",
                [](int mode) { engine::Quality::anisotropicFiltering = mode; })
        .Static("EnableCharacterRealtimeShadow", [](Transform* trans, const std::string& path) {
            // The path is put into the log because the transform, which would otherwise name the
            // place, is missing.
            if (!trans)
                Debuger::LogError("GetTrans trans null : path is " + path);
            else
                Util::EnableCharacterRealtimeShadow(trans->Find(path));
        });
}

}  // namespace

// The passes share one builder and may change places, except that ForScripts comes last, when the
// class is complete. A new function belongs in the pass of its subject; a new pass has to be
// called from here, or its functions stay unknown to the scripts.
void Describe(engine::Class<ZRUtil>& c) {
    DescribeTexts(c);
    DescribeMessages(c);
    DescribeSettings(c);
    DescribeServices(c);
    DescribeDevice(c);
    DescribeScene(c);
    c.ForScripts();
}

// Has to run before the first script that uses ZRUtil, as this is where the class is handed to the
// engine.
void DescribeScriptFacade() {
    engine::DescribeAll<ZRUtil>();
}

}  // namespace game
