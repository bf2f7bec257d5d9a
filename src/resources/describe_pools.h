#pragma once

namespace game {

// The resource managers and their components, for scripts and templates.
void DescribePools();

}  // namespace game
