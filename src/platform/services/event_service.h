#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/engine/value.h"

namespace engine {

// A service that counts what players do: attribution, statistics, social app events. Until it has started it
// drops what it is given. Main thread.
class EventService {
  public:
    static EventService& Attribution();
    static EventService& SecondAttribution();
    static EventService& Social();
    static EventService& Analytics();

    virtual ~EventService() = default;

    // The answer comes later, on the main thread, and tells whether the service is there. Without a key it
    // stays off.
    using Started = std::function<void(bool available)>;
    virtual void Start(const std::string& key, const Table& setup = {}, Started started = {}) = 0;
    virtual bool IsStarted() const = 0;
    virtual std::string DeviceId() const = 0;  // empty until started
    virtual void Track(std::string_view event, const Table& fields = {}) = 0;
};

}  // namespace engine
