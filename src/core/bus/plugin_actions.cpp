/*
 * Puts a component's handlers on the bus and takes them off again. Listen first ends the old set,
 * then keeps the same wrapped handlers that it registered, so that Stop can name them when it
 * removes them.
 */
#include "core/bus/plugin_actions.h"

#include "core/bus/messenger.h"
#include "core/bus/msg_manager.h"
#include "platform/system/guard.h"

namespace game {

void PluginActions::Listen(const Handlers& handlers) {
    Stop();
    for (const auto& [key, handler] : handlers) {
        // The key is copied, since the wrapper may outlive the caller's pointer.
        const Handler guarded = [key = std::string(key), handler = handler](const engine::Table& payload) {
            engine::Guarded(key, [&] { handler(payload); });
        };
        MsgManager::AddListener(key, guarded);
        m_listening.emplace_back(key, guarded);
    }
}

void PluginActions::Stop() {
    // The bus may have dropped its listeners by now.
    for (const auto& [key, handler] : std::exchange(m_listening, {}))
        if (Messenger::HasListener(key)) MsgManager::RemoveListener(key, handler);
}

}  // namespace game
