#pragma once

namespace game {

// The build's switches, the current user, the device: for scripts and templates.
void DescribeSettings();

}  // namespace game
