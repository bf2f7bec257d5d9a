/*
 * Starts the advert mediation and, when that reports it has started, the first attribution
 * service. Full-screen adverts are loaded and shown for one configured unit, and both calls need a
 * started mediation. Callbacks for them are registered separately and go straight to the
 * mediation's events.
 */
#include "services/max_sdk_util.h"

#include <string>

#include "core/bus/bin_database.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "platform/services/ad_mediation.h"
#include "platform/system/log.h"
#include "services/analytics/adjust_util.h"

namespace game {
namespace {

std::string InterstitialAdUnitId() {
    return Const::Setting(setting::kInterstitialUnit);
}

bool IsStarted() {
    const bool is_started = engine::AdMediation::Get().IsStarted();
    if (!is_started) engine::Log::Error("MAX SDK is not initialized");
    return is_started;
}

}  // namespace

void MaxSDKUtil::Init() {
    const std::string key = Const::Setting(setting::kAdMediationKey);
    // Without a key nothing is started, so AdjustUtil::Init isn't called from here either.
    if (key.empty()) return;
    engine::Log::Error("MaxSDKUtil Init -----");
    engine::AdMediation& service = engine::AdMediation::Get();
    // Set, not added: a reload starts the services again.
    service.onStarted.Set([] {
        engine::Log::Error("MAX SDK Initialized");
        AdjustUtil::Init();
    });
    service.SetKey(key);
    if (!Const::IS_RELEASE) service.SetVerbose(true);
    // An id of 0 or below isn't passed on.
    if (const int32_t user = BinDatabase::UserId(); user > 0) {
        engine::Log::Error("userID = " + std::to_string(user));
        service.SetUser(std::to_string(user));
    }
    // Comes last, so the start finds the handler, the key and the user in place.
    service.Start();
}

void MaxSDKUtil::SetInterstitialAdCallback(AdCallback loaded, AdFailureCallback load_failed,
                                           AdFailureCallback failed_to_display, AdCallback dismissed) {
    engine::AdMediation& service = engine::AdMediation::Get();
    // Added, not set as in Init: a second call registers its callbacks beside the earlier ones.
    // Empty ones are skipped.
    if (loaded) service.onLoaded.Add(std::move(loaded));
    if (load_failed) service.onLoadFailed.Add(std::move(load_failed));
    if (failed_to_display) service.onShowFailed.Add(std::move(failed_to_display));
    if (dismissed) service.onHidden.Add(std::move(dismissed));
}

void MaxSDKUtil::LoadInterstitial() {
    if (IsStarted()) engine::AdMediation::Get().Load(InterstitialAdUnitId());
}

void MaxSDKUtil::ShowInterstitialAd(const std::function<void()>& not_ready) {
    // Returns without calling not_ready, which is only for a started mediation whose advert isn't
    // ready.
    if (!IsStarted()) return;
    if (engine::AdMediation::Get().IsReady(InterstitialAdUnitId()))
        engine::AdMediation::Get().Show(InterstitialAdUnitId());
    else if (not_ready)
        not_ready();
}

}  // namespace game
