#pragma once

#include <string>

#include "services/analytics/mat_event.h"

namespace game {

// The second attribution service, for builds that have it.
class KochavaUtil {
  public:
    static void Init();
    static void UnInit() {}
    static std::string GetKochavaDid();

    static void TrackAction(MATEvent mat_event);
    static void TrackAction(const std::string& event_name, const std::string& event_value);
    // In US dollars; the lowest price for an event that is no purchase.
    static float GetPurchasePrice(MATEvent mat_event);
};

}  // namespace game
