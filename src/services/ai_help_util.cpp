/*
 * Opens the customer support pages and tells the support service who is asking. InitAIHelp starts
 * the service with values from the settings and raises a flag; until then the calls that open a
 * page return without doing anything. The language lookups do not depend on that start, and they
 * are not among the calls offered to scripts.
 */
#include "services/ai_help_util.h"

#include <iterator>

#include "core/json/json.h"
#include "core/settings/build_settings.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "platform/engine/class_builder.h"
#include "platform/services/support_service.h"
#include "platform/system/url_text.h"

namespace game {

using engine::SupportService;

namespace {

constexpr int kBotIntent = 1;

bool s_is_init = false;

}  // namespace

void AIHelpUtil::InitAIHelp() {
    SupportService::Get().Start(Const::Setting(setting::kSupportKey), Const::Setting(setting::kSupportDomain),
                                Const::Setting(setting::kSupportAppId));
    s_is_init = true;
}

bool AIHelpUtil::IsInitialized() {
    return s_is_init;
}

void AIHelpUtil::OpenAIHelp(const std::string& player_name, const std::string& player_uid,
                            const std::string& server_id, const std::string& show_conversation_flag,
                            const std::string& player_tag_name) {
    if (!s_is_init) return;
    JSONObject custom(JSONObject::Type::OBJECT);
    // The uid is escaped because it becomes one part of the link's path, where a slash of its own
    // would split it.
    custom.AddField("GM", JSONObject::StringJson(Const::Setting(setting::kOperatorUrl) +
                                                 "/brakmoor-stat/index.php/Stat/iapuserlist/uid/" +
                                                 engine::EscapeUriPart(player_uid) + "/sid/-1"));
    SupportService& service = SupportService::Get();
    // The user's data go out before the conversation opens. The tags are one text joined by a
    // comma: tag "vip" on server "12" gives "vip,k12".
    service.UpdateUser({{"user_id", player_uid},
                        {"user_name", player_name},
                        {"server_id", server_id},
                        {"user_tags", player_tag_name + ",k" + server_id},
                        {"custom_data", custom.print()}});
    // Only the exact text "1" turns the flag on; an empty text or "true" leaves it off.
    service.ShowConversation(kBotIntent, show_conversation_flag == "1");
}

void AIHelpUtil::OpenAIHelpFAQ() {
    if (s_is_init) SupportService::Get().ShowQuestions();
}

std::string AIHelpUtil::GetCurLanguageString(int32_t language) {
    // The language number is the index: 1 gives "de" and 6 gives "zh_CN", while 0 and 3 both give
    // "en". A negative number, or 7 and above, falls back to "en".
    constexpr const char* kCodes[] = {"en", "de", "fr", "en", "es", "ru", "zh_CN"};
    return language >= 0 && language < static_cast<int32_t>(std::size(kCodes)) ? kCodes[language] : "en";
}

std::string AIHelpUtil::GetCurLanguageString() {
    return GetCurLanguageString(ConfigUtil::GetIntField(ConfigType::LanguageId));
}

void Describe(engine::Class<AIHelpUtil>& c) {
    c.Static("InitAIHelp", &AIHelpUtil::InitAIHelp)
        .Static("IsInitialized", &AIHelpUtil::IsInitialized)
        .Static("OpenAIHelp", &AIHelpUtil::OpenAIHelp)
        .Static("OpenAIHelpFAQ", &AIHelpUtil::OpenAIHelpFAQ)
        .ForScripts();
}

void DescribeSupport() {
    engine::DescribeAll<AIHelpUtil>();
}

}  // namespace game
