#pragma once

namespace engine {

// Describes the tree component and the tasks that any tree can use.
void DescribeTrees();

}  // namespace engine
