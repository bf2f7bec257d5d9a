/*
 * Builds the event handlers that network adverts start from and then add to or replace.
 */
#include "services/adverts/network_advertisement.h"

#include "services/adverts/advertisement_utils.h"

namespace game::Advertisement {

engine::RewardedVideo::Events NetworkAdvertisement::CommonEvents() {
    engine::RewardedVideo::Events events;
    events.loaded = [this] {
        // Set before the call, so that whoever hears of the load finds the expiry time in place.
        mInvalidTime = AdvertisementUtils::GetCurrentTimestamp() + VALID_TIME;
        Call(AdvertisementEvent::LoadSuccessfully);
    };
    events.failed = [this](const std::string& why) { Call(AdvertisementEvent::LoadFailed, why); };
    events.opened = [this] { mPerformed = true; };
    events.rewarded = [this] { mComplete = true; };
    return events;
}

}  // namespace game::Advertisement
