#pragma once

#include <atomic>
#include <memory>

#include "platform/services/video_network.h"
#include "services/adverts/video_advertisement.h"

namespace game::Advertisement {

// What the networks report only sets flags here, on whichever thread; the rest happens on the main thread.
class NetworkAdvertisement : public IVideoAdvertisement {
  public:
    bool IsLoaded() const override { return mVideo && mVideo->IsLoaded(); }
    bool IsPerformed() const override { return mPerformed; }
    bool IsServerVerificationEnable() const override { return mEnableServerVerification; }
    int64_t GetInvalidTime() const override { return mInvalidTime; }

  protected:
    // The events that all networks report alike.
    engine::RewardedVideo::Events CommonEvents();

    std::shared_ptr<engine::RewardedVideo> mVideo;
    AdvertisementPtr mShown;  // keeps itself alive while the player watches
    bool mEnableServerVerification = false;
    std::atomic<int64_t> mInvalidTime = 0;
    std::atomic<bool> mPerformed = false;
    std::atomic<bool> mComplete = false;
};

}  // namespace game::Advertisement
