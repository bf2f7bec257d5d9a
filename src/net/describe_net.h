#pragma once

namespace game {

// Describes what scripts see of the connection to the game server.
void DescribeNet();

}  // namespace game
