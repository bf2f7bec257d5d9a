#pragma once

namespace game {

// Describes what scripts see of the network.
void DescribeNet();

}  // namespace game
