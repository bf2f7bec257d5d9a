/*
 * Keeps recorded payments in the shared purchase state and offers them for confirmation one at a
 * time, with a pause of three seconds. Add fills the list and Start runs the loop on the helper.
 */
#include "services/purchases/delayed_recharges.h"

#include "platform/system/guard.h"
#include "services/purchases/iap_helper.h"
#include "services/purchases/purchase_state.h"
#include "services/purchases/recharge.h"

namespace game {
namespace {

constexpr double kPause = 3;  // seconds between two offers

// The latest of those offered least often: one that is always refused doesn't hold up the others.
void OfferOne() {
    const PurchaseState& state = PurchaseState::Get();
    PurchasePtr next;
    for (const PurchasePtr& purchase : state.shop.paid) {
        const bool is_idle = purchase->At() == Purchase::Stage::Paid && !state.IsNormal(purchase);
        // With <= the later of two equals wins: offer counts 1, 0, 0 pick the third, then the
        // second.
        if (is_idle && (!next || purchase->offers <= next->offers)) next = purchase;
    }
    if (!next) return;
    // Counted before the attempt, so a failing one also moves back in the order.
    ++next->offers;
    const IapTransaction payment = next->payment;
    engine::Guarded("delayed recharge", [&] { Recharge::Confirm(payment); });
}

engine::Step OfferAll() {
    while (true) {
        OfferOne();
        co_await engine::RealSeconds{kPause};
    }
}

}  // namespace

bool DelayedRecharges::Add(const PurchaseRecord& record) {
    PurchaseState& state = PurchaseState::Get();
    // The transaction id decides, so a payment is listed once.
    if (state.FindPaid(record->m_transaction_id)) return false;
    state.shop.paid.push_back(std::make_shared<Purchase>(record, record->Transaction(), true));
    return true;
}

void DelayedRecharges::Start(IIapHelper& helper) {
    engine::StepHandle& offers = PurchaseState::Get().shop.offers;
    // Ends an earlier loop, so a second Start doesn't leave two running.
    offers.Stop();
    offers = helper.Run(OfferAll());
}

}  // namespace game
