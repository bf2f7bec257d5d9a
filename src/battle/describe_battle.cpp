#include "battle/describe_battle.h"

#include "battle/control/editor_aids.h"
#include "battle/field/describe_field.h"
#include "battle/show/rts_effect_mgr.h"

namespace game {

void DescribeBattle() {
    DescribeBattleField();
    DescribeBattleShow();
    DescribeBattleControl();
}

}  // namespace game
