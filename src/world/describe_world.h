#pragma once

namespace game {

// All that scripts and templates see of this layer.
void DescribeWorld();

// Those of each folder.
void DescribeWorldMap();
void DescribeTerritory();
void DescribeFog();
void DescribeWalks();
void DescribeCity();
void DescribeChapter();

}  // namespace game
