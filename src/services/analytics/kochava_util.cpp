/*
 * Starts the second attribution service and sends it events, each with the current user's id.
 * Events given as MATEvent split in two: purchases share one name and carry a price, while the
 * others go by their own name through the text overload. Both overloads do nothing in builds
 * without WITH_KOCHAVA.
 */
#include "services/analytics/kochava_util.h"

#include "core/json/json_line.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "core/settings/util_user_data.h"
#include "net/log_util.h"
#include "platform/services/event_service.h"
#include "platform/system/log.h"

namespace game {

using engine::EventService;
using engine::Log;

namespace {

std::string UserId() {
    return std::to_string(UtilUserData::GetUserId());
}

}  // namespace

void KochavaUtil::Init() {
    EventService::SecondAttribution().Start(Const::Setting(setting::kSecondAttributionKey));
}

std::string KochavaUtil::GetKochavaDid() {
    return EventService::SecondAttribution().DeviceId();
}

void KochavaUtil::TrackAction(MATEvent mat_event) {
    if (!Const::WITH_KOCHAVA) return;
    Log::Info("kochava mat_event: " + NameOf(mat_event));
    // The text overload writes the operation log for these events; the purchase path below writes
    // its own.
    if (!IsPurchase(mat_event))
        return TrackAction(NameOf(mat_event), mat_event == MATEvent::OPEN_GAME ? "open_game" : "");
    const float price = GetPurchasePrice(mat_event);
    // The price tells purchases apart: BUY_100_GEMS is sent with 9.99.
    EventService::SecondAttribution().Track(
        "IAP PURCHASE", {{"type", "purchase"}, {"price", price}, {"currency", "USD"}, {"user_id", UserId()}});
    LogUtil::OperateLog("TrackMATAction[Kochava]:IAP PURCHASE " + Util::FloatText(price));
}

float KochavaUtil::GetPurchasePrice(MATEvent mat_event) {
    // TrackAction asks only for purchases, so the 0.99 is for other callers: CASTLE_6 gives 0.99
    // here but 0 from PriceOf.
    return IsPurchase(mat_event) ? PriceOf(mat_event) : 0.99f;
}

void KochavaUtil::TrackAction(const std::string& event_name, const std::string& event_value) {
    if (!Const::WITH_KOCHAVA) return;
    LogUtil::OperateLog("TrackMATAction[Kochava]:" + event_name);
    EventService::SecondAttribution().Track(event_name, {{"event_data", event_value}, {"user_id", UserId()}});
}

}  // namespace game
