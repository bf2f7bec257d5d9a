#pragma once

namespace game {

void DescribeText();

}  // namespace game
