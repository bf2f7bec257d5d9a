/*
 * Plays rewarded videos of network B. Make starts the network, wires the events and creates the
 * video. The reward and failure events only note what happened, and Report draws the outcome from
 * that when the video closes. While shown, the advert holds itself through mShown, which Report
 * lets go on the main thread.
 */
#include "services/adverts/google_video_advertisement.h"

#include <utility>

#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "platform/system/log.h"
#include "services/adverts/advertisement_utils.h"

namespace game::Advertisement {

using engine::Log;
using engine::RewardedVideo;
using engine::VideoNetwork;

std::string GoogleVideoAdvertisement::TestPlacementId() {
    return Const::Setting(setting::kVideoTestPlacement);
}

AdvertisementPtr GoogleVideoAdvertisement::Make(const std::string& application_id,
                                                const std::string& placement_id, const std::string& user_id,
                                                const std::string& custom_data,
                                                const std::string& test_device_id) {
    static bool s_is_started = false;
    // The application id of the first call counts; those of later calls are ignored.
    if (!std::exchange(s_is_started, true)) VideoNetwork::B().Start(application_id);
    // Done for each advert, so a helper that was made anew gets the listener too, while
    // AddPauseListener keeps it single.
    AdvertisementUtils::GetHelper().AddPauseListener(
        +[](bool paused) { VideoNetwork::B().SetPauseInBackground(paused); });

    const auto advert = std::make_shared<GoogleVideoAdvertisement>();
    GoogleVideoAdvertisement* const self = advert.get();
    advert->mEnableServerVerification = !user_id.empty();
    if (placement_id == TestPlacementId()) advert->mTestDeviceId = test_device_id;
    RewardedVideo::Events events = advert->CommonEvents();
    // Replaces the handler from CommonEvents, so it has to set mComplete itself.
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
    // Neither a reward nor a reason is taken to mean that the viewer left early. A reward wins
    // over a failure message: with both, PerformCompleted is sent.
    if (!mComplete && mFailedMessage.empty()) {
        mFailedMessage = "close by user";
        Log::Info("Advertisement.GoogleVideoAdvertisement : close by user");
    }
    if (mComplete)
        Call(AdvertisementEvent::PerformCompleted);
    else
        Call(AdvertisementEvent::PerformFailed, mFailedMessage);
    AdvertisementUtils::RunOnMainThread([advert = weak_from_this()] {
        if (const auto alive = advert.lock()) static_cast<GoogleVideoAdvertisement&>(*alive).mShown = nullptr;
    });
}

}  // namespace game::Advertisement
