#pragma once

namespace game {

// The views of windows that scripts drive.
void DescribeViews();

}  // namespace game
