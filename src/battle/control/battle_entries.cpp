/*
 * Turns the JSON entries of troops and skills into plain structs and works out what a release of a
 * skill costs.
 */
#include "battle/control/battle_entries.h"

#include <algorithm>

namespace game {
namespace {

// None where the list is left out.
template <class Number>
std::vector<Number> Numbers(const JSONObject& list) {
    std::vector<Number> values;
    if (list.type() != JSONObject::Type::ARRAY) return values;
    // Each number is read as a double and then cast, so a list of int loses its fractions: 2.7
    // becomes 2.
    for (int i = 0; i < list.list_count(); ++i)
        values.push_back(static_cast<Number>(list[i].AsDouble()));
    return values;
}

}  // namespace

RTSTroopInfo RTSTroopInfo::Read(const JSONObject& entry) {
    RTSTroopInfo troop;
    troop.m_id = entry["m_id"].AsInt();
    troop.life_troop_list = Numbers<double>(entry["life_troop_list"]);
    // Nothing has been sent yet, so the total and the unsent number start equal and m_alive_num
    // stays 0.
    troop.m_total_num = troop.m_save_num = entry["m_save_num"].AsInt();
    troop.m_conv_rate = entry.GetNumber("m_conv_rate");
    troop.m_attack_buff = static_cast<float>(entry.GetNumber("m_attack_buff"));
    troop.m_defense_buff = static_cast<float>(entry.GetNumber("m_defense_buff"));
    troop.m_health_buff = static_cast<float>(entry.GetNumber("m_health_buff"));
    return troop;
}

RTSSkillInfo RTSSkillInfo::Read(const JSONObject& entry) {
    RTSSkillInfo skill;
    skill.m_id = entry["skill_id"].AsInt();
    skill.m_type = entry["skill_type"].AsInt();
    // Pairs a JSON key with the field it fills; another int field needs one more row. Keys and
    // fields differ in name, as m_bound_type and num_type do.
    const std::pair<const char*, int RTSSkillInfo::*> numbers[] = {
        {"skill_value", &RTSSkillInfo::value},
        {"skill_duration", &RTSSkillInfo::m_duration},
        {"m_bound_type", &RTSSkillInfo::num_type},
        {"skill_range", &RTSSkillInfo::range},
        {"effect_frequency", &RTSSkillInfo::frequency},
        {"associate_skill_frequency", &RTSSkillInfo::associate_skill_frequency},
        {"associate_skill_value", &RTSSkillInfo::associate_skill_value},
        {"effect_scale", &RTSSkillInfo::effect_scale},
    };
    for (const auto& [key, field] : numbers)
        skill.*field = static_cast<int>(entry.GetLong(key));
    skill.m_counter = Numbers<int>(entry["counter_list"]);
    skill.m_command_point_list = Numbers<int>(entry["command_point_list"]);
    return skill;
}

int RTSSkillInfo::GetCostCommandPoint(int used_time) const {
    const int known = static_cast<int>(m_command_point_list.size());
    // With prices 2, 4, 6 the first release costs 2 and the fifth, clamped to 3, costs 6; a number
    // below 1 is taken as 1. The empty list is handled first because clamp needs an upper limit
    // that isn't below the lower one.
    return known == 0 ? 0 : m_command_point_list[static_cast<size_t>(std::clamp(used_time, 1, known) - 1)];
}

}  // namespace game
