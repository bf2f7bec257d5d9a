#pragma once

namespace game {

// All that scripts and templates see of this layer.
void DescribeWorld();

// One for each folder.
void DescribeWorldMap();
void DescribeTerritory();
void DescribeFog();
void DescribeWalks();
void DescribeCity();
void DescribeChapter();

}  // namespace game
