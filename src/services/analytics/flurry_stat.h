/*
 * Declares how the game starts the social network's service and sends it events, by enum, by free
 * name, or as a purchase with amount and currency.
 */
#pragma once

#include <map>
#include <optional>
#include <string>

#include "platform/engine/value.h"
#include "services/analytics/mat_event.h"

namespace game {

// App events of the social network, from release builds only.
class FlurryStat {
  public:
    // Can be called again: a running service only gets another activation.
    static void InitFacebook();
    static void TrackFacebookActivateApp();
    using Parameters = std::map<std::string, engine::Value>;
    // Ignores events for which IsPurchase is true.
    static void TrackFacebookEvent(MATEvent mat_event, std::optional<float> value_to_sum = {},
                                   const Parameters& parameters = {});
    static void TrackFacebookEvent(const std::string& event_name, std::optional<float> value_to_sum);
    static void LogPurchase(float amount, const std::string& currency, const Parameters& parameters);
};

}  // namespace game
