#pragma once

namespace game {

void DescribeAdverts();

}  // namespace game
