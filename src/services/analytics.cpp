/*
 * Passes the game's events to two attribution services, a social network and a statistics service,
 * each behind its own class of static calls. An event usually meets a gate first, which asks for
 * the right build, a started service or a reported availability; what fails it is dropped, not
 * kept for later. It is then given the service's own name or token and its fields, and handed to
 * EventService. The statistics service keeps its state in one shared object, which its start
 * callbacks fill and the later calls read. The daily check compares a stored day with today and
 * reports a new day to three of the services.
 */
#include "services/analytics.h"

#include <algorithm>
#include <ctime>

#include "core/files/data_paths.h"
#include "core/files/file_util.h"
#include "core/json/json_line.h"
#include "core/settings/const.h"
#include "core/settings/util_user_data.h"
#include "net/log_util.h"
#include "platform/services/event_service.h"
#include "platform/services/push_service.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "services/purchases/iap_purchase_info.h"

namespace game {
namespace {

using engine::EventService;
using engine::Log;
using engine::Table;

std::string UserId() {
    return std::to_string(UtilUserData::GetUserId());
}

// Both must hold: the build carries the service, and Init has started it. AdjustUtil asks this
// just before it sends, after any token has been looked up.
bool TakesAttribution() {
    return Const::WITH_ADJUST && EventService::Attribution().IsStarted();
}

bool TakesSocialEvents() {
    return Const::IS_RELEASE && EventService::Social().IsStarted();
}

// Events in the table go out under the network's predefined names, so AchievedLevel becomes
// fb_mobile_level_achieved. Other events keep the name that NameOf gives.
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

// The name is logged before the gate, so a build that sends nothing still shows in its log what
// was tracked. The operation log gets a line only for events that were handed over.
void TrackSocial(const std::string& name, std::optional<float> value_to_sum,
                 const FlurryStat::Parameters& parameters) {
    Log::Info("track fb event:" + name);
    if (!TakesSocialEvents()) return;
    Table fields;
    for (const auto& [key, value] : parameters)
        fields.Set(key, value);
    if (value_to_sum) fields.Set("value_to_sum", *value_to_sum);
    EventService::Social().Track(name, fields);
    LogUtil::OperateLog("TrackMATAction[Facebook]:" + name);
}

constexpr std::pair<const char*, const char*> kTokens[] = {{"PurchaseTest", "test01"},
                                                           {"DAILY_FIRST_OPEN", "open01"},
                                                           {"Purchase", "buy001"},
                                                           {"castle_level_reach", "castl1"},
                                                           {"ExpeditionPass", "exped1"}};

struct Firebase {
    bool started = false;
    bool available = false;
    std::string token;
    std::function<void(std::string)> receiver;
};

// Created at the first use and never deleted, so a callback that comes during shutdown, when
// static objects are destroyed, still finds it.
Firebase& TheFirebase() {
    static auto* s_firebase = new Firebase;
    return *s_firebase;
}

void NotAvailable() {
    Log::Error("FirebaseUtil LogEvent:not Available: ");
    LogUtil::OperateLog("[Firebase]:LogEvent not Available");
}

// True until TrackDailyFirstOpen has run, so a question asked earlier gets a yes.
bool s_is_daily_first_login = true;

}  // namespace

void AdjustUtil::Init() {
    EventService::Attribution().Start(Const::Setting("attribution_key", ""),
                                      {{"environment", Const::IS_RELEASE ? "production" : "sandbox"},
                                       {"log_level", "verbose"},
                                       {"send_in_background", true},
                                       {"event_buffering", false},
                                       {"open_deferred_links", true}});
}

std::string AdjustUtil::GetAdjustDid() {
    return EventService::Attribution().DeviceId();
}

std::optional<std::string> AdjustUtil::TokenOf(const std::string& action_name) {
    // The setting's name is "event_token_" plus the action name, for example event_token_Purchase,
    // and the row's token goes along as the default. A name without a row is not looked up in the
    // settings at all.
    for (const auto& [name, token] : kTokens)
        if (name == action_name) return Const::Setting("event_token_" + action_name, token);
    Log::Error("Not Found Token, actionName = " + action_name);
    return {};
}

void AdjustUtil::TrackActionName(const std::string& action_name) {
    if (const auto token = TokenOf(action_name)) TrackTokenName(*token);
}

void AdjustUtil::TrackTokenName(const std::string& token) {
    if (!TakesAttribution()) return;
    EventService::Attribution().Track(token);
    LogUtil::OperateLog("TrackMATAction[Adjust]token:" + token);
}

void AdjustUtil::TrackRevenueAction(int32_t, double amount, const std::string& currency,
                                    const IapPurchaseInfo& purchase_info) {
    if (const auto token = TokenOf("Purchase"))
        TrackRevenueToken(*token, amount, currency, purchase_info.m_transaction_id,
                          purchase_info.m_product_id);
}

void AdjustUtil::TrackRevenueToken(const std::string& token, double amount, const std::string& currency,
                                   const std::string& certificate, const std::string& product_id) {
    if (!TakesAttribution()) return;
    EventService::Attribution().Track(token, {{"revenue", amount},
                                              {"currency", currency},
                                              {"transaction_id", certificate},
                                              {"productID", product_id},
                                              {"transactionID", certificate}});
    LogUtil::OperateLog("TrackMATAction[Adjust]iap:" + Util::FloatText(static_cast<float>(amount)));
}

void AdjustUtil::TrackCastleLevelUpAction(int32_t castle_lv) {
    if (const auto token = TokenOf("castle_level_reach")) TrackCastleLevelUpToken(*token, castle_lv);
}

void AdjustUtil::TrackCastleLevelUpToken(const std::string& token, int32_t level) {
    if (!TakesAttribution()) return;
    EventService::Attribution().Track(token, {{"level", std::to_string(level)}});
    LogUtil::OperateLog("TrackMATAction[Adjust]token:" + token);
}

void AdjustUtil::TrackAllAction() {
    if (!TakesAttribution()) return;
    // Reading the result of TokenOf unchecked relies on the names coming from the very table it
    // searches.
    for (const auto& [name, token] : kTokens)
        EventService::Attribution().Track(*TokenOf(name));
}

void KochavaUtil::Init() {
    EventService::SecondAttribution().Start(Const::Setting("second_attribution_key", ""));
}

std::string KochavaUtil::GetKochavaDid() {
    return EventService::SecondAttribution().DeviceId();
}

void KochavaUtil::TrackAction(MATEvent mat_event) {
    if (!Const::WITH_KOCHAVA) return;
    Log::Info("kochava mat_event: " + NameOf(mat_event));
    // Purchases share one event name and differ by their price, sent as US dollars. Other events
    // go out under their own name, with event_data empty except for OPEN_GAME, which carries
    // "open_game".
    if (!IsPurchase(mat_event))
        return TrackAction(NameOf(mat_event), mat_event == MATEvent::OPEN_GAME ? "open_game" : "");
    const float price = GetPurchasePrice(mat_event);
    EventService::SecondAttribution().Track(
        "IAP PURCHASE", {{"type", "purchase"}, {"price", price}, {"currency", "USD"}, {"user_id", UserId()}});
    LogUtil::OperateLog("TrackMATAction[Kochava]:IAP PURCHASE " + Util::FloatText(price));
}

float KochavaUtil::GetPurchasePrice(MATEvent mat_event) {
    return IsPurchase(mat_event) ? PriceOf(mat_event) : 0.99f;
}

void KochavaUtil::TrackAction(const std::string& event_name, const std::string& event_value) {
    if (!Const::WITH_KOCHAVA) return;
    LogUtil::OperateLog("TrackMATAction[Kochava]:" + event_name);
    EventService::SecondAttribution().Track(event_name, {{"event_data", event_value}, {"user_id", UserId()}});
}

void FlurryStat::TrackFacebookActivateApp() {
    EventService::Social().Track("activate_app");
}

void FlurryStat::InitFacebook() {
    if (!Const::IS_RELEASE || engine::Device::Facts()->in_editor) return;
    // If the service already runs, this only reports an activation. On the first start the report
    // waits for the callback, and none is sent when the service turns out to be unavailable.
    if (EventService::Social().IsStarted()) {
        Log::Info("send facebook activate app");
        return TrackFacebookActivateApp();
    }
    Log::Info("start init facebook");
    EventService::Social().Start(Const::Setting("social_app_id", ""), {}, [](bool available) {
        if (!available) return;
        Log::Info("init facebook suc");
        TrackFacebookActivateApp();
        Log::Info("ActivateApp facebook suc");
    });
}

void FlurryStat::TrackFacebookEvent(MATEvent mat_event, std::optional<float> value_to_sum,
                                    const Parameters& parameters) {
    // Purchase events stop here; LogPurchase is the way that carries an amount and a currency. The
    // overload that takes a name makes no such check.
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

void FirebaseUtil::Init() {
    // The mark is set before the answer comes, so a second call in between starts nothing. It also
    // stays when the answer is "unavailable", so there is no further attempt in the same run, and
    // no push token either.
    if (TheFirebase().started) return;
    TheFirebase().started = true;
    EventService::Analytics().Start(Const::Setting("analytics_key", ""), {}, [](bool available) {
        Firebase& firebase = TheFirebase();
        firebase.available = available;
        if (!available)
            return Log::Info(
                "FirebaseUtil messaging:Could not resolve all Firebase dependencies: unavailable");
        Log::Info("FirebaseUtil FirebaseId: " + GetFirebaseId());
        engine::PushService::Get().Start([](const std::string& token) {
            // The token is stored first, so a receiver that asks for it again is answered at once.
            // The receiver is taken out before it is called, so it runs once even if another token
            // comes later.
            TheFirebase().token = token;
            if (auto receiver = std::exchange(TheFirebase().receiver, nullptr)) receiver(token);
            Log::Info("FirebaseUtil messaging:OnTokenReceived");  // whoever holds the token can push
        });
    });
}

bool FirebaseUtil::IsAvailable() {
    return TheFirebase().available;
}

std::string FirebaseUtil::GetFirebaseId() {
    return EventService::Analytics().DeviceId();
}

void FirebaseUtil::GetTokenId(std::function<void(std::string)> receiver) {
    Firebase& firebase = TheFirebase();
    // While the token is unknown there is room for one receiver: a later one replaces it, and an
    // empty one clears it.
    if (firebase.token.empty())
        firebase.receiver = std::move(receiver);
    else if (receiver)
        receiver(firebase.token);
}

void FirebaseUtil::LogLogin() {
    LogEvent("login");
}

void FirebaseUtil::LogEvent(const std::string& event_name) {
    if (!IsAvailable()) return NotAvailable();
    EventService::Analytics().Track(event_name);
}

void FirebaseUtil::LogEvent(const std::string& event_name, const Table& parameters) {
    if (!IsAvailable()) return NotAvailable();
    Table fields;
    for (const auto& [key, value] : parameters)
        if (value.IsText() || value.IsNumeric()) fields.Set(key, value);
    // A single parameter of a kind that does not count takes the event with it.
    if (parameters.Size() == 1 && fields.Empty()) return;
    // An event without parameters, or with two that were both left out, still goes out with an
    // empty table.
    EventService::Analytics().Track(event_name, fields);
}

void MATStat::TrackDailyFirstOpen() {
    // The day is taken in UTC, so it changes at the same moment for all players, whatever their
    // time zone.
    const time_t now = engine::Time::UnixSeconds();
    tm utc = {};
    gmtime_r(&now, &utc);
    char today[64];
    std::strftime(today, sizeof today, "%A, %d %B %Y", &utc);

    const std::string path = Util::GetPersistentDataPath() + "track_info.txt";
    CFileUtil::CreateDirectory(Util::GetPersistentDataPath());
    std::string text;
    const FileRead read = CFileUtil::ReadText(path, text);
    // A failed read counts as not the first start, so a file that cannot be read does not report a
    // new day at each start. Only the first line is compared, so a line break after the day does
    // not matter. Once the day is saved, another call on that day turns the flag to false.
    s_is_daily_first_login = read != FileRead::Failed && text.substr(0, text.find('\n')) != today;
    if (!s_is_daily_first_login) return;
    CFileUtil::SaveFile(path, today);
    // Without an earlier file there is no previous day to compare with: the flag stays true and
    // today is stored, but no event is sent.
    if (read == FileRead::Missing) return;
    KochavaUtil::TrackAction(MATEvent::DAILY_FIRST_OPEN);
    FlurryStat::TrackFacebookEvent(MATEvent::DAILY_FIRST_OPEN);
    AdjustUtil::TrackActionName("DAILY_FIRST_OPEN");
}

bool MATStat::DailyFirstLogin() {
    return s_is_daily_first_login;
}

}  // namespace game
