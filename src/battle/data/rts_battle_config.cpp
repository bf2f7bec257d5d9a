/*
 * Reads the numbers that tune a battle from a JSON asset into one shared record, and answers
 * look-ups in it by kind of unit, kind of tower, commander or hit-point range. The fields stand in
 * one include file, which is expanded under different meanings of FIELD: to declare them, to check
 * them and to tie them to their JSON names. A record starts with its usual values; when the asset
 * comes, it is parsed, checked and copied over them as a whole. Most look-ups pass a short table
 * of kinds and fields to Choose, which reads the record at the moment of the call.
 */
#include "battle/data/rts_battle_config.h"

#include <cmath>
#include <string>

#include "core/logs/debuger.h"
#include "platform/engine/asset.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/record.h"
#include "resources/res_mgr.h"

namespace game {

using Config = RTSBattleConfig;

namespace {

// Serves both as the path to load and as the prefix of the log messages.
constexpr const char* kAsset = "ui/scene/rtsbattle/RTSBattle_battle_config";

// No distance, time, angle or count of a battle comes near this.
constexpr float kHighest = 1e6f;

// NaN and the infinities fail the first test. The limit itself still passes, and so do negative
// numbers down to -1e6.
bool IsSensible(float value) {
    return std::isfinite(value) && std::fabs(value) <= kHighest;
}
// The conversion can't blur the outcome: a float holds whole numbers exactly far beyond the limit
// of 1e6.
bool IsSensible(int32_t value) {
    return IsSensible(static_cast<float>(value));
}
// A flag can't be out of range, so flags in the field list pass as they are.
bool IsSensible(bool) {
    return true;
}
// The id is a mere key and may be any number, so it isn't looked at.
bool IsSensible(const Config::CommanderAttackDelayTime& delay) {
    return IsSensible(delay.delay_time);
}
// One bad item condemns the whole list: with {0.1, NaN, 0.3} MakeSensible puts back the complete
// usual list, not a single number. An empty list passes, so readers have to cope with having no
// items. The overloads for single items must stay above this template, since for plain numbers a
// call in here finds just what is declared before it.
template <class Item>
bool IsSensible(const std::vector<Item>& list) {
    for (const Item& item : list)
        if (!IsSensible(item)) return false;
    return true;
}

// Repairs the record in place, field by field, so that one bad number doesn't cost the others. The
// search interval gets a stricter test at the end, without a log message: 0 and negative numbers
// are finite and small, and so get through the general one.
void MakeSensible(Config& config) {
    // A fresh record holds the values given in the field list, which makes it the source of each
    // replacement.
    const Config usual;
    // Generic, because the fields differ in type: the compiler picks the matching IsSensible for
    // each call, and a field of a new type needs an overload of its own.
    auto check = [](const char* name, auto& value, const auto& usual_value) {
        if (IsSensible(value)) return;
        Debuger::LogError(std::string("battle config: no sensible value for ") + name);
        value = usual_value;
    };
#define FIELD(type, name, value) check(#name, config.name, usual.name);
#include "battle/data/rts_battle_config_fields.inc"
#undef FIELD
    // The frame's number is divided by it.
    if (config.search_target_frame_interval < 1)
        config.search_target_frame_interval = usual.search_target_frame_interval;
}

// The value of each kind of unit or tower that has one.
template <class Kind, class Value>
struct Choice {
    Kind kind;
    // Names the field instead of holding its number. Choose applies it to the record it is given,
    // so a record that is filled in late gives its new numbers at the next call.
    Value Config::*value;
};

// Takes the first choice that fits the kind, or the fallback if none does. Callers spell out both
// template arguments: from a fallback written as 0 the compiler would deduce int, which doesn't
// match the float fields.
template <class Kind, class Value>
Value Choose(const Config& config, Kind kind, std::initializer_list<Choice<Kind, Value>> choices,
             Value otherwise) {
    for (const auto& choice : choices)
        if (choice.kind == kind) return config.*choice.value;
    return otherwise;
}

using Unit = EnumAICharacterType;
using Tower = EnumAIBuildingType;

}  // namespace

std::shared_ptr<RTSBattleConfig> RTSBattleConfig::NewRTSBattleConfig() {
    // An asset that is still on its way fills in the same record when it comes.
    auto config = std::make_shared<RTSBattleConfig>();
    // Shared, not a plain local, because the callback may run after this function has returned and
    // still writes to it.
    auto delivered = std::make_shared<bool>(false);
    auto read = [config, delivered](engine::Object* asset) {
        // Gives null both for no asset and for one that isn't text. The record then keeps its
        // usual values and the flag stays false.
        const auto* text = dynamic_cast<engine::TextAsset*>(asset);
        if (!text) return;
        *delivered = true;
        // The flag is already set here, so a text that can't be parsed logs its own error and not
        // also that the asset is missing. If parsing throws, the assignment doesn't happen and the
        // record stays as it was.
        try {
            *config = engine::FromJson<RTSBattleConfig>(text->Text());
            // The assignment has replaced the whole record, its commander dictionary included.
            // That one is empty again and gets rebuilt from the new list at the next look-up.
            MakeSensible(*config);
        } catch (const std::exception& error) {
            Debuger::LogError(std::string(kAsset) + ": " + error.what());
        }
    };
    ResMgr::LoadObject(kAsset, read, {});
    // Tells just whether text came before LoadObject returned. If it comes later, the record
    // changes then.
    if (!*delivered) Debuger::LogError(std::string(kAsset) + " is not there: the usual values hold");
    return config;
}

// Rider is not listed and takes the fallback of 0.2, as does any kind added to the enum without a
// line here.
float Config::GetTroopBulletFlyTime(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_bullet_fly_time},
                                {Unit::Tank, &Config::tank_bullet_fly_time},
                                {Unit::Plane, &Config::helicopter_bullet_fly_time},
                                {Unit::Rocket, &Config::rocket_bullet_fly_time},
                                {Unit::ArmoredVehicle, &Config::armored_bullet_fly_time}},
                               0.2f);
}

