/*
 * Declares static calls for the battle's sounds and spoken lines; no object is needed, and Init
 * and UnInit bracket their use. The callers name what happened by unit, tower, building or skill
 * type instead of naming a sound.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace game {

// These enums are declared with their underlying type, so they can be passed by value without
// their full definitions; the type given here must match the one in the definition.
enum class EnumAICharacterType : int32_t;
enum class EnumAIBuildingType : int32_t;
enum class EnumAISkillType : int32_t;
// The two values correspond to the shot and hit lists in RTSBattleSoundAttack.
enum class EnumRTSBattleAttackSoundType : int32_t { Shot = 0, Hit = 1 };

// Decides which sound the battle plays for what happens, and when it keeps silent.
class RTSBattleSoundMgr {
  public:
    static void Init();
    static void UnInit();

    static bool Play(const std::string& sound_name, bool reset, bool loop, float weak_bg_time);
    static std::string RandomMusic(const std::vector<std::string>& names);  // "" of none

    // One voice at a time.
    static bool IsDubPlaying();
    static bool PlayDub(const std::string& name);

    // Takes the commander's id, while TroopStopAttack takes the character type, so a caller needs
    // both to start and stop the same unit's sound.
    static void PlayTroopAttackSound(int commander_id, bool is_attacker, int uuid,
                                     EnumRTSBattleAttackSoundType type);
    static void TroopStopAttack(EnumAICharacterType character_type, bool is_attacker, int uuid);
    static void PlayTowerAttackSound(EnumAIBuildingType tower_type, int uuid,
                                     EnumRTSBattleAttackSoundType type);
    static void TowerStopAttack(EnumAIBuildingType tower_type, int uuid);
    static void PlayLandmineShotSound();
    static void PlayTroopDieSound(EnumAICharacterType type);
    static void PlayBuildingDieSound(int game_building_id);
    static void PlaySkillSound(EnumAISkillType skill_type);
    static void PlaySkillDub(EnumAISkillType skill_type);
    static void PlaySignalSkillDub(EnumAICharacterType type);
    static void PlayTroopAttackedSound(EnumAICharacterType type);
    static void PlayTroopAttackingDub(EnumAICharacterType type);
    static void PlayTroopRetreatSound(EnumAICharacterType type);
    static void PlayDestroyBuildingSound(EnumAICharacterType type);
    static void PlaySendTroopSound(EnumAICharacterType type);
};

}  // namespace game
