#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "platform/engine/component.h"
#include "services/adverts/network_advertisement.h"

namespace game::Advertisement {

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

}  // namespace game::Advertisement
