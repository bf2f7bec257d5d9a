/*
 * Declares what the purchase service needs from a store, and the implementation for Android's
 * billing. Requests return at once and the outcome arrives later through the callbacks, so these
 * must be set before InitHelper is called. The base class holds the flags and product ids, while
 * the Android class holds the store's answers and listens to its events. Lookups read the last
 * inventory answer and find nothing until there is one.
 */
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/services/store.h"
#include "services/purchases/iap_purchase_info.h"

namespace game {

// The bridge to a store. The purchase service adds it to the managers' object and sets its callbacks.
class IIapHelper : public engine::Component {
  public:
    using Notice = engine::Function<void()>;
    using TransactionNotice = engine::Function<void(IapTransaction)>;
    using TextNotice = engine::Function<void(std::string)>;

    // May be called repeatedly; a call during a start is skipped.
    virtual void InitHelper() = 0;
    // Drops the product list and the listeners, and reports an open purchase as failed. InitHelper
    // can be called again afterwards.
    virtual void UnInitHelper() = 0;
    virtual void RequestProductList() = 0;
    virtual void SetFakeProductList() = 0;
    // The record's product id goes to the store as it stands, so it must already be the one for
    // the current back end.
    virtual void Purchase(const IapPurchaseInfo& record) = 0;
    // Tells the store that the goods are delivered: it can sell the product again.
    virtual void FinishPendingPurchase(const IapPurchaseInfo& record) = 0;
    virtual void FinishAllPendingPurchases() = 0;
    virtual void DebugFinishPendingPurchase(const IapTransaction& transaction) = 0;

    virtual bool IsProductListValid() const = 0;
    virtual bool HasProduct(const std::string& product_id) const = 0;
    virtual std::optional<ProductInfo> GetProductById(const std::string& product_id) const = 0;
    // Takes the gems that the player gets, not the number in the id: 1050 finds "50gems66".
    virtual std::optional<ProductInfo> GetProductByGems(int32_t real_gems) const = 0;
    // Takes plain days such as 7 or 30; the back end's shift is added inside.
    virtual std::optional<ProductInfo> GetProductByDays(int32_t days) const = 0;
    virtual std::string GetProductFormattedPrice(const std::string& product_id) const = 0;
    virtual std::vector<std::string> GetProductList() const = 0;
    virtual bool HasUnFinishedTransaction() const = 0;

    // False means only that no start is under way; HasInited tells whether it brought products.
    bool IsIniting() const { return m_is_initing; }
    bool HasInited() const { return m_has_inited; }
    bool HasRegisteredEvent() const { return m_has_registered_event; }
    // Whether the purchase that failed last may be charged all the same.
    bool MayBeCharged() const { return m_may_be_charged; }

    bool Debug_Ignore_Recorded_Purchase = false;
    bool Debug_Purchase_Succ = true;
    bool Debug_Confirm_Succ = true;
    int32_t Debug_Confirm_Err_Code = 0;
    std::vector<std::string> m_release_product_id_list;
    std::vector<std::string> m_debug_product_id_list;
    Notice m_IapRequireProductListSuccCallback;
    Notice m_IapRequireProductListFailCallback;
    // Called for a new payment and again for each old one in every inventory answer, so the
    // receiver must cope with a payment that it already knows.
    TransactionNotice m_IapPurchaseAwaitingConfirmCallback;
    TransactionNotice m_IapPurchaseSuccCallback;
    // Gets the store's reason, or a fixed text when the store is left during a purchase.
    TextNotice m_IapPurchaseFailCallback;
    Notice m_IapPurchaseCancelCallback;
    Notice m_IapPurchaseErrorCallback;
    int64_t LastRequestProductTime = 0;
    bool GloableIsRequestingProductList = false;

  protected:
    IIapHelper();

    // One of the two lists above, chosen by InitHelper and empty until then.
    std::vector<std::string> m_product_id_list;
    bool m_is_initing = false;
    bool m_has_inited = false;
    // Set while an inventory request is open; a second request is ignored meanwhile.
    bool m_requesting_product = false;
    bool m_has_registered_event = false;
    // Starts as true, the careful assumption: an offer thrown away too early could leave a late
    // payment without a record of what it was for.
    bool m_may_be_charged = true;
    // The shop was left during a purchase: the next failure may be that one's, and not the current one's.
    static inline bool m_has_left_one = false;
};

// Over the billing of Android's store.
class AndroidIapHelper : public IIapHelper {
  public:
    void InitHelper() override;
    void UnInitHelper() override;
    void RequestProductList() override;
    void SetFakeProductList() override;
    void Purchase(const IapPurchaseInfo& record) override;
    void FinishPendingPurchase(const IapPurchaseInfo& record) override;
    void FinishAllPendingPurchases() override;
    void DebugFinishPendingPurchase(const IapTransaction& transaction) override;
    bool IsProductListValid() const override { return !m_product_list.empty(); }
    bool HasProduct(const std::string& product_id) const override;
    std::optional<ProductInfo> GetProductById(const std::string& product_id) const override;
    std::optional<ProductInfo> GetProductByGems(int32_t real_gems) const override;
    std::optional<ProductInfo> GetProductByDays(int32_t days) const override;
    std::string GetProductFormattedPrice(const std::string& product_id) const override;
    std::vector<std::string> GetProductList() const override { return m_product_id_list; }
    // Old payments come with the inventory answer here, so this adds no obstacle to a new
    // purchase.
    bool HasUnFinishedTransaction() const override { return false; }

    // For trying out a purchase without a store: two seconds later it has worked, or not.
    engine::Step FakePurchase(engine::StorePurchase purchase);

    // The listeners hold a pointer to this object, so they must be gone before it is.
    void Destroyed() override { ListenToStore(false); }

  private:
    void ListenToStore(bool on);
    void billingSupportedEvent();
    void billingNotSupportedEvent(const std::string& why);
    void queryInventorySucceededEvent(const std::vector<engine::StorePurchase>& purchases,
                                      const std::vector<engine::StoreProduct>& products);
    void queryInventoryFailedEvent(const std::string& why);
    void purchaseSucceededEvent(const engine::StorePurchase& purchase);
    void purchaseFailedEvent(const std::string& why, int code);
    void consumePurchaseSucceededEvent(const engine::StorePurchase& purchase);
    void consumePurchaseFailedEvent(const std::string& why);

    template <class Fits>
    std::optional<ProductInfo> FindProduct(Fits fits) const;

    bool m_is_buying = false;  // the store hasn't answered yet
    // An empty list means that there is none yet, as IsProductListValid reads it.
    std::vector<engine::StoreProduct> m_product_list;
    std::map<std::string, engine::StorePurchase> m_purchased_consumables;  // by product
};

}  // namespace game
