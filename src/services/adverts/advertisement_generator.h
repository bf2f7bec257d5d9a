#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/engine/reference.h"
#include "services/adverts/video_advertisement.h"

namespace engine {
class SceneObject;
}

namespace game::Advertisement {

// Makes the adverts of one network, for one placement in the game.
class IVideoAdvertisementGenerator : public std::enable_shared_from_this<IVideoAdvertisementGenerator> {
  public:
    // Raises an argument error for an empty placement.
    explicit IVideoAdvertisementGenerator(std::string placement_id);
    virtual ~IVideoAdvertisementGenerator() = default;

    virtual AdvertisementPtr Generate() = 0;

    // From now on the network's adverts for trying out.
    void SetAsTest();
    bool IsTest() const { return mIsTest; }
    const std::string& GetPlacementId() const { return mPlacementId; }

    // For good, or for the time that the advanced settings name.
    void Disable(bool forever = true);
    void Enable();
    bool IsEnable();

  protected:
    virtual std::string GetTestPlacementId(const std::string& placement_id) const = 0;

  private:
    std::string mPlacementId;
    bool mIsTest = false;
    bool mIsDisabled = false;
    bool mIsDisabledForever = false;
    int64_t mEnableTime = 0;
};

class FacebookVideoAdvertisementGenerator : public IVideoAdvertisementGenerator {
  public:
    // The host object carries what ties the adverts to the scene.
    explicit FacebookVideoAdvertisementGenerator(std::string placement_id,
                                                 engine::SceneObject* host = nullptr);

    AdvertisementPtr Generate() override;
    void EnableServerVerification(std::string user_id, std::string reward_id);

  protected:
    std::string GetTestPlacementId(const std::string& placement_id) const override;

  private:
    engine::Ref<engine::SceneObject> mHostObject;
    std::string mUserId;
    std::string mRewardId;
};

class GoogleVideoAdvertisementGenerator : public IVideoAdvertisementGenerator {
  public:
    explicit GoogleVideoAdvertisementGenerator(std::string placement_id);  // of the client's own application
    GoogleVideoAdvertisementGenerator(std::string application_id, std::string placement_id);

    AdvertisementPtr Generate() override;
    void EnableServerVerification(std::string user_id, std::string custom_data);
    void SetTestDeviceId(std::string device_id) { mTestDeviceId = std::move(device_id); }

  protected:
    std::string GetTestPlacementId(const std::string& placement_id) const override;

  private:
    std::string mApplicationId;
    std::string mUserId;
    std::string mCustomData;
    std::string mTestDeviceId;
};

}  // namespace game::Advertisement
