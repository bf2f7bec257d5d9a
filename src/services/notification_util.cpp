/*
 * Hands the push token from FirebaseUtil to a callback and logs that it came.
 */
#include "services/notification_util.h"

#include <utility>

#include "platform/system/log.h"
#include "services/analytics/firebase_util.h"

namespace game {

// The callback must not be empty, as it is called unchecked. A second call before the token is
// there replaces the first.
void NotificationUtil::ServerNotification(std::function<void(std::string)> token_callback) {
    FirebaseUtil::GetTokenId([token_callback = std::move(token_callback)](const std::string& token) {
        engine::Log::Info("NotificationUtil GetAndSendNotiToken success ");
        token_callback(token);
    });
}

}  // namespace game
