#include "services/purchases/purchase_state.h"

#include <utility>

#include "core/settings/const.h"

namespace game {
namespace {

constexpr PurchaseRecords::Kind kBegun = {
    Const::IAP_PURCHASE_RECORD_FILE,
    "[IAP_TRACK] Unknow Exception loading file in LoadIapPurchaseRecords, file: ",
    "[IAP_TRACK] Deserilize json fail, json: ",
    "[IAP_TRACK] Found duplicate record, product_id: ",
    "[IAP_TRACK] Unknow Exception in SaveIapPurchaseInfoDict!",
    false};
constexpr PurchaseRecords::Kind kLastFailed = {
    Const::LAST_FAILED_IAP_PURCHASE_RECORD_FILE,
    "[IAP_TRACK] Unknow Exception loading file in LoadLastFailedIapPurchaseRecords, file: ",
    "[IAP_TRACK] Deserilize last failed json fail, json: ",
    "[IAP_TRACK] Found duplicate last failed record, product_id: ",
    "[IAP_TRACK] Unknow Exception in SaveLastFailedIapPurchaseInfoDict!",
    false};
constexpr PurchaseRecords::Kind kAwaiting = {
    Const::AWAITING_CONFIRM_IAP_PURCHASE_RECORD_FILE,
    "[IAP_TRACK] Unknow Exception loading file in LoadAwaitConfirmIapPurchaseRecords, file: ",
    "[IAP_TRACK] Deserilize json fail in LoadAwaitConfirmIapPurchaseRecords, json: ",
    "[IAP_TRACK] Found duplicate record in LoadAwaitConfirmIapPurchaseRecords , transaction_id: ",
    "[IAP_TRACK] Unknow Exception in SaveAwaitingConfirmIapPurchaseInfoDict!",
    true};

}  // namespace

PurchaseState::PurchaseState() : begun(kBegun), last_failed(kLastFailed), awaiting(kAwaiting) {}

PurchaseState& PurchaseState::Get() {
    static auto* s_state = new PurchaseState;
    return *s_state;
}

void PurchaseState::Reset() {
    PurchaseState fresh;
    fresh.err_code = err_code;
    fresh.svr_err_code = svr_err_code;
    fresh.begun = std::move(begun);
    fresh.last_failed = std::move(last_failed);
    fresh.awaiting = std::move(awaiting);
    *this = std::move(fresh);
}

}  // namespace game
