#pragma once

#include <cstdint>
#include <optional>
#include <string>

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

}  // namespace game
