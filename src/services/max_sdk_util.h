#pragma once

namespace game {

// Starts the advert mediation, and behind it the first attribution service.
class MaxSDKUtil {
  public:
    static void Init();
    static void UnInit() {}
};

}  // namespace game
