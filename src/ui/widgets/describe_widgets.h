#pragma once

namespace game {

void DescribeWidgets();

}  // namespace game
