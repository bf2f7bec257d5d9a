#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/bus/session.h"
#include "core/json/json.h"

namespace game {

// What the client tells the player about a failure, by number.
enum class ERR_CODE : int32_t {
    SUCCESS = 0,
    NET_ERROR = 10000,
    DISK_OVERLOAD = 10096,
    APPLE_NOT_INIT = 10102,
    APPLE_PURCHASE_FAIL = 10104,
    SERVER_PURCHASE_FAIL = 10105,
    APPLE_PURCHASE_CANCEL = 10110,
    EXIST_UNFINISHED_PURCHASE = 20719,
    EMAIL_FORMAT_ERR = 40015,
    PASSWORD_FORMAT_ERR = 40018,
};

// The texts that the player may need before any content is there, in the language of the settings.
class LoginModel {
  public:
    // Set by the scripts once the player is in; the loading screen waits for it.
    static inline SessionVariable<bool> IsFinishedLogin{false};

    // The client's number of a system language; 0, English, for those it does not have.
    static int32_t GetLangId(std::string_view system_language);

    static std::string GetLoginAccountLabel(int32_t id);  // empty when there is none
    static std::string GetAccountErrLabel(int32_t id);
    static JSONObject GetLoginAccountJson();
    static JSONObject GetAccountErrJson();

    // A negative number means the language of the settings.
    static std::string GetCurLanguageString(int32_t idx);
    static std::string GetCurDocName();
    static std::string GetCurSubDocName();
};

}  // namespace game
