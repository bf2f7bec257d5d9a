#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/engine/function.h"

namespace game {

// The messages to a plugin that one component hears, until it stops or ends. A handler that fails is logged
// under the name of its message and harms nobody else.
class PluginActions {
  public:
    using Handler = engine::Function<void(const engine::Table&)>;
    using Handlers = std::vector<std::pair<const char*, Handler>>;  // by action

    PluginActions() = default;
    ~PluginActions() { Stop(); }
    PluginActions(const PluginActions&) = delete;
    PluginActions& operator=(const PluginActions&) = delete;

    // In place of what was heard before.
    void Listen(std::string_view plugin, const Handlers& handlers);
    void Stop();

  private:
    std::vector<std::pair<std::string, Handler>> m_heard;  // by the key on the bus
};

}  // namespace game
