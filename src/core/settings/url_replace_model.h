#pragma once

#include <cstdint>
#include <string_view>

namespace game {

// The back ends that a client can play against.
enum class BACKSTAGE_SELECT_TYPE : int32_t { dev, test, num, alpha_dev, beta_dev, gamma_dev, online, prod };

inline constexpr std::string_view kBackstageNames[] = {"dev",      "test",      "num",    "alpha_dev",
                                                       "beta_dev", "gamma_dev", "online", "prod"};

// Which back end this run plays against, and where it is.
class UrlReplaceModel {
  public:
    static inline auto BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::dev;
    // The name under which files and reports know it.
    static std::string_view SelectedName();

    static void Init() {}
    static void UnInit() {}
    // Takes the game server's host and port from the build's configuration.
    static void StartReplaceUrl();
};

}  // namespace game
