/*
 * Plays one rewarded video of network A, from Make to Dispose. Events during the video set flags,
 * and its close brings Report, which turns the flags into advert events and has Dispose run on the
 * main thread. Dispose is also reached from the destructor, a forced destroy and the end of the
 * host object, so it must bear being called again.
 */
#include "services/adverts/facebook_video_advertisement.h"

#include <utility>

#include "platform/engine/scene.h"
#include "platform/system/error.h"
#include "services/adverts/advertisement_utils.h"

namespace game::Advertisement {

using engine::RewardedVideo;
using engine::VideoNetwork;

AdvertisementPtr FacebookVideoAdvertisement::Make(const std::string& placement_id, engine::SceneObject* host,
                                                  const std::string& user_id, const std::string& reward_id) {
    if (!host) throw engine::ArgumentError("the game object of facebook video advertisement is a null value");
    // Starts the network once, on the first call that has a host.
    static const bool s_is_started = (VideoNetwork::A().Start({}), true);
    (void)s_is_started;

    const auto advert = std::make_shared<FacebookVideoAdvertisement>();
    // A plain pointer: a shared one, kept in the video's events, would let advert and video hold
    // each other for good.
    FacebookVideoAdvertisement* const self = advert.get();
    // Both ids or neither: with a user but no reward, both go to the network empty.
    advert->mEnableServerVerification = !user_id.empty() && !reward_id.empty();
    RewardedVideo::Events events = advert->CommonEvents();
    events.clicked = [self] { self->mClicked = true; };
    events.verified = [self](bool granted) {
        self->Call(granted ? AdvertisementEvent::ServerVerifySuccessfully
                           : AdvertisementEvent::ServerVerifyFailed);
    };
    events.closed = [self] {
        // The close and the end of the page share this handler. The exchange returns false just
        // for the first of them, so there is one report.
        if (!self->mClosed.exchange(true)) self->Report();
    };
    events.page_destroyed = events.closed;
    const bool verify = advert->mEnableServerVerification;
    advert->mVideo = VideoNetwork::A().Create(
        {placement_id, verify ? user_id : std::string(), verify ? reward_id : std::string()},
        std::move(events));
    advert->mBehavior = host->Add<HelpBehavior>();
    advert->mBehavior->mAdvertisement = advert;
    return advert;
}

FacebookVideoAdvertisement::~FacebookVideoAdvertisement() {
    Dispose();
}

void FacebookVideoAdvertisement::Load() {
    if (mVideo) mVideo->Load();
}

void FacebookVideoAdvertisement::Show() {
    if (!mVideo) return;
    mShown = shared_from_this();
    mVideo->Show();
}

void FacebookVideoAdvertisement::Report() {
    if (!mComplete) {
        Call(AdvertisementEvent::PerformFailed);
    } else {
        if (mClicked) Call(AdvertisementEvent::Click);
        Call(AdvertisementEvent::PerformCompleted);
    }
    AdvertisementUtils::RunOnMainThread([advert = weak_from_this()] {
        if (const auto alive = advert.lock()) static_cast<FacebookVideoAdvertisement&>(*alive).Dispose();
    });
}

void FacebookVideoAdvertisement::Dispose() {
    const AdvertisementPtr shown = std::exchange(mShown, nullptr);  // this may be all that holds it
    mVideo = nullptr;
    // mBehavior is emptied before the component is destroyed, so a Dispose called back from
    // Destroyed finds nothing left to do.
    if (HelpBehavior* behavior = std::exchange(mBehavior, nullptr).Get()) engine::Scene::Destroy(behavior);
}

void FacebookVideoAdvertisement::HelpBehavior::Destroyed() {
    if (const auto advert = std::exchange(mAdvertisement, {}).lock()) advert->Dispose();
}

}  // namespace game::Advertisement
