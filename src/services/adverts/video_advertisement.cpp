/*
 * Keeps one listener for each advert event and hands events to it through AdvertisementUtils,
 * passing along a shared pointer to the advert.
 */
#include "services/adverts/video_advertisement.h"

#include <utility>

#include "services/adverts/advertisement_utils.h"

namespace game::Advertisement {

void IVideoAdvertisement::ForceDestroy() {
    mIsDestroyed = true;
    OnForceDestroy();
}

void IVideoAdvertisement::SetListener(AdvertisementEvent event, Listener listener) {
    mListeners[static_cast<size_t>(event)] = std::move(listener);
}

void IVideoAdvertisement::Call(AdvertisementEvent event, const std::string& message) {
    const Listener& listener = mListeners[static_cast<size_t>(event)];
    const AdvertisementPtr self = weak_from_this().lock();
    if (!listener || !self) return;
    // The lambda copies the listener, the advert's pointer and the message, so none depends on
    // this frame.
    AdvertisementUtils::CheckAndInvokeCallback([listener, self, message] { listener(self, message); }, *this);
}

}  // namespace game::Advertisement
