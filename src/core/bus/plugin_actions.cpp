#include "core/bus/plugin_actions.h"

#include "core/bus/messenger.h"
#include "core/bus/msg_manager.h"
#include "platform/system/guard.h"

namespace game {

void PluginActions::Listen(std::string_view plugin, const Handlers& handlers) {
    Stop();
    for (const auto& [action, handler] : handlers) {
        const std::string key = MsgHelper::Action(plugin, action);
        const Handler guarded = [key, handler = handler](const engine::Table& payload) {
            engine::Guarded(key, [&] { handler(payload); });
        };
        MsgManager::AddListener(key, guarded);
        m_heard.emplace_back(key, guarded);
    }
}

void PluginActions::Stop() {
    // The bus may have forgotten everybody by now.
    for (const auto& [key, handler] : std::exchange(m_heard, {}))
        if (Messenger::HasListener(key)) MsgManager::RemoveListener(key, handler);
}

}  // namespace game
