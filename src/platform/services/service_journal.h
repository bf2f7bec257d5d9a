#pragma once

#include <string>
#include <string_view>

#include "platform/engine/value.h"

namespace engine {

// What the local stand-in of an outside service is asked to do: a line of JSON for each event at the end of
// service_events.jsonl in the data folder, {"service": …, "event": …, and the fields}. The platform settings
// may switch a service off ("services": {NAME: {"off": true}}).
class ServiceJournal {
  public:
    explicit ServiceJournal(std::string service) : m_service(std::move(service)) {}

    // Called where a service starts. One without a key was never wanted: nothing is said of it.
    bool MayStart(std::string_view key) const;
    void Write(std::string_view event, const Table& fields = {}) const;

    // From the platform settings of this service.
    Value Setting(std::string_view name) const;

    // A number that is the same at every run on this device.
    std::string DeviceId() const;

    static std::string Path();

  private:
    std::string m_service;
};

}  // namespace engine
