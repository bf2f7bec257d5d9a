#pragma once

namespace game {

void DescribeScreens();

}  // namespace game
