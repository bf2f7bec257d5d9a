#pragma once

#include <string>

#include "platform/engine/component.h"

// What the clips of the main city call when they come by a certain moment. The scripts hear of it.
namespace game {

class MainCityAnimatorCtl : public engine::Component {
  public:
    void NearToFarOver() { Tell("MainCity:action_near_to_far_over"); }
    void FarToNearOver() { Tell("MainCity:action_far_to_near_over"); }
    void TimeAgeOVer() { Tell("MainCity:action_time_age_over"); }
    void DestroyAnimator();

  private:
    static void Tell(const char* key);
};

class MainSceneAnimationEvent : public engine::Component {
  public:
    void TriggerEvent(const std::string& event_id);
};

}  // namespace game
