/*
 * Runs the descriptions of this layer in a fixed order.
 */
#include "world/describe_world.h"

namespace game {

void DescribeWorld() {
    DescribeWorldMap();
    DescribeTerritory();
    DescribeFog();
    DescribeWalks();
    DescribeCity();
    DescribeChapter();
}

}  // namespace game
