#pragma once

#include <functional>
#include <string>

namespace game {

class NotificationUtil {
  public:
    // The receiver gets the device's push token, now or once it is there.
    static void ServerNotification(std::function<void(std::string)> token_callback);
    static void ResetBadgeNumber() {}
};

}  // namespace game
