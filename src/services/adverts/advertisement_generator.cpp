/*
 * Makes video adverts of two networks behind one interface and keeps track of whether a generator
 * is paused. The base class holds the placement id, the test mode and the pause; each subclass
 * passes the id and its own settings to its network's Make. These are read at each Generate, so
 * test mode and server verification have to be set before the adverts they are meant for. Generate
 * doesn't look at the pause: callers ask IsEnable first.
 */
#include "services/adverts/advertisement_generator.h"

#include <utility>

#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "core/settings/util_user_data.h"
#include "platform/engine/class.h"
#include "platform/engine/scene_object.h"
#include "platform/system/error.h"
#include "platform/system/log.h"
#include "services/adverts/advertisement_utils.h"
#include "services/adverts/facebook_video_advertisement.h"
#include "services/adverts/google_video_advertisement.h"

namespace game::Advertisement {
namespace {

constexpr const char* FACEBOOK_TEST_ID_PREFIX = "VID_HD_16_9_15S_APP_INSTALL#";

// Returns the text so that it can stand in a member initializer. It throws there, before the
// object is complete, so no generator with an empty id comes into being.
std::string NotEmpty(std::string text, const char* complaint) {
    if (text.empty()) throw engine::ArgumentError(complaint);
    return text;
}

}  // namespace

IVideoAdvertisementGenerator::IVideoAdvertisementGenerator(std::string placement_id)
    : mPlacementId(NotEmpty(std::move(placement_id), "the placement ids is null or empty")) {
    AdvertisementUtils::GetHelper();  // before a network reports anything from elsewhere
}

void IVideoAdvertisementGenerator::SetAsTest() {
    // exchange returns the former value, so a second call changes nothing. The test id replaces
    // the real one, which isn't kept.
    if (std::exchange(mIsTest, true)) return;
    mPlacementId = GetTestPlacementId(mPlacementId);
    engine::Log::Info("Advertisement.BaseVideoAdvertisementGenerator : set as test, test placement id : " +
                      mPlacementId + " , generator : " + engine::ClassInfo::OfType(typeid(*this)).Name());
}

// A pause for a time doesn't shorten one for good: mIsDisabledForever stays set until Enable is
// called.
void IVideoAdvertisementGenerator::Disable(bool forever) {
    mIsDisabled = true;
    if (forever)
        mIsDisabledForever = true;
    else
        mEnableTime = AdvertisementUtils::GetCurrentTimestamp() +
                      AdvertisementAdvancedSettings::Instance().DisableIntervalWhileLoadFailed;
}

void IVideoAdvertisementGenerator::Enable() {
    mIsDisabled = mIsDisabledForever = false;
}

// More than a query: it ends a pause that has run out. With an interval of 60 and a pause begun at
// 1000, mEnableTime is 1060. At 1030, 30 are left and the answer is false; at 1060 nothing is left
// and it is true; at 900, 160 are left, more than the interval, so it is true as well.
bool IVideoAdvertisementGenerator::IsEnable() {
    if (!mIsDisabled) return true;
    // If more than the whole pause is left, the device's clock was set back, and the pause ends.
    const int64_t left = mEnableTime - AdvertisementUtils::GetCurrentTimestamp();
    const bool is_resting =
        left > 0 && left <= AdvertisementAdvancedSettings::Instance().DisableIntervalWhileLoadFailed;
    if (mIsDisabledForever || is_resting) return false;
    Enable();
    return true;
}

FacebookVideoAdvertisementGenerator::FacebookVideoAdvertisementGenerator(std::string placement_id,
                                                                         engine::SceneObject* host)
    : IVideoAdvertisementGenerator(std::move(placement_id)),
      mHostObject(host ? host : &AdvertisementUtils::GetHostObject()) {}

AdvertisementPtr FacebookVideoAdvertisementGenerator::Generate() {
    // The caller gets an object rather than null when the network can't be started.
    if (!UtilUserData::can_init_audience_network) return std::make_shared<InvalidAdvertisement>();
    return FacebookVideoAdvertisement::Make(GetPlacementId(), mHostObject.Get(), mUserId, mRewardId);
}

void FacebookVideoAdvertisementGenerator::EnableServerVerification(std::string user_id,
                                                                   std::string reward_id) {
    mUserId = std::move(user_id);
    mRewardId = std::move(reward_id);
}

std::string FacebookVideoAdvertisementGenerator::GetTestPlacementId(const std::string& placement_id) const {
    // The prefix may stand anywhere in the id, and an id that has it is returned unchanged rather
    // than prefixed twice.
    if (placement_id.find(FACEBOOK_TEST_ID_PREFIX) == std::string::npos)
        return FACEBOOK_TEST_ID_PREFIX + placement_id;
    engine::Log::Info(
        "Advertisement.FacebookVideoAdvertisementGenerator : the placement id is test id already");
    return placement_id;
}

// An empty setting raises the same argument error as an empty id given to the constructor below.
GoogleVideoAdvertisementGenerator::GoogleVideoAdvertisementGenerator(std::string placement_id)
    : GoogleVideoAdvertisementGenerator(Const::Setting(setting::kVideoApplicationId),
                                        std::move(placement_id)) {}

GoogleVideoAdvertisementGenerator::GoogleVideoAdvertisementGenerator(std::string application_id,
                                                                     std::string placement_id)
    : IVideoAdvertisementGenerator(std::move(placement_id)),
      mApplicationId(
          NotEmpty(std::move(application_id), "application id could not be a null or empty value")) {}

AdvertisementPtr GoogleVideoAdvertisementGenerator::Generate() {
    return GoogleVideoAdvertisement::Make(mApplicationId, GetPlacementId(), mUserId, mCustomData,
                                          mTestDeviceId);
}

void GoogleVideoAdvertisementGenerator::EnableServerVerification(std::string user_id,
                                                                 std::string custom_data) {
    mUserId = std::move(user_id);
    mCustomData = std::move(custom_data);
}

// The given id is ignored, so in test mode the generators of this network share one placement.
std::string GoogleVideoAdvertisementGenerator::GetTestPlacementId(const std::string&) const {
    return GoogleVideoAdvertisement::TestPlacementId();
}

}  // namespace game::Advertisement
