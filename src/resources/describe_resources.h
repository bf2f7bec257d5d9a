#pragma once

namespace game {

// The content update and the resource managers with their components, for scripts and templates.
void DescribeResources();

}  // namespace game
