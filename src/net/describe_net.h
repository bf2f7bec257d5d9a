#pragma once

namespace game {

// What scripts see of the connection to the game server and of the rest of the network.
void DescribeNet();

}  // namespace game
