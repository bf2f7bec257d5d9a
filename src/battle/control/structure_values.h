#pragma once

#include <algorithm>

#include "battle/data/rts_battle_game_data.h"
#include "battle/data/rts_battle_level.h"
#include "battle/units/points.h"

namespace game {

// What a structure can do at its level: its table row and, on ordinary floors, what the level file adds.
struct StructureValues {
    // The floor's level, where one holds for all its structures; else 0.
    StructureValues(const RTSBattleGameData::BuildingRow& row, const RTSBattleBuilding& building,
                    int floor_level)
        : level(std::max(1, floor_level > 0 ? floor_level : building.level)) {
        const auto value = [&](const auto& by_level, int added) {
            return AddPoints(RTSBattleGameData::At(by_level, level - 1), floor_level > 0 ? 0 : added);
        };
        attack = value(row.b().a0(), building.attack);
        defence = value(row.b().a1(), building.defence);
        max_hp = value(row.b().a2(), building.hp);
        attack_range = RTSBattleGameData::At(row.b().a3(), 1) / 10000;
    }

    int level;
    int attack;
    int defence;
    int max_hp;
    int attack_range;  // in cells
};

}  // namespace game
