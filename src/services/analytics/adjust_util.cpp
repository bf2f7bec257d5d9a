/*
 * Reports game actions to the first attribution service, which knows events by tokens. TokenOf
 * turns an action name into a token, and the token calls send it only if the build carries the
 * service and it has started; otherwise the event is dropped. Purchases and castle levels take the
 * same path and add their own fields.
 */
#include "services/analytics/adjust_util.h"

#include <utility>

#include "core/json/json_line.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "net/log_util.h"
#include "platform/services/event_service.h"
#include "platform/system/log.h"
#include "services/purchases/iap_purchase_info.h"

namespace game {

using engine::EventService;
using engine::Log;

namespace {

bool TakesAttribution() {
    return Const::WITH_ADJUST && EventService::Attribution().IsStarted();
}

// Each row pairs an action name with its default token. TrackAllAction walks the same rows, so a
// row added here is also sent by it.
constexpr std::pair<const char*, const char*> kTokens[] = {{"PurchaseTest", "test01"},
                                                           {"DAILY_FIRST_OPEN", "open01"},
                                                           {"Purchase", "buy001"},
                                                           {"castle_level_reach", "castl1"},
                                                           {"ExpeditionPass", "exped1"}};

}  // namespace

void AdjustUtil::Init() {
    EventService::Attribution().Start(Const::Setting(setting::kAttributionKey),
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
    // The setting is put together from the common prefix and the action name, with the row's token
    // as its default. A name without a row ends in the error line and an empty result, so callers
    // must check it.
    for (const auto& [name, token] : kTokens)
        if (name == action_name)
            return Const::Setting({std::string(setting::kEventToken) + action_name, token});
    Log::Error("Not Found Token, actionName = " + action_name);
    return {};
}

// The token is looked up before the gate is asked, so an unknown name is logged even in builds
// that send nothing.
void AdjustUtil::TrackActionName(const std::string& action_name) {
    if (const auto token = TokenOf(action_name)) TrackTokenName(*token);
}

void AdjustUtil::TrackTokenName(const std::string& token) {
    if (!TakesAttribution()) return;
    EventService::Attribution().Track(token);
    LogUtil::OperateLog("TrackMATAction[Adjust]token:" + token);
}

// The first parameter is ignored. The purchase supplies only the two ids; amount and currency are
// the caller's.
void AdjustUtil::TrackRevenueAction(int32_t, double amount, const std::string& currency,
                                    const IapPurchaseInfo& purchase_info) {
    if (const auto token = TokenOf("Purchase"))
        TrackRevenueToken(*token, amount, currency, purchase_info.m_transaction_id,
                          purchase_info.m_product_id);
}

void AdjustUtil::TrackRevenueToken(const std::string& token, double amount, const std::string& currency,
                                   const std::string& certificate, const std::string& product_id) {
    if (!TakesAttribution()) return;
    // The transaction id goes out under two keys, transaction_id and transactionID. The amount is
    // sent as a double and narrowed to float only for the log line.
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
    // The level travels as text, so level 12 is sent as "12".
    EventService::Attribution().Track(token, {{"level", std::to_string(level)}});
    LogUtil::OperateLog("TrackMATAction[Adjust]token:" + token);
}

void AdjustUtil::TrackAllAction() {
    if (!TakesAttribution()) return;
    // Sends five bare events, so the purchase has no revenue and the castle event no level.
    // TokenOf finds each name because it searches this same table.
    for (const auto& [name, token] : kTokens)
        EventService::Attribution().Track(*TokenOf(name));
}

}  // namespace game
