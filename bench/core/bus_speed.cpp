/*
 * Measures two costs of the message bus: a broadcast that finds no listener, and many listeners of
 * one key that come and go. The first runs while 200 other keys have a listener and a chain each,
 * and is set against a plain hash look-up with a split of the key. The second is set against the
 * same work in small portions, to show how the cost grows.
 */
#include <cstdlib>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/bus/msg_manager.h"
#include "core/text/text_map.h"
#include "platform/engine/value.h"
#include "ratio.h"

namespace {

// A client with listeners and chains on other keys, as it always has.
void RunBus() {
    using game::MsgManager;
    game::TextMap<int> table;
    for (int i = 0; i < 200; ++i) {
        const std::string key = "plugin" + std::to_string(i) + ":action";
        table.emplace(key, i);
        MsgManager::AddListener(key, game::Messenger::Callback([] {}));
        MsgManager::AddListener(key, "other" + std::to_string(i) + ":action", true);
    }
    const std::string key = "data:action_player_info_update";
    constexpr int kTimes = 100000;
    int found = 0;
    bench::Time(
        "broadcast to nobody / a hash look-up and a split of the key", 5,
        [&] {
            for (int i = 0; i < kTimes; ++i)
                found += MsgManager::Broadcast(key);
        },
        [&] {
            for (int i = 0; i < kTimes; ++i) {
                const size_t colon = key.find(':');
                const std::string plugin = key.substr(0, colon), action = key.substr(colon + 1);
                // Never true for this key: 0 found, 4 letters and 25 letters make 29. The
                // comparison only makes the result depend on the look-up and both strings.
                found += static_cast<int>(table.count(key) + plugin.size() + action.size() > 1000);
            }
        });
    // Adds listeners to one key and removes them in another order.
    auto come_and_go = [](int count) {
        std::vector<game::Messenger::Callback> listeners;
        for (int i = 0; i < count; ++i) {
            listeners.emplace_back([i] { return void(i); });
            MsgManager::AddListener("crowd", listeners.back());
        }
        // Steps of 7 reach each listener exactly once, because 7 shares no factor with 1,000 or
        // 16,000: after 994 comes 1,001 % 1,000 = 1. A count divisible by 7 would repeat some and
        // leave others registered.
        for (int i = 0; i < count; ++i)
            MsgManager::RemoveListener("crowd", listeners[static_cast<size_t>(i) * 7 % listeners.size()]);
    };
    // Both sides handle 16,000 listeners, so a steady cost for each gives a ratio near 1. If each
    // removal searched the whole list, it would be near 16, which the limit of 4 tells apart.
    bench::Time(
        "16,000 listeners of one key come and go / 16 times 1,000", 4, [&] { come_and_go(16000); },
        [&] {
            for (int i = 0; i < 16; ++i)
                come_and_go(1000);
        });
    MsgManager::UnInit();
    if (found == 1) std::abort();  // keeps the work
}

bench::Suite s_bus(RunBus);

}  // namespace
