#pragma once

namespace game {

// Describes the tasks and records of guides, what scripts ask of a tree, and the button cover.
void DescribeGuide();

}  // namespace game
