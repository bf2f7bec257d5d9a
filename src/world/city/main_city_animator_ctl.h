#pragma once

#include "platform/engine/component.h"

namespace game {

// Called by the clips of the main city's animations; tells the scripts that one is over.
class MainCityAnimatorCtl : public engine::Component {
  public:
    void NearToFarOver() { Tell("MainCity:action_near_to_far_over"); }
    void FarToNearOver() { Tell("MainCity:action_far_to_near_over"); }
    void TimeAgeOVer() { Tell("MainCity:action_time_age_over"); }
    void DestroyAnimator();

  private:
    static void Tell(const char* key);
};

}  // namespace game
