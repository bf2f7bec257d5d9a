#pragma once

#include <functional>
#include <string>

namespace game {

// Starts the advert mediation, and behind it the first attribution service.
class MaxSDKUtil {
  public:
    static void Init();
    static void UnInit() {}

    // Full-screen adverts, for a screen that wants to show one; the client has none yet. Each callback gets
    // the advert unit, the two for failures also an error code.
    using AdCallback = std::function<void(std::string unit)>;
    using AdFailureCallback = std::function<void(std::string unit, int code)>;
    static void SetInterstitialAdCallback(AdCallback loaded, AdFailureCallback load_failed = {},
                                          AdFailureCallback failed_to_display = {},
                                          AdCallback dismissed = {});
    static void LoadInterstitial();
    static void ShowInterstitialAd(const std::function<void()>& not_ready = {});
};

}  // namespace game
