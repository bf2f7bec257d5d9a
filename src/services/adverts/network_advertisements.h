#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "platform/engine/component.h"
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
    // Those that all networks report alike.
    engine::RewardedVideo::Events CommonEvents();

    std::shared_ptr<engine::RewardedVideo> mVideo;
    AdvertisementPtr mShown;  // itself while the player watches, whoever else has dropped it
    bool mEnableServerVerification = false;
    std::atomic<int64_t> mInvalidTime = 0;
    std::atomic<bool> mPerformed = false;
    std::atomic<bool> mComplete = false;
};

// Ends with the object that hosts it. A click counts only for a video that was watched to its end.
class FacebookVideoAdvertisement : public NetworkAdvertisement {
  public:
    static AdvertisementPtr Make(const std::string& placement_id, engine::SceneObject* host,
                                 const std::string& user_id, const std::string& reward_id);
    ~FacebookVideoAdvertisement() override;

    void Load() override;
    void Show() override;
    std::string GetName() const override { return "facebook"; }
    bool HaveServerCallback() const override { return true; }

    // Ties an advert to the life of an object.
    class HelpBehavior : public engine::Component {
      public:
        void Destroyed() override;
        std::weak_ptr<FacebookVideoAdvertisement> mAdvertisement;
    };

  private:
    void OnForceDestroy() override { Dispose(); }
    void Report();
    void Dispose();

    engine::Ref<HelpBehavior> mBehavior;
    std::atomic<bool> mClicked = false;
    std::atomic<bool> mClosed = false;
};

class GoogleVideoAdvertisement : public NetworkAdvertisement {
  public:
    static AdvertisementPtr Make(const std::string& application_id, const std::string& placement_id,
                                 const std::string& user_id, const std::string& custom_data,
                                 const std::string& test_device_id);
    static std::string TestPlacementId();  // serves adverts for trying out

    void Load() override { mVideo->Load(mTestDeviceId); }
    void Show() override;
    std::string GetName() const override { return "google"; }

  private:
    void OnForceDestroy() override { mShown = nullptr; }
    void Report();

    std::string mTestDeviceId;
    std::string mFailedMessage;
};

}  // namespace game::Advertisement
