#pragma once

namespace game {

// Services that the client calls at fixed points of its life but that are switched off in this build: the
// store, adverts and attribution. Each says so once in the log.
class LaterServices {
  public:
    static void InitPurchases();
    static void UnInitPurchases();
    static void InitSupport();
    static void ResetBadgeNumber();
    static void UnInitAttribution();
};

}  // namespace game
