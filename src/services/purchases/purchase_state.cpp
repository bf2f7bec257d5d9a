/*
 * Keeps the session's purchase state and searches it. Three constants give each record store its
 * file and log texts, and the constructor binds one to each store. Both searches go through
 * shop.paid from its front and return null when nothing matches, so callers test the result.
 */
#include "services/purchases/purchase_state.h"

#include <algorithm>

#include "core/bus/session.h"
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
// The two kinds above are looked up by product. These go by transaction id, so two payments for
// the same product can both be on record.
constexpr PurchaseRecords::Kind kAwaiting = {
    Const::AWAITING_CONFIRM_IAP_PURCHASE_RECORD_FILE,
    "[IAP_TRACK] Unknow Exception loading file in LoadAwaitConfirmIapPurchaseRecords, file: ",
    "[IAP_TRACK] Deserilize json fail in LoadAwaitConfirmIapPurchaseRecords, json: ",
    "[IAP_TRACK] Found duplicate record in LoadAwaitConfirmIapPurchaseRecords , transaction_id: ",
    "[IAP_TRACK] Unknow Exception in SaveAwaitingConfirmIapPurchaseInfoDict!",
    true};

SessionPart<PurchaseState> s_state;

}  // namespace

PurchaseState::PurchaseState() : begun(kBegun), last_failed(kLastFailed), awaiting(kAwaiting) {}

PurchaseState& PurchaseState::Get() {
    return *s_state;
}

// Settled purchases stay in the list and match too, so the caller has to look at the stage.
PurchasePtr PurchaseState::FindPaid(const std::string& transaction_id) const {
    for (const PurchasePtr& purchase : shop.paid)
        if (purchase->payment.m_transaction_id == transaction_id) return purchase;
    return nullptr;
}

PurchasePtr PurchaseState::FindTakenUp() const {
    for (const PurchasePtr& purchase : shop.paid)
        if (purchase->IsTakenUp()) return purchase;
    return nullptr;
}

bool PurchaseState::IsProcessing() const {
    // A normal purchase counts from the moment it is set, even while it is still at the store.
    // Another one counts only while its request is out, not while it waits for the login.
    return shop.normal || std::any_of(shop.paid.begin(), shop.paid.end(), [](const PurchasePtr& purchase) {
               return purchase->At() == Purchase::Stage::AtServer;
           });
}

}  // namespace game
