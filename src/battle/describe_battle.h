#pragma once

namespace game {

// All classes of the battle.
void DescribeBattle();

}  // namespace game
