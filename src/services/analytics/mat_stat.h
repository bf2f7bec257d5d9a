#pragma once

#include <string>

#include "services/analytics/mat_event.h"

namespace game {

// Finds out whether this is the first start of the day.
class MATStat {
  public:
    static void TrackDailyFirstOpen();
    static bool DailyFirstLogin();
    static void InitMATStat(const std::string&) {}
    static void TrackAction(MATEvent) {}
};

}  // namespace game
