#include "services/purchases/delayed_recharges.h"

#include "platform/system/guard.h"
#include "services/purchases/iap_helper.h"
#include "services/purchases/recharge.h"

namespace game {

constexpr double kPause = 3;  // seconds between two offers

DelayedRecharges& DelayedRecharges::Get() {
    static auto* s_recharges = new DelayedRecharges;
    return *s_recharges;
}

DelayedRecharges::Entry* DelayedRecharges::Find(const std::string& transaction_id) {
    for (auto& [id, entry] : m_entries)
        if (id == transaction_id) return &entry;
    return nullptr;
}

void DelayedRecharges::Handle(const IapTransaction& transaction) {
    Add(transaction);
    Find(transaction.m_transaction_id)->transaction = transaction;
    Hold(transaction.m_transaction_id);
}

void DelayedRecharges::Hold(const std::string& transaction_id) {
    if (Entry* entry = Find(transaction_id)) entry->is_handling = true;
}

bool DelayedRecharges::Add(const IapTransaction& transaction) {
    if (Find(transaction.m_transaction_id)) return false;
    m_entries.emplace_back(transaction.m_transaction_id, Entry{transaction});
    return true;
}

void DelayedRecharges::Settle(const std::string& transaction_id) {
    std::erase_if(m_entries, [&](const auto& entry) { return entry.first == transaction_id; });
}

void DelayedRecharges::TryAgain(const std::string& transaction_id) {
    if (Entry* entry = Find(transaction_id)) entry->is_handling = false;
}

// The latest of those offered least often: one that is always refused doesn't hold up the others.
void DelayedRecharges::OfferOne() {
    Entry* next = nullptr;
    for (auto& [id, entry] : m_entries)
        if (!entry.is_handling && (!next || entry.offers <= next->offers)) next = &entry;
    if (!next) return;
    next->is_handling = true;
    ++next->offers;
    const IapTransaction transaction = next->transaction;
    engine::Guarded("delayed recharge", [&] { Recharge::Confirm(transaction); });
}

engine::Step DelayedRecharges::OfferAll() {
    while (true) {
        OfferOne();
        co_await engine::Seconds{kPause};
    }
}

void DelayedRecharges::Start(IIapHelper& helper) {
    m_loop.Stop();
    m_loop = helper.Run(OfferAll());
}

void DelayedRecharges::Stop() {
    m_loop.Stop();
    m_entries.clear();
}

}  // namespace game
