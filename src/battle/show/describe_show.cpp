/*
 * Describes the types of the battle's display to the engine: their fields by name, their base, and
 * the methods that scripts may call. There is one Describe overload for each type, and
 * DescribeBattleShow lists the types to be described. A new type needs both an overload and a
 * place in that list. The descriptions hold no values of their own; they tie a text to a member.
 */
#include "battle/reserve/rts_transport.h"
#include "battle/show/blood_bar.h"
#include "battle/show/command_num.h"
#include "battle/show/rts_battle_path.h"
#include "battle/show/rts_effect_mgr.h"
#include "battle/show/sound_config.h"
#include "platform/engine/class_builder.h"

namespace game {

using engine::Class;

// The texts are the names by which data refers to the fields. A member can be renamed in C++
// without harm to the data as long as its text stays the same.
void Describe(Class<RTSEffectConfigInfo>& c) {
    c.Field("name", &RTSEffectConfigInfo::name)
        .Field("duration", &RTSEffectConfigInfo::duration)
        .Field("reusability", &RTSEffectConfigInfo::reusability)
        .Field("mapping", &RTSEffectConfigInfo::mapping)
        .Field("delay", &RTSEffectConfigInfo::delay);
}
void Describe(Class<RTSEffectConfig>& c) {
    c.Field("effect", &RTSEffectConfig::effect);
}
// Only the base is given, so no field of the manager can be reached by name.
void Describe(Class<RTSEffectMgr>& c) {
    c.Base<engine::Component>();
}

// The sound manager draws one name from shot or hit. It holds upper_limit against the number of
// towers of one type that are sounding; for troops, which use the same type, it does not read the
// limit.
void Describe(Class<RTSBattleSoundAttack>& c) {
    c.Field("shot", &RTSBattleSoundAttack::shot)
        .Field("hit", &RTSBattleSoundAttack::hit)
        .Field("upper_limit", &RTSBattleSoundAttack::upper_limit);
}
// The probability is held against a draw between 0 and 1: 0.3 lets about three tries in ten
// through, and 1 lets every try through.
void Describe(Class<RTSBattleSoundChance>& c) {
    c.Field("music", &RTSBattleSoundChance::music).Field("probability", &RTSBattleSoundChance::probability);
}
// The sound manager looks an entry up by id, which is the number of the character type for deaths
// and spoken lines and the commander's id for attacks. Here die, attacking and attacked carry a
// probability with their names, while send_troop, retreat, destroy_building and signal_dub are
// plain lists.
void Describe(Class<RTSBattleSoundTroop>& c) {
    c.Field("id", &RTSBattleSoundTroop::id)
        .Field("attack", &RTSBattleSoundTroop::attack)
        .Field("die", &RTSBattleSoundTroop::die)
        .Field("send_troop", &RTSBattleSoundTroop::send_troop)
        .Field("attacking", &RTSBattleSoundTroop::attacking)
        .Field("attacked", &RTSBattleSoundTroop::attacked)
        .Field("retreat", &RTSBattleSoundTroop::retreat)
        .Field("destroy_building", &RTSBattleSoundTroop::destroy_building)
        .Field("signal_dub", &RTSBattleSoundTroop::signal_dub);
}
// The id is the number of the building type.
void Describe(Class<RTSBattleSoundTower>& c) {
    c.Field("id", &RTSBattleSoundTower::id).Field("attack", &RTSBattleSoundTower::attack);
}
// The least time between two death sounds of a group. Soldiers and rockets share one value, planes
// and tanks another.
void Describe(Class<RTSBattleSoundDieMusicInterval>& c) {
    c.Field("solider_rocket", &RTSBattleSoundDieMusicInterval::solider_rocket)
        .Field("heli_tank", &RTSBattleSoundDieMusicInterval::heli_tank)
        .Field("building", &RTSBattleSoundDieMusicInterval::building);
}
// These intervals hold for the whole battle and not for one troop type: a line spoken by one type
// also delays those of the others.
void Describe(Class<RTSBattleSoundConst>& c) {
    c.Field("die_music_interval", &RTSBattleSoundConst::die_music_interval)
        .Field("attacking_attacked_music_interval", &RTSBattleSoundConst::attacking_attacked_music_interval)
        .Field("destroy_building_music_interval", &RTSBattleSoundConst::destroy_building_music_interval);
}
// The id is the number of the skill type. A name from music is played at once, one from dub only
// while no other voice is playing.
void Describe(Class<RTSBattleSoundSkill>& c) {
    c.Field("id", &RTSBattleSoundSkill::id)
        .Field("music", &RTSBattleSoundSkill::music)
        .Field("dub", &RTSBattleSoundSkill::dub);
}
// The root of the JSON text that the sound manager loads for a battle. Unlike the other sounds,
// landmine is a single name and not a list.
void Describe(Class<RTSBattleSoundConfig>& c) {
    c.Field("troop", &RTSBattleSoundConfig::troop)
        .Field("tower", &RTSBattleSoundConfig::tower)
        .Field("landmine", &RTSBattleSoundConfig::landmine)
        .Field("const_number", &RTSBattleSoundConfig::const_number)
        .Field("skill", &RTSBattleSoundConfig::skill);
}

void Describe(Class<BloodBar>& c) {
    c.Base<engine::Component>();
}
// The prefab has to be set from outside. Without it the manager can hand out parked bars but make
// no new ones.
void Describe(Class<BloodBarMgr>& c) {
    c.Base<engine::Component>().Field("blood_prefab", &BloodBarMgr::blood_prefab);
}
void Describe(Class<CommandNum>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<CommandNumMgr>& c) {
    c.Base<engine::Component>().Field("command_num_prefab", &CommandNumMgr::command_num_prefab);
}
void Describe(Class<RTSTransport>& c) {
    c.Base<engine::Component>();
}

// The three lists are filled from outside, and scripts then choose from them by index through
// SetPathTexture and SetStartEndPointTexture.
void Describe(Class<RTSBattlePath>& c) {
    c.Base<engine::Component>()
        .Field("m_texture_list", &RTSBattlePath::m_texture_list)
        .Field("m_start_point_texture_list", &RTSBattlePath::m_start_point_texture_list)
        .Field("m_end_point_texture_list", &RTSBattlePath::m_end_point_texture_list)
        .Method("SetWayPoint",
                [](RTSBattlePath& path, const engine::Value& waypoints) {
                    // An empty list clears the line; no list at all changes nothing.
                    if (waypoints) path.SetWayPoint(waypoints.As<std::vector<engine::Vector3>>());
                })
        .Method("SetPathColor", &RTSBattlePath::SetPathColor)
        .Method("SetPathTexture", &RTSBattlePath::SetPathTexture)
        .Method("SetPathWidth", &RTSBattlePath::SetPathWidth)
        .Method("SetStartEndPointTexture", &RTSBattlePath::SetStartEndPointTexture)
        .Method("SetStartEndPointVisible", &RTSBattlePath::SetStartEndPointVisible)
        .Method("Show", &RTSBattlePath::Show)
        .Method("Hide", &RTSBattlePath::Hide)
        .Method("FadeIn", &RTSBattlePath::FadeIn)
        .Method("FadeOut", &RTSBattlePath::FadeOut)
        .ForScripts();
}

void DescribeBattleShow() {
    // The parts of the sound configuration stand before the types that hold them.
    engine::DescribeAll<RTSEffectConfigInfo, RTSEffectConfig, RTSEffectMgr, RTSBattleSoundAttack,
                        RTSBattleSoundChance, RTSBattleSoundTroop, RTSBattleSoundTower,
                        RTSBattleSoundDieMusicInterval, RTSBattleSoundConst, RTSBattleSoundSkill,
                        RTSBattleSoundConfig, BloodBar, BloodBarMgr, CommandNum, CommandNumMgr, RTSTransport,
                        RTSBattlePath>();
}

}  // namespace game