// The fallback is 1 here, not 0, and Rider gets it.
float Config::GetTroopSparse(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_attack_point_sparse},
                                {Unit::Tank, &Config::tank_attack_point_sparse},
                                {Unit::Plane, &Config::helicopter_attack_point_sparse},
                                {Unit::Rocket, &Config::rocket_attack_point_sparse},
                                {Unit::ArmoredVehicle, &Config::armored_attack_point_sparse}},
                               1);
}

// For Tank and ArmoredVehicle this is the speed of the kanone; how fast they turn while moving
// comes from GetMoveRotateSpeed.
float Config::GetTroopRotateSpeed(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_rotate_speed},
                                {Unit::Tank, &Config::tank_kanone_rotate_speed},
                                {Unit::Plane, &Config::helicopter_rotate_speed},
                                {Unit::Rocket, &Config::rocket_rotate_speed},
                                {Unit::ArmoredVehicle, &Config::armored_kanone_rotate_speed}},
                               0.2f);
}

// Solider, Plane and Rider have no field for this and get 0.
float Config::GetTroopBulletFlyCurveRadio(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Tank, &Config::tank_bullet_fly_curve_radio},
                                {Unit::Rocket, &Config::rocket_bullet_fly_curve_radio},
                                {Unit::ArmoredVehicle, &Config::armored_bullet_fly_curve_radio}},
                               0);
}

// Rider has a line here, unlike in the other look-ups by unit, and shares the number of Solider: a
// change to that field turns both.
float Config::GetMoveRotateSpeed(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_move_rotate_speed},
                                {Unit::Rider, &Config::solider_move_rotate_speed},
                                {Unit::Tank, &Config::tank_move_rotate_speed},
                                {Unit::Plane, &Config::helicopter_move_rotate_speed},
                                {Unit::Rocket, &Config::rocket_move_rotate_speed},
                                {Unit::ArmoredVehicle, &Config::armored_move_rotate_speed}},
                               0);
}

// Rider is not listed, so its distance is 0. The same holds for the three look-ups that follow.
float Config::GetMaxSlowDownDistance(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_max_slowdown_distance},
                                {Unit::Tank, &Config::tank_max_slowdown_distance},
                                {Unit::Plane, &Config::helicopter_max_slowdown_distance},
                                {Unit::Rocket, &Config::rocket_max_slowdown_distance},
                                {Unit::ArmoredVehicle, &Config::armored_max_slowdown_distance}},
                               0);
}

float Config::GetSlowDownPercentDistance(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_slowdown_percent_distance},
                                {Unit::Tank, &Config::tank_slowdown_percent_distance},
                                {Unit::Plane, &Config::helicopter_slowdown_percent_distance},
                                {Unit::Rocket, &Config::rocket_slowdown_percent_distance},
                                {Unit::ArmoredVehicle, &Config::armored_slowdown_percent_distance}},
                               0);
}

float Config::GetEndReachedDistance(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_end_reached_distance},
                                {Unit::Tank, &Config::tank_end_reached_distance},
                                {Unit::Plane, &Config::helicopter_end_reached_distance},
                                {Unit::Rocket, &Config::rocket_end_reached_distance},
                                {Unit::ArmoredVehicle, &Config::armored_end_reached_distance}},
                               0);
}

float Config::GetMoveAccelerationTime(Unit type) const {
    return Choose<Unit, float>(*this, type,
                               {{Unit::Solider, &Config::solider_move_acceleration_time},
                                {Unit::Tank, &Config::tank_move_acceleration_time},
                                {Unit::Plane, &Config::helicopter_move_acceleration_time},
                                {Unit::Rocket, &Config::rocket_move_acceleration_time},
                                {Unit::ArmoredVehicle, &Config::armored_move_acceleration_time}},
                               0);
}

