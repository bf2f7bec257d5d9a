#pragma once

#include <optional>
#include <string>
#include <vector>

#include "battle/data/rts_battle_config.h"

namespace game {

// What the scripts said last. It is kept from battle to battle: they ask for it after the end, and say it
// anew when it changes.
struct BattleBrief {
    // Entry i belongs to commander i + 1.
    std::optional<std::vector<RTSBattleCommanderInfo>> m_commander_info_list;
    int m_floor_id = 0;
    std::string m_battle_key;
    int m_command_point = 0;
    int m_select_troop_id = -1;
    bool m_is_sea_island_floor = false;
    int m_sea_island_building_lv = 0;  // the level of all structures there
    int m_field_id = 0;

    const RTSBattleCommanderInfo* GetCommanderInfo(int troop_id) const {
        return m_commander_info_list && troop_id >= 1 &&
                       static_cast<size_t>(troop_id) <= m_commander_info_list->size()
                   ? &(*m_commander_info_list)[static_cast<size_t>(troop_id) - 1]
                   : nullptr;
    }
    // The floor's level, where one holds for all its structures; else 0.
    int FloorLevel() const { return m_is_sea_island_floor ? m_sea_island_building_lv : 0; }
};

}  // namespace game
