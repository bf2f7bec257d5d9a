#pragma once

#include <string>
#include <vector>

#include "core/json/json.h"

namespace game {

// One kind of troops that the player brought to this battle.
struct RTSTroopInfo {
    int m_id = 0;
    std::vector<double> life_troop_list;
    int m_total_num = 0;
    int m_save_num = 0;   // not yet sent
    int m_alive_num = 0;  // sent and alive
    double m_conv_rate = 0;
    float m_attack_buff = 0;
    float m_defense_buff = 0;
    float m_health_buff = 0;

    static RTSTroopInfo Read(const JSONObject& entry);
};

// One skill that the player brought to this battle.
struct RTSSkillInfo {
    int m_id = 0;
    int m_type = 0;  // an EnumAISkillType
    int value = 0;
    std::vector<int> m_counter;  // damage by kind of target, in ten-thousandths
    int m_duration = 0;
    int num_type = 0;
    int range = 0;  // in cells
    int frequency = 0;
    std::vector<int> m_command_point_list;  // the prices of the first, second ... release
    int m_used_time = 0;
    int associate_skill_frequency = 0;
    int associate_skill_value = 0;
    int effect_scale = 0;  // in ten-thousandths

    static RTSSkillInfo Read(const JSONObject& entry);

    // The price of the release with that number, counted from 1. Later ones cost what the last listed one
    // does. 0 for a skill without prices, which can't be released.
    int GetCostCommandPoint(int used_time) const;
};

}  // namespace game
