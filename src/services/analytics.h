#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "platform/engine/value.h"
#include "services/mat_event.h"

// The game's events on their way to the services that count them. Each service takes its own choice under its
// own names; one that has not started drops what it gets.
namespace game {

class IapPurchaseInfo;

// The first attribution service: events are tokens that it gave out.
class AdjustUtil {
  public:
    static void Init();
    static void UnInit() {}
    static std::string GetAdjustDid();

    static void TrackActionName(const std::string& action_name);
    static void TrackTokenName(const std::string& token);
    static void TrackRevenueAction(int32_t gem_num, double amount, const std::string& currency,
                                   const IapPurchaseInfo& purchase_info);
    static void TrackRevenueToken(const std::string& token, double amount, const std::string& currency,
                                  const std::string& certificate, const std::string& product_id);
    static void TrackCastleLevelUpAction(int32_t castle_lv);
    static void TrackCastleLevelUpToken(const std::string& token, int32_t level);
    static void TrackAllAction();  // every known event once
    // What the service calls an event, or none with a line in the log.
    static std::optional<std::string> TokenOf(const std::string& action_name);
};

// The second attribution service, for builds that have it.
class KochavaUtil {
  public:
    static void Init();
    static void UnInit() {}
    static std::string GetKochavaDid();

    static void TrackAction(MATEvent mat_event);
    static void TrackAction(const std::string& event_name, const std::string& event_value);
    static float GetPurchasePrice(
        MATEvent mat_event);  // US dollars; the lowest price for what is no purchase
};

// App events of the social network, from release builds only.
class FlurryStat {
  public:
    static void InitFacebook();
    static void TrackFacebookActivateApp();
    using Parameters = std::map<std::string, engine::Value>;
    static void TrackFacebookEvent(MATEvent mat_event, std::optional<float> value_to_sum = {},
                                   const Parameters& parameters = {});
    static void TrackFacebookEvent(const std::string& event_name, std::optional<float> value_to_sum);
    static void LogPurchase(float amount, const std::string& currency, const Parameters& parameters);
};

// Statistics, and the token under which the device takes pushes.
class FirebaseUtil {
  public:
    static void Init();  // once
    static bool IsAvailable();
    static std::string GetFirebaseId();
    // At once when the token is known; else the last receiver hears of it later.
    static void GetTokenId(std::function<void(std::string)> receiver);

    static void LogLogin();
    static void LogEvent(const std::string& event_name);
    // Texts, whole numbers and fractions count as parameters.
    static void LogEvent(const std::string& event_name, const engine::Table& parameters);
};

// Finds out whether this is the first start of the day.
class MATStat {
  public:
    static void TrackDailyFirstOpen();
    static bool DailyFirstLogin();
    static void InitMATStat(const std::string&) {}
    static void TrackAction(MATEvent) {}
};

}  // namespace game
