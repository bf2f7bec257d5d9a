#pragma once

namespace game {

// The recorder of tests for the scripts, and the tools that are placed in scenes.
void DescribeDevtools();

}  // namespace game
