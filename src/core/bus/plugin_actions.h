#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/engine/function.h"

namespace game {

// The messages that one component listens to, until it stops or ends. A handler's exception is logged with
// the key of its message; the other receivers still get theirs.
class PluginActions {
  public:
    using Handler = engine::Function<void(const engine::Table&)>;
    using Handlers = std::vector<std::pair<const char*, Handler>>;  // by key: "plugin:action"

    PluginActions() = default;
    ~PluginActions() { Stop(); }
    PluginActions(const PluginActions&) = delete;
    PluginActions& operator=(const PluginActions&) = delete;

    // Ends what it listened to before.
    void Listen(const Handlers& handlers);
    void Stop();

  private:
    std::vector<std::pair<std::string, Handler>> m_listening;
};

}  // namespace game