// Whole numbers, hence the other template argument. Kinds that aren't listed, ArmoredVehicle and
// Rider among them, get 0.
int32_t Config::GetAstarmapErode(Unit type) const {
    return Choose<Unit, int32_t>(*this, type,
                                 {{Unit::Solider, &Config::solider_astarmap_erode},
                                  {Unit::Tank, &Config::tank_astarmap_erode},
                                  {Unit::Plane, &Config::helicopter_astarmap_erode},
                                  {Unit::Rocket, &Config::rocket_astarmap_erode}},
                                 0);
}

// Towers that aren't listed share the 0.2 that units fall back to.
float Config::GetTowerBulletFlyTime(Tower type) const {
    return Choose<Tower, float>(*this, type,
                                {{Tower::SoliderTower, &Config::solider_tower_bullet_fly_time},
                                 {Tower::TankTower, &Config::tank_tower_bullet_fly_time},
                                 {Tower::PlaneTower, &Config::plane_tower_bullet_fly_time},
                                 {Tower::GeneralTower1, &Config::general_tower1_bullet_fly_time},
                                 {Tower::GeneralTower2, &Config::general_tower2_bullet_fly_time},
                                 {Tower::GeneralTower3, &Config::general_tower3_bullet_fly_time}},
                                0.2f);
}

// TankTower alone has a curve; the other towers get 0.
float Config::GetTowerBulletFlyCurveRadio(Tower type) const {
    return Choose<Tower, float>(*this, type, {{Tower::TankTower, &Config::tank_tower_bullet_fly_curve_radio}},
                                0);
}

float Config::GetTowerDegreeForSky(Tower type) const {
    return Choose<Tower, float>(*this, type,
                                {{Tower::SoliderTower, &Config::solider_tower_degree_for_sky},
                                 {Tower::TankTower, &Config::tank_tower_degree_for_sky}},
                                0);
}

float Config::GetTowerDegreeForGround(Tower type) const {
    return Choose<Tower, float>(*this, type,
                                {{Tower::SoliderTower, &Config::solider_tower_degree_for_ground},
                                 {Tower::TankTower, &Config::tank_tower_degree_for_ground}},
                                0);
}

float Config::GetTowerGunRotateTime(Tower type) const {
    return Choose<Tower, float>(*this, type,
                                {{Tower::SoliderTower, &Config::solider_tower_gun_rotate_time},
                                 {Tower::TankTower, &Config::tank_tower_gun_rotate_time}},
                                0);
}

// GeneralTower3 has a fly time of its own but no offset, so it gets the 10 here.
float Config::GetTowerAttackEffectOffset(Tower type) const {
    return Choose<Tower, float>(*this, type,
                                {{Tower::GeneralTower1, &Config::general_tower1_attack_effect_offset},
                                 {Tower::GeneralTower2, &Config::general_tower2_attack_effect_offset}},
                                10);
}

// Not const, because the first call builds the dictionary. Changes made to the list after that go
// unseen until the record is replaced as a whole. If an id is listed twice, the later delay
// counts: 7 with 0.5 and then 7 with 0.8 gives 0.8. A commander who isn't listed has no delay.
float Config::GetCommanderAttackDelayTime(int32_t commander_id) {
    if (!m_commander_attack_delay_time_dic) {
        m_commander_attack_delay_time_dic.emplace();
        for (const CommanderAttackDelayTime& delay : commander_attack_delay_time)
            m_commander_attack_delay_time_dic->insert_or_assign(delay.id, delay.delay_time);
    }
    auto found = m_commander_attack_delay_time_dic->find(commander_id);
    return found == m_commander_attack_delay_time_dic->end() ? 0 : found->second;
}

// The range is the index into the list: with {0.1, 0.2}, range 1 gives 0.2, while 2 and -1 give 0.
float Config::GetHittedPointOffset(int32_t range) const {
    const auto& limits = hitted_point_offset_limit;
    return range >= 0 && static_cast<size_t>(range) < limits.size() ? limits[static_cast<size_t>(range)] : 0;
}

void Describe(engine::Class<Config::CommanderAttackDelayTime>& c) {
    c.Field("id", &Config::CommanderAttackDelayTime::id)
        .Field("delay_time", &Config::CommanderAttackDelayTime::delay_time);
}

// The commander dictionary is left out on purpose: it is derived from commander_attack_delay_time
// and is no part of the asset.
void Describe(engine::Class<Config>& c) {
// The field's name is also its JSON key, so renaming it in the list means renaming it in the asset
// too.
#define FIELD(type, name, value) c.Field(#name, &Config::name);
#include "battle/data/rts_battle_config_fields.inc"
#undef FIELD
}

void DescribeBattleConfig() {
    engine::DescribeAll<Config::CommanderAttackDelayTime, Config>();
}

}  // namespace game
