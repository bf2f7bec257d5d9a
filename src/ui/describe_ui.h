#pragma once

namespace game {

void DescribeUi();

}  // namespace game
