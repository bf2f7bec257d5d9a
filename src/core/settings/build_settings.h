#pragma once

#include <cstdlib>
#include <string>
#include <string_view>

namespace game {

// What may differ from build to build without a change in the code. "Config/game_config.json", among the
// built-in assets, names these under "settings": those of the build's own environment go before the common
// ones, and what neither names has the value that stands here. Const::Setting reads them.
struct BuildSetting {
    std::string_view key;
    std::string_view fallback;
};

namespace setting {

// The game's servers. A request goes to the service whose address it names.
inline constexpr BuildSetting kServerUrl = {"server_url", "http://127.0.0.1:8888/server?"};
inline constexpr BuildSetting kRankUrl = {"rank_url", "http://127.0.0.1:8888/rank?"};
inline constexpr BuildSetting kStaticUrl = {"static_url", "http://127.0.0.1:8888/static?"};
inline constexpr BuildSetting kIapUrl = {"iap_url", "http://127.0.0.1:8888/iap?"};
inline constexpr BuildSetting kChatUrl = {"chat_url", "http://127.0.0.1:8888/chat?"};
inline constexpr BuildSetting kTranslatorUrl = {"translator_url", "http://127.0.0.1:8888/translate?"};
inline constexpr BuildSetting kBlogUrl = {"blog_url", "http://127.0.0.1:9101/?"};
// The port of a game server on this machine, which then takes the place of the configured one.
inline constexpr BuildSetting kGamePort = {"game_port", ""};
// Tells the client its public address.
inline constexpr BuildSetting kGetIpUrl = {"get_ip_url", "https://127.0.0.1:9103/get_ip"};

// Where logs go: the behaviour log, of releases and of other builds, and single lines of telemetry by UDP.
inline constexpr BuildSetting kLogUrl = {"log_url", "http://127.0.0.1:9102/behaviour"};
inline constexpr BuildSetting kDevelopmentLogUrl = {"log_url", "http://127.0.0.1:9102/behaviour_dev"};
inline constexpr BuildSetting kTelemetryHost = {"telemetry_host", "127.0.0.1"};
inline constexpr BuildSetting kTelemetryPort = {"telemetry_port", "15000"};

// How a release calls itself to the servers; and what both ends mix into passwords, the checksums of
// frames (a whole number, also as 0x...; by default that of the code) and the texts of scripts.
inline constexpr BuildSetting kAppId = {"app_id", "2020113001"};
inline constexpr BuildSetting kPasswordSalt = {"password_salt", "907$%^"};
inline constexpr BuildSetting kFrameChecksumKey = {"frame_checksum_key", ""};
inline constexpr BuildSetting kScriptCipherKey = {"script_cipher_key", "&81TvB-pLmQeDRxo-Sd2GkWq%h6*uN!3"};

// Pages and addresses for people: to install a newer client, to write to the makers, and for support to look
// a player up.
inline constexpr BuildSetting kDownloadPage = {"download_page", "http://127.0.0.1:9104/download"};
inline constexpr BuildSetting kInstallListPage = {"install_list_page", "https://127.0.0.1:9104/install_list"};
inline constexpr BuildSetting kSupportMail = {"support_mail", "support@game.invalid"};
inline constexpr BuildSetting kOperatorUrl = {"operator_url", "http://127.0.0.1:8888"};
// Takes the recordings of testers.
inline constexpr BuildSetting kTestUploadHost = {"test_upload_host", "127.0.0.1"};

// Accounts with outside services. Most of these stay off without one.
inline constexpr BuildSetting kStorePublicKey = {"store_public_key", ""};  // checks what the store signs
inline constexpr BuildSetting kCrashReportId = {"crash_report_id", ""};    // by default by platform and build
inline constexpr BuildSetting kSupportKey = {"support_key", ""};
inline constexpr BuildSetting kSupportDomain = {"support_domain", ""};
inline constexpr BuildSetting kSupportAppId = {"support_app_id", ""};
inline constexpr BuildSetting kAnalyticsKey = {"analytics_key", ""};
inline constexpr BuildSetting kAttributionKey = {"attribution_key", ""};
inline constexpr BuildSetting kSecondAttributionKey = {"second_attribution_key", ""};
inline constexpr std::string_view kEventToken =
    "event_token_";  // and an action's name: its attribution token
inline constexpr BuildSetting kSocialAppId = {"social_app_id", ""};
inline constexpr BuildSetting kAdMediationKey = {"ad_mediation_key", ""};
inline constexpr BuildSetting kInterstitialUnit = {"interstitial_unit", "ENTER_INTERSTITIAL_AD_UNIT_ID_HERE"};
inline constexpr BuildSetting kVideoApplicationId = {"video_application_id", "placeholder~0"};
inline constexpr BuildSetting kVideoTestPlacement = {"video_test_placement", "test-rewarded-video"};

}  // namespace setting

// Keys without which the settings themselves can't be read, and which the packer and the servers share: they
// come from the environment. What was written with one key can be read with that one only.
struct EnvironmentSetting {
    const char* variable;
    const char* fallback;

    std::string Value() const {
        const char* given = std::getenv(variable);
        return given ? given : fallback;
    }
};

namespace setting {

// The key for messages to and from the game server, for urls and for the client's own records.
inline constexpr EnvironmentSetting kCipherKey = {"CLIENT_CIPHER_KEY", "q7Vd-Marble-29-Lantern-fW3x"};
// The key for packaged scripts, and a number below 256 for packaged bundles.
inline constexpr EnvironmentSetting kScriptScramble = {"CLIENT_SCRIPT_SCRAMBLE", "lua-57"};
inline constexpr EnvironmentSetting kBundleScramble = {"CLIENT_BUNDLE_SCRAMBLE", "93"};
// The key for texts that scripts save enciphered: eight characters, key and start value at once.
inline constexpr EnvironmentSetting kTextFileKey = {"CLIENT_TEXT_FILE_KEY", "Kez8#5$6"};

}  // namespace setting

}  // namespace game
