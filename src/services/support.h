#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace engine {
struct DeepLink;
}

// How the makers and the player reach each other: pushes, customer support, links into the game.
namespace game {

class NotificationUtil {
  public:
    // The receiver gets the device's push token, now or once it is there.
    static void ServerNotification(std::function<void(std::string)> token_callback);
    static void ResetBadgeNumber() {}
};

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

// Passes links into the game on to the scripts.
class ProxyDeepLinkManager {
  public:
    static void Init() {}
    static void OnGameLoadFinished();
    static void UnInit();
    static void InstanceLinkActivated(const engine::DeepLink& link);
};

void DescribeSupport();

}  // namespace game
