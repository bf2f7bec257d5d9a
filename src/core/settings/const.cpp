/*
 * Puts the build's configuration over the defaults in Const and answers later questions from it.
 * SetContent reads the config asset, picks the environment that a streaming asset names, and
 * merges the common settings, the environment's and the platform's servers into one shared object.
 * The addresses are copied out of that object, while Setting and SetAppID read it directly, so
 * before SetContent they only see fallbacks. The getters at the end work out their value on demand
 * and keep it in Const.
 */
#include "core/settings/const.h"

#include <cmath>

#include "core/files/external_lib.h"
#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "core/settings/config_asset.h"
#include "core/settings/device_description.h"
#include "core/settings/url_replace_model.h"
#include "core/text/numbers.h"
#include "platform/system/device.h"
#include "platform/system/read_number.h"

namespace game {
namespace {

// Indexed by UrlReplaceModel::BACKSTAGE_SELECT, so the order matters: moving an entry changes the
// app id that a selection stands for.
constexpr std::string_view kDevelopmentAppIds[] = {"202107080", "202107081",  "202107082", "2020101601",
                                                   "202107085", "2020101603", "20210113",  "202107083"};
constexpr int64_t kBuildTimeShift = 8 * 3600;

// The settings of this build, the environment's over the common ones.
JSONObject& Settings() {
    // Created at the first call and never deleted, so it can still be read while other statics are
    // being destroyed at exit.
    static auto* s_settings = new JSONObject(JSONObject::Type::OBJECT);
    return *s_settings;
}

// Where the platform settings name servers, these go before all others.
void TakeServersOfThePlatform(JSONObject& settings) {
    constexpr struct {
        BuildSetting setting;
        const char* server;
        const char* path;
    } kAddresses[] = {
        {setting::kServerUrl, "game_http", "/server?"}, {setting::kRankUrl, "game_http", "/rank?"},
        {setting::kStaticUrl, "game_http", "/static?"}, {setting::kIapUrl, "game_http", "/iap?"},
        {setting::kChatUrl, "game_http", "/chat?"},     {setting::kLogUrl, "log_http", "/behaviour"},
        {setting::kGetIpUrl, "log_https", "/get_ip"},
    };
    const JSONObject servers(engine::Device::Service("servers"), false);
    if (!JSONObject::IsObject(servers)) return;
    settings.MergeTotalField(servers);
    for (const auto& entry : kAddresses) {
        const std::string server = servers.GetString(entry.server);
        // The path is appended as it stands: a game_http of "X" makes the rank address "X/rank?".
        // An entry whose server is missing or empty keeps the address it got from the config.
        if (!server.empty())
            settings.SetField(entry.setting.key, JSONObject::StringJson(server + entry.path));
    }
}

std::string EnvironmentName() {
    std::string text;
    CFileUtil::ReadText(engine::Device::Facts()->streaming_assets_folder + "/config/game_config.txt", text);
    return ExternalLib::DecryptString(text);
}

}  // namespace

void Const::SetBoolValue(const JSONObject& json, bool& value, std::string_view key) {
    value = json.GetBool(key, value);
}

std::string Const::VersionText() {
    return Util::FixedToString(CLIENT_VERSION, 1);
}

void Const::SetContent() {
    const JSONObject config = LoadConfigAsset("Config/game_config");
    const std::string name = EnvironmentName();
    const JSONObject environment = config[name];
    // The start goes on after this message. The check further down then skips the environment's
    // settings, and the common ones still count.
    if (!JSONObject::IsObject(environment)) Debuger::LogError("the build names no known environment");
    // The one switch taken from the environment. Those below are read from "common" alone, so
    // naming them in an environment has no effect.
    SetBoolValue(environment, IS_RELEASE, "IS_RELEASE");

    const JSONObject common = config["common"];
    const struct {
        const char* key;
        bool& value;
    } switches[] = {
        {"LOG_CLOSE", LOG_CLOSE},
        {"WRITE_PROTOCOL", WRITE_PROTOCOL},
        {"IS_ASSETS_RELEASE", IS_ASSETS_RELEASE},
        {"EDITOR_BG_IAP", EDITOR_BG_IAP},
        {"IS_IPAD", IS_IPAD},
        {"WITH_KOCHAVA", WITH_KOCHAVA},
        {"IS_EDITOR_ASSETS", IS_EDITOR_ASSETS},
        {"IS_EDITOR_LUA", IS_EDITOR_LUA},
        {"IS_LOCAL_ICON", IS_LOCAL_ICON},
        {"IS_LOCAL_DOC", IS_LOCAL_DOC},
    };
    for (const auto& entry : switches)
        SetBoolValue(common, entry.value, entry.key);

    // A text without a leading number, or one that reads as infinity or NaN, leaves CLIENT_VERSION
    // as it was.
    const auto version = engine::ReadLeadingNumber<float>(common.GetString("CLIENT_VERSION"));
    if (version && std::isfinite(*version)) CLIENT_VERSION = *version;
    META_VERSION = common.GetString("META_VERSION", META_VERSION);

    // Starts from an empty object, so that a repeated call keeps no setting of the previous one.
    Settings() = JSONObject(JSONObject::Type::OBJECT);
    // Later merges win: an address in all three sources ends up as the platform's.
    if (JSONObject::IsObject(common["settings"])) Settings().MergeTotalField(common["settings"]);
    if (JSONObject::IsObject(environment["settings"])) Settings().MergeTotalField(environment["settings"]);
    TakeServersOfThePlatform(Settings());
    const struct {
        BuildSetting setting;
        std::string& address;
    } addresses[] = {
        {setting::kServerUrl, s_server_url}, {setting::kRankUrl, m_rank_url},
        {setting::kStaticUrl, s_static_url}, {setting::kIapUrl, s_iap_url},
        {setting::kChatUrl, s_chat_url},     {setting::kTranslatorUrl, s_translator_url},
        {setting::kBlogUrl, s_blog_url},
    };
    // The present address serves as the fallback, so one that no source names survives, even if a
    // script has changed it.
    for (const auto& entry : addresses)
        entry.address = Setting({entry.setting.key, entry.address});
    GAME_START = true;
}

std::string Const::Setting(const BuildSetting& setting) {
    return Settings().GetString(setting.key, setting.fallback);
}

void Const::SetAppID() {
    const auto selected = static_cast<size_t>(UrlReplaceModel::BACKSTAGE_SELECT);
    if (IS_RELEASE) {
        APP_ID = Setting(setting::kAppId);
    } else {
        // A selection of 7 gives "202107083", 8 is already past the table and gives the default. A
        // negative one becomes a huge index through the cast and gives the default too.
        APP_ID = selected < std::size(kDevelopmentAppIds) ? kDevelopmentAppIds[selected] : "20210113";
    }
}

void Const::InitFrameRate() {
    // Platforms other than Android and iOS never count as high profile and get 30.
    FrameRate = Util::IsHighProfileDevice() ? 60 : 30;
}

// The first answer stays, so IS_RELEASE and the settings must be in place before anyone asks. The
// key comes from kCrashReportId, but its fallback is replaced by an id chosen by build kind and
// platform.
const std::string& Const::BUGLY_APP_ID() {
    if (S_BUGLY_APP_ID.empty()) {
        const bool android = engine::Device::Facts()->platform == engine::PlatformKind::Android;
        const char* id =
            IS_RELEASE ? (android ? "3e7a19c0d6" : "0d59c3b7e1") : (android ? "b84f2e6a17" : "6a2e8f04c9");
        S_BUGLY_APP_ID = Setting({setting::kCrashReportId.key, id});
    }
    return S_BUGLY_APP_ID;
}

const std::string& Const::CLIENT_AD_VERSION() {
    if (S_CLIENT_AD_VERSION.empty()) {
        S_CLIENT_AD_VERSION = engine::Device::Facts()->application_version;
        Debuger::Log("App Version:" + S_CLIENT_AD_VERSION);
    }
    return S_CLIENT_AD_VERSION;
}

int64_t Const::BUILD_VERSION_TIME() {
    // Zero means not known yet: if the asset has no leading number, 0 is returned and the next
    // call reads it again. A stamp of 1000 becomes 1000 + 28800 = 29800.
    if (S_BUILD_VERSION_TIME == 0) {
        const auto seconds = engine::ReadLeadingNumber<int64_t>(LoadTextAsset("Config/build_config"));
        if (seconds) S_BUILD_VERSION_TIME = *seconds + kBuildTimeShift;
    }
    return S_BUILD_VERSION_TIME;
}

}  // namespace game
