/*
 * Drives the store's billing and turns its events into the callbacks of the purchase service.
 * InitHelper registers the listeners and starts the store; once billing is supported the inventory
 * is queried, which brings both the product list and the old payments. A purchase then goes from
 * Purchase through the awaiting-confirmation callback to FinishPendingPurchase, and the store's
 * answer to the consumption leads to the success callback. The flags for initialising, requesting
 * and buying are cleared by the store's answers, or by UnInitHelper when no answer will be heard
 * any more.
 */
#include "services/purchases/iap_helper.h"

#include <algorithm>
#include <iterator>

#include "core/bus/timer_manager.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "services/purchases/iap_catalogue.h"
#include "services/purchases/purchase_log.h"
#include "services/purchases/purchase_state.h"

namespace game {

using engine::Store;
using engine::StoreProduct;
using engine::StorePurchase;
using PurchaseLog::Debug;
using PurchaseLog::Operate;
using PurchaseLog::Track;

namespace {

// A receiver's exception is logged; the purchases behind this one are still reported.
void Tell(const auto& callback, const auto&... facts) {
    // The callback is called inside the guard, so the flag changes and further reports after a
    // Tell still happen when a receiver throws.
    engine::Guarded("store callback", [&] { callback(facts...); });
}

}  // namespace

IIapHelper::IIapHelper()
    : m_release_product_id_list(IapCatalogue::ReleaseProducts()),
      m_debug_product_id_list(IapCatalogue::DevelopmentProducts()) {}

// Calls that change nothing return at once, so no handler is registered twice. Removing builds the
// same pair of object and handler as adding did, which is why both go through one list: an event
// added to it is also removed.
void AndroidIapHelper::ListenToStore(bool on) {
    if (on == m_has_registered_event) return;
    m_has_registered_event = on;
    const auto listen = [&](auto& event, auto handler) {
        typename std::remove_reference_t<decltype(event)>::Listener listener(this, handler);
        if (on)
            event.Add(std::move(listener));
        else
            event.Remove(listener);
    };
    Store& store = Store::Get();
    listen(store.onSupported, &AndroidIapHelper::billingSupportedEvent);
    listen(store.onNotSupported, &AndroidIapHelper::billingNotSupportedEvent);
    listen(store.onInventory, &AndroidIapHelper::queryInventorySucceededEvent);
    listen(store.onInventoryFailed, &AndroidIapHelper::queryInventoryFailedEvent);
    listen(store.onPurchased, &AndroidIapHelper::purchaseSucceededEvent);
    listen(store.onPurchaseFailed, &AndroidIapHelper::purchaseFailedEvent);
    listen(store.onConsumed, &AndroidIapHelper::consumePurchaseSucceededEvent);
    listen(store.onConsumeFailed, &AndroidIapHelper::consumePurchaseFailedEvent);
}

// Returns without an error when a start is under way or the records are still unread;
// StartWithRecords calls it again once they are read. The flag is set before the store starts, so
// an answer that comes during Start can clear it.
void AndroidIapHelper::InitHelper() {
    Debug("[IAP_TRACK][InitHelper] Try to init sdk");
    if (m_is_initing) return Debug("[IAP_TRACK][InitHelper] Sdk is initing, skip.");
    // The store reports old payments at once, and only the records tell what they were for.
    if (PurchaseState::Get().shop.needs_records)
        return Debug("[IAP_TRACK][InitHelper] The purchase records can't be read yet, skip.");
    m_is_initing = true;
    if (!m_has_registered_event) {
        Track("[IAP_TRACK] Register iap events");
        ListenToStore(true);
    }
    // Everything that asks for or fakes products uses this list, so it has to be chosen before the
    // store can answer.
    m_product_id_list = Const::IS_RELEASE ? m_release_product_id_list : m_debug_product_id_list;
    Store::Get().Start(Const::Setting(setting::kStorePublicKey));
}

void AndroidIapHelper::UnInitHelper() {
    if (m_has_registered_event) Operate("[IAP_TRACK] Unregister iap events");
    ListenToStore(false);
    // What the store answers from now on reaches nobody, so nothing may go on waiting for it.
    m_is_initing = false;
    m_requesting_product = false;
    m_has_inited = false;
    m_product_list.clear();
    // A purchase that was open at the store is reported as failed, because its real answer won't
    // arrive here. m_may_be_charged keeps the true that Purchase gave it, so the offer is treated
    // as one that may still be paid.
    if (!std::exchange(m_is_buying, false)) return;
    // This mark is static, so it outlives this helper and reaches the one that hears the late
    // answer.
    m_has_left_one = true;
    Tell(m_IapPurchaseFailCallback, "the store was left");
}

void AndroidIapHelper::RequestProductList() {
    // One request at a time, none once the list is there, and none before the store has said that
    // billing is supported.
    if (m_requesting_product || m_has_inited || !Store::Get().is_supported) return;
    m_requesting_product = true;
    GloableIsRequestingProductList = true;
    Track("[IAP_TRACK][RequestProductList] Request product list, id count: " +
          std::to_string(m_product_id_list.size()));
    LastRequestProductTime = TimerManager::GameTime();
    Store::Get().QueryInventory(m_product_id_list);
}

void AndroidIapHelper::billingSupportedEvent() {
    Track("[IAP_TRACK][SDK_EVENT] billingSupportedEvent, billing is supported on the device.");
    Store::Get().is_supported = true;
    if (IsProductListValid()) {
        m_is_initing = false;  // there is nothing to wait for
        return;
    }
    // RequestProductList returns early unless is_supported is set, hence the order above. The
    // query that follows runs in either case, so a single start can bring two inventory answers.
    if (!GloableIsRequestingProductList) RequestProductList();
    Store::Get().QueryInventory(m_product_id_list);
}

void AndroidIapHelper::billingNotSupportedEvent(const std::string& why) {
    Track("[IAP_TRACK][SDK_EVENT] billingNotSupportedEvent: " + why);
    Store::Get().is_supported = false;
    m_is_initing = false;
}

// Old payments are told before the list is announced, so that the receiver of the list can tell
// which payments the store has already reported. Each answer replaces the remembered payments;
// with two for one product, both are told but only the last is remembered.
void AndroidIapHelper::queryInventorySucceededEvent(const std::vector<StorePurchase>& purchases,
                                                    const std::vector<StoreProduct>& products) {
    Track("[IAP_TRACK][SDK_EVENT] queryInventorySucceededEvent, product list count: " +
          std::to_string(products.size()) +
          ", unfinished purchases coun: " + std::to_string(purchases.size()));
    m_purchased_consumables.clear();
    for (const StorePurchase& purchase : purchases) {
        m_purchased_consumables[purchase.product_id] = purchase;
        Tell(m_IapPurchaseAwaitingConfirmCallback, IapTransaction(purchase));
    }
    m_product_list = products;
    m_has_inited = !products.empty();
    // An empty list counts as a failure, and the failure handler clears the flags, so that the
    // list can be requested again. The old payments have been told by then.
    if (!m_has_inited) return queryInventoryFailedEvent("product count is 0");
    Tell(m_IapRequireProductListSuccCallback);
    m_is_initing = false;
    m_requesting_product = false;
}

void AndroidIapHelper::queryInventoryFailedEvent(const std::string& why) {
    Track("[IAP_TRACK][SDK_EVENT] queryInventoryFailedEvent: " + why);
    m_is_initing = false;
    // Unless this is cleared, the later request that the failure callback schedules would be
    // turned away.
    m_requesting_product = false;
    Tell(m_IapRequireProductListFailCallback);
}

void AndroidIapHelper::Purchase(const IapPurchaseInfo& record) {
    Debug("[IAP_TRACK][Purchase] Start purchase product, product_id: " + record.m_product_id);
    // Both flags are set before the store is asked, so they are right even if the answer comes
    // inside Buy. Until an answer says otherwise, the player may be charged.
    m_is_buying = true;
    m_may_be_charged = true;
    Store::Get().Buy(record.m_product_id);
}

// Being paid isn't the end: the receiver has to get the goods confirmed first, and the success
// callback waits for the consumption.
void AndroidIapHelper::purchaseSucceededEvent(const StorePurchase& purchase) {
    Track("[IAP_TRACK][SDK_EVENT] purchaseSucceededEvent, product_id: " + purchase.product_id +
          ", transcation_id: " + MaskedToken(purchase.token));
    m_is_buying = false;
    m_has_left_one = false;
    Tell(m_IapPurchaseAwaitingConfirmCallback, IapTransaction(purchase));
}

void AndroidIapHelper::purchaseFailedEvent(const std::string& why, int code) {
    Track("[IAP_TRACK][SDK_EVENT] purchaseFailedEvent, error: " + why);
    m_is_buying = false;
    const bool is_cancelled = why.find("cancel") != std::string::npos;
    // A cancelled purchase or an already owned product gives false, another error true. After a
    // purchase that was left, the first failure gives true whatever its reason, and uses up the
    // mark. This must be settled before the callbacks, which read it through MayBeCharged.
    m_may_be_charged =
        std::exchange(m_has_left_one, false) || (!is_cancelled && code != Store::kAlreadyOwned);
    if (is_cancelled)
        Tell(m_IapPurchaseCancelCallback);
    else
        Tell(m_IapPurchaseFailCallback, why);
}

void AndroidIapHelper::FinishPendingPurchase(const IapPurchaseInfo& record) {
    Track("[IAP_TRACK][FinishPendingPurchase] Consume product: " + record.m_product_id);
    // Consuming is what lets a product be sold again, so it is kept to gem packs. A subscription
    // therefore gets no consumed event from here.
    if (IapCatalogue::IsSubScriptProduct(record.m_product_id))
        return Track("[IAP_TRACK][FinishPendingPurchase] Product is subscription, skip consume");
    Store::Get().Consume(record.m_product_id, record.m_transaction_id);
}

void AndroidIapHelper::consumePurchaseSucceededEvent(const StorePurchase& purchase) {
    Track("[IAP_TRACK][SDK_EVENT] purchaseSuccessful, product_id: " + purchase.product_id +
          ", transcation_id: " + MaskedToken(purchase.token));
    Tell(m_IapPurchaseSuccCallback, IapTransaction(purchase));
}

void AndroidIapHelper::consumePurchaseFailedEvent(const std::string& why) {
    Track("[IAP_TRACK][SDK_EVENT] consumePurchaseFailedEvent, error:  " + why);
}

void AndroidIapHelper::FinishAllPendingPurchases() {
    // The map is emptied before the first Consume, so a handler that changes it can't disturb the
    // loop, and a second call finds nothing to consume twice.
    for (const auto& [product_id, purchase] : std::exchange(m_purchased_consumables, {}))
        if (!IapCatalogue::IsSubScriptProduct(product_id)) Store::Get().Consume(product_id, purchase.token);
}

// The test gets the store's product id. The result is a copy, so it survives a new inventory
// answer.
template <class Fits>
std::optional<ProductInfo> AndroidIapHelper::FindProduct(Fits fits) const {
    const auto product = std::find_if(m_product_list.begin(), m_product_list.end(),
                                      [&](const StoreProduct& one) { return fits(one.product_id); });
    if (product == m_product_list.end()) return {};
    return ProductInfo{product->price, product->currency, product->product_id};
}

bool AndroidIapHelper::HasProduct(const std::string& product_id) const {
    return GetProductById(product_id).has_value();
}

std::optional<ProductInfo> AndroidIapHelper::GetProductById(const std::string& product_id) const {
    return FindProduct([&](const std::string& id) { return id == product_id; });
}

std::optional<ProductInfo> AndroidIapHelper::GetProductByGems(int32_t real_gems) const {
    if (!IsProductListValid()) return {};
    const std::string gems = IapCatalogue::RealGemToProductGems(real_gems);
    // The whole number is compared: 1050 real gems look for "50", which fits "50gems66". A
    // subscription id has no 'g' and is compared in full, so "30days" never passes for 30.
    return FindProduct([&](const std::string& id) { return id.substr(0, id.find('g')) == gems; });
}

std::optional<ProductInfo> AndroidIapHelper::GetProductByDays(int32_t days) const {
    // Callers give plain days; in a release 7 looks for "40007" and finds "40007days".
    const std::string number = std::to_string(IapCatalogue::GetEnvProductIdDays(days));
    return FindProduct([&](const std::string& id) { return id.substr(0, id.find('d')) == number; });
}

std::string AndroidIapHelper::GetProductFormattedPrice(const std::string& product_id) const {
    const auto product = GetProductById(product_id);
    return product ? product->formattedPrice : "0";
}

// Takes the same way as a real answer to a consumption, but leaves the store out.
void AndroidIapHelper::DebugFinishPendingPurchase(const IapTransaction& transaction) {
    StorePurchase purchase{transaction.m_product_id, transaction.m_transaction_id};
    purchase.package_name = "test_packageName";
    consumePurchaseSucceededEvent(purchase);
}

void AndroidIapHelper::SetFakeProductList() {
    std::vector<StoreProduct> products;
    // The ids are there only after InitHelper has chosen them; before that the fake list is empty
    // and ends in the failure path.
    for (const std::string& id : m_product_id_list)
        products.push_back({id, IapCatalogue::TestPrice(id), "USD"});
    queryInventorySucceededEvent({}, products);
}

// The purchase is taken by value because the coroutine still needs it after the wait, when the
// caller's object may be gone.
engine::Step AndroidIapHelper::FakePurchase(StorePurchase purchase) {
    co_await engine::RealSeconds{2};
    if (Debug_Purchase_Succ)
        purchaseSucceededEvent(purchase);
    else
        purchaseFailedEvent("Debug purchase fail", 0);
}

}  // namespace game
