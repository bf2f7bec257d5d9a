#pragma once

namespace game {

// Describes what scripts see of the network besides the connection to the game server.
void DescribeNetServices();

}  // namespace game
