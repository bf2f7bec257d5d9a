#pragma once

namespace game {

// What scripts see of the content update.
void DescribeContent();

}  // namespace game
