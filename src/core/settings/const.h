#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/settings/build_settings.h"

namespace game {

class JSONObject;

// The build's switches and constants, and a few flags of the running client. The scripts read and write all
// of them. SetContent puts the build's configuration over the defaults at each start.
class Const {
  public:
    static inline bool IS_VERSION_NEW = true;
    static inline bool IS_RELEASE = true;
    static inline bool WITH_ENCRYPT = true;
    static inline bool LOG_CLOSE = false;
    static inline bool WRITE_PROTOCOL = false;
    static inline bool IS_ASSETS_RELEASE = true;
    static inline bool IS_EDITOR_ASSETS = true;
    static inline bool IS_EDITOR_LUA = true;
    static inline bool SHOW_LUA_LOG = false;
    static inline bool WITH_KOCHAVA = false;
    static inline bool WITH_ADJUST = true;
    static inline bool THROW_CATCHED_EXCEPTION = true;
    static inline bool IS_LOCAL_ICON = false;
    static inline bool IS_LOCAL_DOC = false;
    static inline bool GAME_START = false;
    static inline bool IS_IN_GAME = false;
    static inline bool INIT_REQUEST_OVER = false;
    static inline bool GAME_INIT_FINISH = false;
    static inline bool IS_IPAD = false;
    static inline bool EDITOR_BG_IAP = false;
    static inline bool ShowDocId = false;
    static inline bool NET_SELECTION_OPEN = true;

    static inline std::string APP_ID{setting::kAppId.fallback};
    static inline float CLIENT_VERSION = 1.0f;
    static inline std::string META_VERSION = "1.0";
    static inline int32_t GET_PARAM_LENGTH = 81960;
    static inline int32_t FrameRate = 30;
    static inline int32_t RELOAD_INTERVAL = 7200;  // seconds
    static inline int32_t MAIL_NUM_PER_PAGE = 20;
    static inline int32_t LAYER_BASIC = 2000;
    static inline std::string TagToDestroyed = "ToDestroyed";

    // The service type of a request is told by which of these addresses it goes to.
    static inline std::string s_server_url{setting::kServerUrl.fallback};
    static inline std::string m_rank_url{setting::kRankUrl.fallback};
    static inline std::string s_static_url{setting::kStaticUrl.fallback};
    static inline std::string s_iap_url{setting::kIapUrl.fallback};
    static inline std::string s_chat_url{setting::kChatUrl.fallback};
    static inline std::string s_translator_url{setting::kTranslatorUrl.fallback};
    static inline std::string s_blog_url{setting::kBlogUrl.fallback};
    static inline std::string s_init_host = "127.0.0.1";
    static inline int32_t s_init_port = 27500;

    static constexpr const char* APP_STORE_ID = "1500000001";
    static constexpr int32_t REQUEST_TIME_OUT = 15;  // seconds
    static constexpr int32_t MAX_DEPTH = 10000;
    static constexpr const char* IAP_PURCHASE_RECORD_FILE = "iap_record.txt";
    static constexpr const char* LAST_FAILED_IAP_PURCHASE_RECORD_FILE = "last_failed_iap_record.txt";
    static constexpr const char* AWAITING_CONFIRM_IAP_PURCHASE_RECORD_FILE =
        "awaiting_confirm_iap_record.txt";

    // Worked out at the first question and kept here.
    static inline std::string S_BUGLY_APP_ID;
    static inline std::string S_CLIENT_AD_VERSION;
    static inline int64_t S_BUILD_VERSION_TIME = 0;
    static const std::string& BUGLY_APP_ID();
    static const std::string& CLIENT_AD_VERSION();
    static int64_t BUILD_VERSION_TIME();  // Unix seconds

    static std::string VersionText();  // CLIENT_VERSION with one decimal

    static void SetContent();
    // Leaves the value alone when the object has no such key.
    static void SetBoolValue(const JSONObject& json, bool& value, std::string_view key);
    static void SetAppID();
    static void InitFrameRate();

    // An address, key or id of this build. The platform settings may name other servers ("services":
    // {"servers":
    // {"game_port": …, "game_http": …, "log_http": …, "telemetry_port": …}}).
    static std::string Setting(const BuildSetting& setting);
};

}  // namespace game
