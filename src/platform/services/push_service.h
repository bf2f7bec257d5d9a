#pragma once

#include <functional>
#include <string>

namespace engine {

// Messages pushed to the device. The stand-in's token comes from the platform settings ("services": {"push":
// {"token": …}}) or is the device's own.
class PushService {
  public:
    static PushService& Get();

    virtual ~PushService() = default;

    // The device's address for pushes arrives later, on the main thread.
    virtual void Start(std::function<void(std::string token)> token_received) = 0;
};

}  // namespace engine
