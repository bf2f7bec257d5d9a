#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/engine/function.h"

namespace engine {

// A link elsewhere on the device that leads into the client.
struct DeepLink {
    explicit DeepLink(std::string url);

    std::string url;
    std::vector<std::pair<std::string, std::string>> query;  // decoded, in order
};

class DeepLinks {
  public:
    static inline Event<const DeepLink&> onActivated;

    // As if the player had followed the link.
    static void Open(const std::string& url) { onActivated(DeepLink(url)); }
    // The link that brought the client up, once. The platform settings name it ("services": {"deep_links":
    // {"start": URL}}).
    static void OpenStartLink();
};

}  // namespace engine
