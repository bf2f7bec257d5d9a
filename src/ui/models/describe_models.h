#pragma once

namespace game {

void DescribeModels();

}  // namespace game
