#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/json/json.h"

namespace game {

enum class ConfigType : int32_t {
    SoundOn,
    MusicOn,
    LanguageId,
    URL_TYPE,
    VERSION,
    Account,
    IsAccountReplaced,
    USE_QUICK_LOGIN,
    QUICK_LOGIN_KEY,
    LastUid,
    MetaVersion,
    MetaVersionDict,
    PlayerLoginInfo,
    IsSaveAccount,
    AccountUsername,
    AccUid,
};

// The player's settings: one JSON object in memory and in the file config.json. What has changed in a frame
// is written at its end, in the background. Members that are not in ConfigType are kept as they are. Main
// thread.
class ConfigUtil {
  public:
    // Reads the file and fills in what is missing.
    static void Init();

    static std::string GetConfigFullPath();
    static std::string GetConfigKey(ConfigType type);
    static JSONObject GetDefaultField(ConfigType type);

    // A value of another kind reads as 0, false or the empty text. Scripts write switches as 1 or "true",
    // too.
    static JSONObject GetField(ConfigType type);
    static int32_t GetIntField(ConfigType type) { return static_cast<int32_t>(GetLongField(type)); }
    static int64_t GetLongField(ConfigType type);
    static float GetFloatField(ConfigType type);
    static bool GetBoolField(ConfigType type);
    static std::string GetStringField(ConfigType type);

    // 0, or -1 for a value that cannot be written at all, which is refused.
    static int ModifyField(ConfigType type, const JSONObject& val) {
        return ModifyField(GetConfigKey(type), val);
    }
    static int ModifyField(std::string_view key, const JSONObject& val);

    // Writes pending changes now. False when the file can't be written: they then stay in memory, and the
    // next change or call tries again.
    static bool Write();
    // While the client is paused or quits, no other frame may come: each change is written at once.
    static void SetWritesNow(bool now);

    // The version of the server's table of packages, for the back end in use.
    static void SetMetaVersion(const std::string& value);
    static std::string GetMetaVersion();

    // Until the login is over, a development build may play as the user of QUICK_LOGIN_KEY.
    static bool IsQuickLogin();

    static bool HasConfigFile();
    // Asks the file, not the memory.
    static bool HasField(ConfigType type);
    static void ResetUserConfig();
    static void DeleteFile();
};

}  // namespace game
