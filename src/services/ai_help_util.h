#pragma once

#include <cstdint>
#include <string>

namespace game {

// The customer support's pages.
class AIHelpUtil {
  public:
    static void InitAIHelp();
    static bool IsInitialized();
    static void OpenAIHelp(const std::string& player_name, const std::string& player_uid,
                           const std::string& server_id, const std::string& show_conversation_flag,
                           const std::string& player_tag_name);
    static void OpenAIHelpFAQ();
    // The service's code for a language of the settings.
    static std::string GetCurLanguageString(int32_t language);
    static std::string GetCurLanguageString();  // for the player's language
};

void DescribeSupport();

}  // namespace game
