#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "battle/units/unit_kinds.h"

namespace game {

// How a battle feels: the numbers of the text asset "RTSBattle_battle_config". Angles are in degrees, times
// in seconds, distances in cells unless their use says otherwise.
struct RTSBattleConfig {
    struct CommanderAttackDelayTime {
        int32_t id = 0;
        float delay_time = 0;
    };

#define FIELD(type, name, value) type name = value;
#include "battle/data/rts_battle_config_fields.inc"
#undef FIELD

    // What the asset leaves out, or can't mean, has its usual value.
    static std::shared_ptr<RTSBattleConfig> NewRTSBattleConfig();

    // By kind of unit. Kinds without a value of their own have a common one.
    float GetTroopBulletFlyTime(EnumAICharacterType type) const;
    float GetTroopSparse(EnumAICharacterType type) const;
    float GetTroopRotateSpeed(EnumAICharacterType type) const;
    float GetTroopBulletFlyCurveRadio(EnumAICharacterType type) const;
    float GetMoveRotateSpeed(EnumAICharacterType type) const;
    float GetMaxSlowDownDistance(EnumAICharacterType type) const;
    float GetSlowDownPercentDistance(EnumAICharacterType type) const;
    float GetEndReachedDistance(EnumAICharacterType type) const;
    float GetMoveAccelerationTime(EnumAICharacterType type) const;
    int32_t GetAstarmapErode(EnumAICharacterType type) const;

    // By kind of tower.
    float GetTowerBulletFlyTime(EnumAIBuildingType type) const;
    float GetTowerBulletFlyCurveRadio(EnumAIBuildingType type) const;
    float GetTowerDegreeForSky(EnumAIBuildingType type) const;
    float GetTowerDegreeForGround(EnumAIBuildingType type) const;
    float GetTowerGunRotateTime(EnumAIBuildingType type) const;
    float GetTowerAttackEffectOffset(EnumAIBuildingType type) const;

    float GetCommanderAttackDelayTime(int32_t commander_id);
    // How far a hit may be off the middle, for a unit of that hit-point range; 0 for ranges that the list
    // doesn't reach.
    float GetHittedPointOffset(int32_t range) const;

  private:
    std::optional<std::map<int32_t, float>> m_commander_attack_delay_time_dic;
};

// One commander's values, as the scripts give them.
struct RTSBattleCommanderInfo {
    int32_t real_attack = 0;
    int32_t real_hp = 0;
    float speed = 0;         // cells a second
    float attack_speed = 0;  // seconds from one attack to the next
    float attack_range = 0;  // cells
    int32_t show_attack = 0;
    int32_t show_hp = 0;
    EnumCommanderType commander_type = EnumCommanderType::Fighter;
    int32_t force = 0;
    float walk_speed = 0;
};

}  // namespace game
