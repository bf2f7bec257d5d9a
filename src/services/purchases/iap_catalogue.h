#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/bus/session.h"
#include "platform/engine/function.h"

namespace game {

// What the store sells, and what it is worth. A product is a pack of gems ("50gems66") or a subscription for
// some days ("30days"), whose number also names the back end that it is for.
class IapCatalogue {
  public:
    static std::vector<std::string> ReleaseProducts();
    static std::vector<std::string> DevelopmentProducts();

    static std::string TestPrice(const std::string& product_id);

    static bool IsSubScriptProduct(const std::string& product_id);
    static std::string GetEnvProductId(const std::string& product_id);
    static int32_t GetEnvProductIdDays(int32_t days);

    static int32_t GetGemByProductId(const std::string& product_id);
    static int32_t ProductGemToRealGems(int32_t product_gems);
    static std::string RealGemToProductGems(int32_t real_gems);
    static float RealGemsToPrice(int32_t real_gems);

    // Tells the scripts and the services that count events of a purchase.
    static void TrackPurchase(int32_t real_gems);
    static inline SessionVariable<engine::Function<void(int32_t)>> OnTrackPurchase{{}};
};

}  // namespace game
