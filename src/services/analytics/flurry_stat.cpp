/*
 * Sends app events to the social network's service. Both TrackFacebookEvent overloads end in
 * TrackSocial, which sends only from a release build whose service has started; LogPurchase makes
 * the same check. InitFacebook starts the service and reports the activation, so it has to come
 * before events that should arrive.
 */
#include "services/analytics/flurry_stat.h"

#include <utility>

#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "net/log_util.h"
#include "platform/services/event_service.h"
#include "platform/system/device.h"
#include "platform/system/log.h"

namespace game {

using engine::EventService;
using engine::Log;
using engine::Table;

namespace {

bool TakesSocialEvents() {
    return Const::IS_RELEASE && EventService::Social().IsStarted();
}

// Events with a predefined name of the service get that one, and the rest keep their own:
// AchievedLevel becomes "fb_mobile_level_achieved", CASTLE_6 stays "CASTLE_6".
std::string SocialName(MATEvent event) {
    constexpr std::pair<MATEvent, const char*> kNames[] = {
        {MATEvent::AchievedLevel, "fb_mobile_level_achieved"},
        {MATEvent::SpentCredits, "fb_mobile_spent_credits"},
        {MATEvent::UnlockedAchievement, "fb_mobile_achievement_unlocked"},
        {MATEvent::CompletedRegistration, "fb_mobile_complete_registration"},
        {MATEvent::CompletedTutorial, "fb_mobile_tutorial_completion"},
        {MATEvent::InitiatedCheckout, "fb_mobile_initiated_checkout"},
        {MATEvent::Purchased, "fb_mobile_purchase"},
    };
    for (const auto& [known, name] : kNames)
        if (known == event) return name;
    return NameOf(event);
}

void TrackSocial(const std::string& name, std::optional<float> value_to_sum,
                 const FlurryStat::Parameters& parameters) {
    Log::Info("track fb event:" + name);
    // The log line above is written even when the event is dropped here.
    if (!TakesSocialEvents()) return;
    Table fields;
    for (const auto& [key, value] : parameters)
        fields.Set(key, value);
    // Without a value the field is left out, while a given 0 is still sent.
    if (value_to_sum) fields.Set("value_to_sum", *value_to_sum);
    EventService::Social().Track(name, fields);
    LogUtil::OperateLog("TrackMATAction[Facebook]:" + name);
}

}  // namespace

// Checks neither the build nor the start; InitFacebook calls it after both are settled.
void FlurryStat::TrackFacebookActivateApp() {
    EventService::Social().Track("activate_app");
}

void FlurryStat::InitFacebook() {
    if (!Const::IS_RELEASE || engine::Device::Facts()->in_editor) return;
    // A later call finds the service running and only reports another activation.
    if (EventService::Social().IsStarted()) {
        Log::Info("send facebook activate app");
        return TrackFacebookActivateApp();
    }
    Log::Info("start init facebook");
    EventService::Social().Start(Const::Setting(setting::kSocialAppId), {}, [](bool available) {
        if (!available) return;
        Log::Info("init facebook suc");
        TrackFacebookActivateApp();
        Log::Info("ActivateApp facebook suc");
    });
}

void FlurryStat::TrackFacebookEvent(MATEvent mat_event, std::optional<float> value_to_sum,
                                    const Parameters& parameters) {
    // BUY_50_GEMS to BUY_550_GEMS end here without a log line. Purchased lies outside that range
    // and passes as "fb_mobile_purchase".
    if (!IsPurchase(mat_event)) TrackSocial(SocialName(mat_event), value_to_sum, parameters);
}

void FlurryStat::TrackFacebookEvent(const std::string& event_name, std::optional<float> value_to_sum) {
    TrackSocial(event_name, value_to_sum, {});
}

void FlurryStat::LogPurchase(float amount, const std::string& currency, const Parameters& parameters) {
    if (!TakesSocialEvents()) return;
    Table fields{{"amount", amount}, {"currency", currency}};
    for (const auto& [key, value] : parameters)
        fields.Set(key, value);
    EventService::Social().Track("purchase", fields);
}

}  // namespace game
