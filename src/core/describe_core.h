#pragma once

namespace game {

// The bus, the managers and the small components that scripts use.
void DescribeCore();

}  // namespace game
