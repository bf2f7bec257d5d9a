/*
 * Declares the rewarded video advert of network B, which Make builds and which reports its outcome
 * when the video closes.
 */
#pragma once

#include <string>

#include "services/adverts/network_advertisement.h"

namespace game::Advertisement {

class GoogleVideoAdvertisement : public NetworkAdvertisement {
  public:
    static AdvertisementPtr Make(const std::string& application_id, const std::string& placement_id,
                                 const std::string& user_id, const std::string& custom_data,
                                 const std::string& test_device_id);
    static std::string TestPlacementId();  // serves adverts for trying out

    // Needs an advert that came from Make, which sets mVideo; nothing in this class clears it
    // again.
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
