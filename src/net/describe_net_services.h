#pragma once

namespace game {

// The part of DescribeNet that is not about the connection to the game server.
void DescribeNetServices();

}  // namespace game
