#pragma once

namespace game {

// All that scripts and templates see of this layer.
void DescribeCore();

// One for each folder.
void DescribeBus();
void DescribeScripts();
void DescribeFiles();
void DescribeSettings();
void DescribeLogs();
void DescribeSceneParts();

}  // namespace game
