#pragma once

#include <functional>
#include <string>

#include "platform/engine/value.h"

namespace game {

// Statistics, and the token under which the device takes pushes.
class FirebaseUtil {
  public:
    static void Init();  // once
    static bool IsAvailable();
    static std::string GetFirebaseId();
    // Calls the receiver at once when the token is known; else later, and only the last receiver.
    static void GetTokenId(std::function<void(std::string)> receiver);

    static void LogLogin();
    static void LogEvent(const std::string& event_name);
    // Texts, whole numbers and fractions count as parameters.
    static void LogEvent(const std::string& event_name, const engine::Table& parameters);
};

}  // namespace game
