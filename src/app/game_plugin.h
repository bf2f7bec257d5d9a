#pragma once

namespace game {

// The client's own windows and controllers. Scripts register theirs through the bus.
struct GamePlugin {
    static void PluginRegister();
};

}  // namespace game
