#pragma once

namespace game {

// Describes what scripts see of the device's files and of the server's tables.
void DescribeFiles();

}  // namespace game
