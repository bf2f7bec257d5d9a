/*
 * Starts the outside services that the scripts name, describes the player to the crash reports,
 * and passes game events on by number. InitSdk walks a fixed table, so the table and not the
 * caller sets the order. The two ad networks are not in it: for them only a flag is stored.
 */
#include "app/sdk_start.h"

#include <set>

#include "core/bus/bin_database.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/settings/url_replace_model.h"
#include "core/settings/util_user_data.h"
#include "core/text/time_text.h"
#include "platform/services/crash_service.h"
#include "resources/svr_meta_manager.h"
#include "services/ai_help_util.h"
#include "services/analytics/firebase_util.h"
#include "services/analytics/flurry_stat.h"
#include "services/analytics/kochava_util.h"
#include "services/analytics/mat_event.h"
#include "services/analytics/mat_stat.h"
#include "services/max_sdk_util.h"

namespace game {
namespace {

void StartCrashReports() {
    engine::CrashService& service = engine::CrashService::Get();
    // The settings are made before Start, the handler is set after it.
    service.SetDebugMode(!Const::IS_RELEASE);
    if (!Const::IS_RELEASE) service.SetQuitAfterReport(true);
    service.SetDefaults("Bugly", Const::CLIENT_AD_VERSION(), Util::GetDeviceId(), 0);
    service.SetReportExceptionsOnly();
    service.Start(Const::BUGLY_APP_ID());
    service.SetHandler(true);
}

// In the order in which they start.
constexpr struct {
    const char* name;
    void (*start)();
} kServices[] = {
    {"bugly", &StartCrashReports},     {"max_sdk", &MaxSDKUtil::Init},
    {"kochava", &KochavaUtil::Init},   {"facebook", &FlurryStat::InitFacebook},
    {"firebase", &FirebaseUtil::Init}, {"ai_help", &AIHelpUtil::InitAIHelp},
};

}  // namespace

void InitSdk(const std::vector<std::string>& names) {
    // As a set, a name given twice starts its service once, and unknown names have no effect. With
    // {"firebase", "bugly", "bugly"}, bugly starts first, then firebase, and both flags below
    // become false.
    const std::set<std::string> wanted(names.begin(), names.end());
    for (const auto& service : kServices)
        if (wanted.contains(service.name)) service.start();
    UtilUserData::can_init_audience_network = wanted.contains("audience_network");
    UtilUserData::can_init_google_ad = wanted.contains("google_ad");
}

void BuglyInitParam() {
    engine::CrashService& service = engine::CrashService::Get();
    const std::string environment(UrlReplaceModel::SelectedName());
    const int32_t user = BinDatabase::UserId();
    // Without a positive id no user is set. Outside a release the environment goes in front: user
    // 42 in "test" would be "test-42", in a release just "42".
    if (user > 0) service.SetUser((Const::IS_RELEASE ? "" : environment + "-") + std::to_string(user));
    service.AddSceneData("Server Id", std::to_string(BinDatabase::ServerId()));
    service.AddSceneData("Unique Id", Util::GetDeviceId());
    service.AddSceneData("Build Time", Util::SecToYMDHMS(Const::BUILD_VERSION_TIME()));
    service.AddSceneData("Meta Version", SvrMetaManager::MetaVersion);
    service.AddSceneData("Environment", environment);
}

// The two bounds make three ranges: 49 goes to Kochava, Facebook and MATStat, 50 to 99 to Facebook
// alone, and 100 upwards to Kochava alone.
void TrackMATAction(int32_t mat_event_type) {
    constexpr int32_t kFirstSocial = 50;
    constexpr int32_t kFirstDungeon = 100;
    const auto event = static_cast<MATEvent>(mat_event_type);
    if (mat_event_type < kFirstSocial || mat_event_type >= kFirstDungeon) KochavaUtil::TrackAction(event);
    if (mat_event_type < kFirstDungeon) FlurryStat::TrackFacebookEvent(event);
    if (mat_event_type < kFirstSocial) MATStat::TrackAction(event);
}

}  // namespace game
