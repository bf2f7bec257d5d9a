/*
 * One call runs the battle's descriptions, folder by folder, in fixed order.
 */
#include "battle/describe_battle.h"

namespace game {

void DescribeBattle() {
    DescribeBattleConfig();
    DescribeBattleLevels();
    DescribeBattleField();
    DescribeBattleShow();
    DescribeBattleControl();
}

}  // namespace game
