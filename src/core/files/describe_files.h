#pragma once

namespace game {

// Describes what scripts see of the device's files, the server's tables and the timers.
void DescribeFiles();

}  // namespace game
