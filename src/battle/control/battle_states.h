#pragma once

namespace game {

// What the player is doing.
enum class EnumSceneState : int {
    Detect = 0,     // looks at the defences
    SendTroop = 1,  // places troops
    Normal = 2,     // has a skill in hand
};

enum class EnumBattleState : int { NotStart = 0, Start = 1, Win = 2, Lose = 3, Retreat = 4 };

}  // namespace game
