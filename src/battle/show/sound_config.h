#pragma once

#include <string>
#include <vector>

namespace game {

// The battle's sounds as their configuration names them. Times are in seconds.

struct RTSBattleSoundAttack {
    std::vector<std::string> shot;
    std::vector<std::string> hit;
    int upper_limit = 0;  // how many towers of a kind are heard
};

struct RTSBattleSoundChance {
    std::vector<std::string> music;
    float probability = 0;
};

// Shots and hits are looked up by the commander's id, all else by the kind of unit.
struct RTSBattleSoundTroop {
    int id = 0;
    RTSBattleSoundAttack attack;
    RTSBattleSoundChance die;
    std::vector<std::string> send_troop;
    RTSBattleSoundChance attacking;
    RTSBattleSoundChance attacked;
    std::vector<std::string> retreat;
    std::vector<std::string> destroy_building;
    std::vector<std::string> signal_dub;
};

struct RTSBattleSoundTower {
    int id = 0;
    RTSBattleSoundAttack attack;
};

struct RTSBattleSoundDieMusicInterval {
    float solider_rocket = 0;
    float heli_tank = 0;
    float building = 0;
};

struct RTSBattleSoundConst {
    RTSBattleSoundDieMusicInterval die_music_interval;
    float attacking_attacked_music_interval = 0;
    float destroy_building_music_interval = 0;
};

struct RTSBattleSoundSkill {
    int id = 0;
    std::vector<std::string> music;
    std::vector<std::string> dub;
};

struct RTSBattleSoundConfig {
    std::vector<RTSBattleSoundTroop> troop;
    std::vector<RTSBattleSoundTower> tower;
    std::string landmine;
    RTSBattleSoundConst const_number;
    std::vector<RTSBattleSoundSkill> skill;
};

}  // namespace game
