/*
 * Turns the callbacks of two video networks into the events of adverts. CommonEvents supplies the
 * handlers both share, and each Make adds its own, creates the video and returns the advert. Show
 * makes the advert hold itself. When the video closes, Report sends the outcome from what was
 * noted before, then has the release run on the main thread. There the Facebook advert gives up
 * its video and host component, the Google one just its hold on itself.
 */
#include "services/adverts/network_advertisements.h"

#include <utility>

#include "core/settings/const.h"
#include "platform/engine/scene.h"
#include "platform/system/error.h"
#include "platform/system/log.h"
#include "services/adverts/advertisement_utils.h"

namespace game::Advertisement {

using engine::Log;
using engine::RewardedVideo;
using engine::VideoNetwork;

RewardedVideo::Events NetworkAdvertisement::CommonEvents() {
    RewardedVideo::Events events;
    events.loaded = [this] {
        // Expiry counts from the moment of loading, not from the request, and is stored before the
        // success is told.
        mInvalidTime = AdvertisementUtils::GetCurrentTimestamp() + VALID_TIME;
        Call(AdvertisementEvent::LoadSuccessfully);
    };
    events.failed = [this](const std::string& why) { Call(AdvertisementEvent::LoadFailed, why); };
    events.opened = [this] { mPerformed = true; };
    events.rewarded = [this] { mComplete = true; };
    return events;
}

AdvertisementPtr FacebookVideoAdvertisement::Make(const std::string& placement_id, engine::SceneObject* host,
                                                  const std::string& user_id, const std::string& reward_id) {
    if (!host) throw engine::ArgumentError("the game object of facebook video advertisement is a null value");
    static const bool s_is_started = (VideoNetwork::A().Start({}), true);
    (void)s_is_started;

    const auto advert = std::make_shared<FacebookVideoAdvertisement>();
    FacebookVideoAdvertisement* const self = advert.get();
    // Verification takes both ids. With user 7 and no reward id it is off, and the video is
    // created with two empty strings, so half a pair isn't sent.
    advert->mEnableServerVerification = !user_id.empty() && !reward_id.empty();
    RewardedVideo::Events events = advert->CommonEvents();
    events.clicked = [self] { self->mClicked = true; };
    events.verified = [self](bool granted) {
        self->Call(granted ? AdvertisementEvent::ServerVerifySuccessfully
                           : AdvertisementEvent::ServerVerifyFailed);
    };
    // Either this or page_destroyed may come first, or both may come. mClosed turns from false to
    // true once, and just that caller reports.
    events.closed = [self] {
        if (!self->mClosed.exchange(true)) self->Report();
    };
    events.page_destroyed = events.closed;
    const bool verify = advert->mEnableServerVerification;
    advert->mVideo = VideoNetwork::A().Create(
        {placement_id, verify ? user_id : std::string(), verify ? reward_id : std::string()},
        std::move(events));
    advert->mBehavior = host->Add<HelpBehavior>();
    // Held weakly, so the component on the host doesn't keep the advert alive.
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
    // Holds the advert until Dispose, even if its owner lets go of it during the video.
    mShown = shared_from_this();
    mVideo->Show();
}

void FacebookVideoAdvertisement::Report() {
    // A finished video with a click sends Click, then PerformCompleted; an unfinished one sends
    // PerformFailed alone, whatever was clicked.
    if (!mComplete) {
        Call(AdvertisementEvent::PerformFailed);
    } else {
        if (mClicked) Call(AdvertisementEvent::Click);
        Call(AdvertisementEvent::PerformCompleted);
    }
    // The weak pointer means that queued work doesn't prolong the advert's life and does nothing
    // once it is gone.
    AdvertisementUtils::RunOnMainThread([advert = weak_from_this()] {
        if (const auto alive = advert.lock()) static_cast<FacebookVideoAdvertisement&>(*alive).Dispose();
    });
}

// Each member is emptied as it is used, so a second call finds nulls and does nothing.
void FacebookVideoAdvertisement::Dispose() {
    const AdvertisementPtr shown = std::exchange(mShown, nullptr);  // this may be all that holds it
    mVideo = nullptr;
    if (HelpBehavior* behavior = std::exchange(mBehavior, nullptr).Get()) engine::Scene::Destroy(behavior);
}

void FacebookVideoAdvertisement::HelpBehavior::Destroyed() {
    if (const auto advert = std::exchange(mAdvertisement, {}).lock()) advert->Dispose();
}

std::string GoogleVideoAdvertisement::TestPlacementId() {
    return Const::Setting("video_test_placement", "test-rewarded-video");
}

AdvertisementPtr GoogleVideoAdvertisement::Make(const std::string& application_id,
                                                const std::string& placement_id, const std::string& user_id,
                                                const std::string& custom_data,
                                                const std::string& test_device_id) {
    static bool s_is_started = false;
    if (!std::exchange(s_is_started, true)) VideoNetwork::B().Start(application_id);
    AdvertisementUtils::GetHelper().AddPauseListener(
        +[](bool paused) { VideoNetwork::B().SetPauseInBackground(paused); });

    const auto advert = std::make_shared<GoogleVideoAdvertisement>();
    GoogleVideoAdvertisement* const self = advert.get();
    advert->mEnableServerVerification = !user_id.empty();
    // The device id is kept only for the test placement; for others mTestDeviceId stays empty.
    if (placement_id == TestPlacementId()) advert->mTestDeviceId = test_device_id;
    RewardedVideo::Events events = advert->CommonEvents();
    events.rewarded = [self] {
        self->mComplete = true;
        Log::Info("Advertisement.GoogleVideoAdvertisement : advertisement rewarded");
    };
    events.show_failed = [self](const std::string& why) {
        Log::Info("Advertisement.GoogleVideoAdvertisement : show advertisement failed , message : " + why);
        self->mFailedMessage = why;
    };
    events.closed = [self] { self->Report(); };
    advert->mVideo = VideoNetwork::B().Create({placement_id, user_id, custom_data}, std::move(events));
    return advert;
}

void GoogleVideoAdvertisement::Show() {
    if (!IsLoaded()) return;
    mShown = shared_from_this();
    mVideo->Show();
}

void GoogleVideoAdvertisement::Report() {
    // The default reason is set only if show_failed left none, so a reason from the network is
    // kept.
    if (!mComplete && mFailedMessage.empty()) {
        mFailedMessage = "close by user";
        Log::Info("Advertisement.GoogleVideoAdvertisement : close by user");
    }
    if (mComplete)
        Call(AdvertisementEvent::PerformCompleted);
    else
        Call(AdvertisementEvent::PerformFailed, mFailedMessage);
    AdvertisementUtils::RunOnMainThread([advert = weak_from_this()] {
        // The local alive holds the advert while mShown is cleared, so it isn't destroyed in the
        // middle of that assignment.
        if (const auto alive = advert.lock()) static_cast<GoogleVideoAdvertisement&>(*alive).mShown = nullptr;
    });
}

}  // namespace game::Advertisement
