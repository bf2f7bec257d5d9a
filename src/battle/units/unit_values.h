#pragma once

#include <vector>

#include "battle/units/unit_kinds.h"

namespace game {

// How strong a unit is. Times in seconds, distances in cells, coefficients in ten-thousandths.
struct UnitValues {
    int level = 0;  // of the table row that it was made from
    int max_hp = 0;
    int attack = 0;
    int defence = 0;
    int bonus = 0;  // command points for its death

    float attack_interval = 0;      // from one attack, or one burst, to the next
    int attack_continue_times = 0;  // shots in a burst
    float attack_continue_interval = 0;
    float attack_delay_time = 0;  // from the start of the animation to the blow
    float attack_fly_time = 0;
    int attack_range = 0;
    int search_range = 0;
    EnumDamageType damage_type = EnumDamageType::Single;
    int scope_damage_range = 0;
    std::vector<int> troop_counter;  // against kinds of troops and of towers
    std::vector<int> building_counter;

    float move_speed = 0;  // 0 for what never moves
    float walk_speed = 0;

    int width = 0;
    int height = 0;
    EnumOnattackType onattack_type{};
    int explode_type = 0;
    int hitted_point_range = 0;           // an entry of the configuration's offsets
    float skill_damage_reduction = 0;     // a share
    bool can_be_attacked_target = false;  // by order of a flare
};

}  // namespace game
