#pragma once

namespace game {

// What stands on the ground of battles: followers, curve movers and the records of tuning and levels.
void DescribeBattleField();

}  // namespace game
