#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "services/purchases/iap_catalogue.h"
#include "services/purchases/iap_helper.h"
#include "services/purchases/purchase_records.h"

namespace game {

// Something that takes several frames, for a script that waits for its end:
// WaitUntil(function() return step.isDone end).
class RunningStep {
  public:
    explicit RunningStep(engine::StepHandle handle) : m_handle(std::move(handle)) {}
    bool IsDone() const { return !m_handle.IsRunning(); }

  private:
    engine::StepHandle m_handle;
};

// Sells for real money. The store charges, the game server grants the goods, and only then is the purchase
// consumed and forgotten: whatever ends the client in between, later starts take it up again until the server
// has granted it or refused it for good. Without a key for the store in the build's settings there is no
// shop.
class IapManager : public IapCatalogue {
  public:
    static void Init();
    static void UnInit();

    static void AsyncInit();
    static std::shared_ptr<RunningStep> SyncInit();
    // retry: the server is asked once more for what the store has charged already.
    static void AsyncPurchase(const IapOffer& offer, bool retry);
    static std::shared_ptr<RunningStep> SyncPurchase(const IapOffer& offer, bool retry);

    // A purchase has settled when both are false. The two codes then tell how.
    static bool IsPurchaseProcessing();
    static bool IsNormalProcessing();
    static int32_t GetLastErrorCode();
    static int32_t GetFailedErrorCode();  // the server's

    // Consumes what the store still holds, delivered or not, and forgets what was asked for.
    static void ClearAllPendingPurchases();

    static bool IsIapTransactionInvalid(const std::string& transaction_id, const std::string& receipt) {
        return PurchaseRecords::IsInvalid(transaction_id, receipt);
    }

    // The store's products; none without a store.
    static bool IsIniting();
    static bool IsProductListValid();
    static bool HasProduct(const std::string& product_id);
    static std::optional<ProductInfo> GetProductById(const std::string& product_id);
    static std::optional<ProductInfo> GetProductByGems(int32_t real_gems);
    static std::optional<ProductInfo> GetProductByDays(int32_t days);
    static std::string GetProductFormattedPrice(const std::string& product_id);
    static std::vector<std::string> GetProductList();

    static inline engine::Ref<IIapHelper> m_iap_helper;
};

void DescribePurchases();

}  // namespace game
