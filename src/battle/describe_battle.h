#pragma once

namespace game {

// All classes of the battle.
void DescribeBattle();

// One for each folder.
void DescribeBattleConfig();
void DescribeBattleLevels();
void DescribeBattleField();
void DescribeBattleShow();
void DescribeBattleControl();

}  // namespace game
