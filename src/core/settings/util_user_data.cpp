/*
 * Resets what belongs to the session and decides which user id the callers get.
 */
#include "core/settings/util_user_data.h"

#include "core/settings/config_util.h"

namespace game {

void UtilUserData::Init() {
    m_current_server = -1;
    m_current_kindom = -1;
    m_aid = 0;
    ExtraInfo = {};
}

int32_t UtilUserData::GetUserId() {
    // Zero means that nobody has logged in yet in this run; the quick login counts only after
    // that.
    if (m_uid == 0) return ConfigUtil::GetIntField(ConfigType::LastUid);
    if (ConfigUtil::IsQuickLogin()) return ConfigUtil::GetIntField(ConfigType::QUICK_LOGIN_KEY);
    return m_uid;
}

}  // namespace game
