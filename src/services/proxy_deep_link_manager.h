#pragma once

namespace engine {
struct DeepLink;
}

namespace game {

// Passes links into the game on to the scripts.
class ProxyDeepLinkManager {
  public:
    static void Init() {}
    static void OnGameLoadFinished();
    static void UnInit();
    static void InstanceLinkActivated(const engine::DeepLink& link);
};

}  // namespace game
