#pragma once

namespace game {

void DescribeWidgets();
void DescribeFilledWidgets();  // lists, tables and bars that scripts fill

}  // namespace game
