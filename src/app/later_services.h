#pragma once

namespace game {

// The store, which the client calls at fixed points of its life but which is switched off in this build. It
// says so once in the log.
class LaterServices {
  public:
    static void InitPurchases();
    static void UnInitPurchases();
};

}  // namespace game
