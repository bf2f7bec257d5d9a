/*
 * Chooses and plays the sounds of a battle from a configuration that Init loads. Until that has
 * arrived, lookups through Find give nothing and the methods that rely on them stay silent. Spoken
 * lines go through PlayDub, which remembers the last name so that other lines can wait while it is
 * playing, and throttles keep groups of sounds apart in time. Tower shots are booked by uuid until
 * TowerStopAttack reports their end. UnInit stops what still sounds on and puts a fresh State in
 * place.
 */
#include "battle/show/rts_battle_sound_mgr.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <set>

#include "audio_fx/sound_manager.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/field/battle_util.h"
#include "battle/show/sound_config.h"
#include "battle/skills/ai_skill.h"
#include "platform/engine/asset.h"
#include "platform/engine/record.h"
#include "platform/system/clock.h"
#include "resources/res_mgr.h"

namespace game {

namespace {

using Names = std::vector<std::string>;

// Lets a group of sounds through again when its interval has passed.
struct Throttle {
    std::optional<double> last;
    // Passes only asks; the caller records the time once it has a sound to play, so a refused try
    // does not lengthen the wait. The first try finds no time and passes. With an interval of 5
    // and a last sound at 12, a try at 16 is refused and one at 17 passes.
    bool Passes(float interval) const { return !last || engine::Time::Now() - *last >= interval; }
    void Record() { last = engine::Time::Now(); }
};

struct State {
    std::optional<RTSBattleSoundConfig> config;
    std::map<EnumAICharacterType, std::set<int>> attacking_troops[2];
    // The uuids of the towers that count as sounding. In a set, a tower that fires repeatedly
    // takes up one place.
    std::map<EnumAIBuildingType, std::set<int>> attacking_towers;
    Throttle solider_rocket_die, heli_tank_die, building_die, attacking_attacked, destroy_building;
    std::string last_dub;
    // A source of chance of its own: what is heard, or switched off, must not change how the units fight.
    std::mt19937 chance;
};

// The sounds of this battle. What comes for it later holds on to it weakly.
std::shared_ptr<State>& Shared() {
    static auto state = std::make_shared<State>();
    return state;
}
// UnInit replaces the object behind this reference, so fetch it anew instead of keeping it.
State& The() {
    return *Shared();
}

// None without a configuration or an entry of that number.
template <class Entry>
const Entry* Find(const std::vector<Entry> RTSBattleSoundConfig::*list, int id) {
    // The list is named by a pointer to a member, so one search serves troops, towers and skills.
    // A result also proves that a configuration is there, which callers rely on when they read
    // The().config next. It points into that configuration and ends with it.
    if (!The().config) return nullptr;
    const std::vector<Entry>& entries = *The().config.*list;
    const auto found =
        std::find_if(entries.begin(), entries.end(), [id](const Entry& entry) { return entry.id == id; });
    return found == entries.end() ? nullptr : &*found;
}

const RTSBattleSoundTroop* Troop(EnumAICharacterType type) {
    return Find(&RTSBattleSoundConfig::troop, static_cast<int>(type));
}

bool PlayOnce(const std::string& name) {
    // An empty name means that there is nothing to play, and gives false.
    return !name.empty() && RTSBattleSoundMgr::Play(name, true, false, 0);
}

bool Happens(float probability) {
    return std::uniform_real_distribution<float>(0, 1)(The().chance) <= probability;
}

// A line of a troop's list, unless a voice is playing.
void Speak(EnumAICharacterType type, const Names RTSBattleSoundTroop::*lines) {
    const RTSBattleSoundTroop* troop = Troop(type);
    if (troop && !RTSBattleSoundMgr::IsDubPlaying())
        RTSBattleSoundMgr::PlayDub(RTSBattleSoundMgr::RandomMusic(troop->*lines));
}

// Lines of those who attack and of those who are attacked share one throttle.
void SpeakInFight(EnumAICharacterType type, const RTSBattleSoundChance RTSBattleSoundTroop::*lines) {
    const RTSBattleSoundTroop* troop = Troop(type);
    if (!troop || RTSBattleSoundMgr::IsDubPlaying()) return;
    Throttle& throttle = The().attacking_attacked;
    const RTSBattleSoundChance& chance = troop->*lines;
    // The order counts. A closed throttle ends the test before a number is drawn, a failed chance
    // ends it before a line is chosen, and only a line that was there to be spoken starts the
    // interval again.
    if (throttle.Passes(The().config->const_number.attacking_attacked_music_interval) &&
        Happens(chance.probability) &&
        RTSBattleSoundMgr::PlayDub(RTSBattleSoundMgr::RandomMusic(chance.music)))
        throttle.Record();
}

// Whatever is not a hit counts as a shot.
const Names& Of(const RTSBattleSoundAttack& attack, EnumRTSBattleAttackSoundType type) {
    return type == EnumRTSBattleAttackSoundType::Hit ? attack.hit : attack.shot;
}

// General towers sound on and on.
void StopShots(EnumAIBuildingType tower_type) {
    const auto* tower = Find(&RTSBattleSoundConfig::tower, static_cast<int>(tower_type));
    if (!tower || !BattleUtil::IsGeneralTower(tower_type)) return;
    // Which shot was drawn is not remembered, so all names of the list are stopped. This goes by
    // name and not by tower.
    for (const std::string& shot : tower->attack.shot)
        SoundManager::Stop(shot, 0);
}

}  // namespace

void RTSBattleSoundMgr::Init() {
    // Dropped at once, so that sounds of the former configuration are not played while the new one
    // is loading.
    The().config.reset();
    // Each battle has other sounds, and a run that is played again has the same ones.
    The().chance.seed(static_cast<uint32_t>(engine::Time::FrameCount()));
    ResMgr::LoadObject(
        "ui/scene/rtsbattle/RTSBattle_music_config",
        [battle = std::weak_ptr<State>(Shared())](engine::Object* asset) {
            const auto* text = dynamic_cast<engine::TextAsset*>(asset);
            // The lock fails once UnInit has replaced the State, so a configuration that arrives
            // late does not end up in the next battle. An asset that is not a text leaves the
            // battle without one.
            const auto state = battle.lock();
            engine::Guarded("the battle's sound configuration", [&] {
                if (text && state) state->config = engine::FromJson<RTSBattleSoundConfig>(text->Text());
            });
        },
        "");
}

void RTSBattleSoundMgr::UnInit() {
    // This must come before the State is replaced: the list of sounding towers and the names of
    // their shots are both kept in it.
    for (const auto& [type, towers] : The().attacking_towers)
        if (!towers.empty()) StopShots(type);
    Shared() = std::make_shared<State>();
}

bool RTSBattleSoundMgr::Play(const std::string& sound_name, bool reset, bool loop, float weak_bg_time) {
    return SoundManager::Play(sound_name, reset, loop, weak_bg_time);
}

std::string RTSBattleSoundMgr::RandomMusic(const Names& names) {
    // An empty list gives an empty name, which PlayOnce and PlayDub take as silence. Without this
    // check, size() - 1 would wrap round to a huge number.
    if (names.empty()) return {};
    return names[std::uniform_int_distribution<size_t>(0, names.size() - 1)(The().chance)];
}

bool RTSBattleSoundMgr::IsDubPlaying() {
    return SoundManager::IsPlaying(The().last_dub);
}

// The result tells that there was a line to speak, not that the sound system took it. Callers
// start their throttle by it.
bool RTSBattleSoundMgr::PlayDub(const std::string& name) {
    if (name.empty()) return false;
    PlayOnce(name);
    The().last_dub = name;
    return true;
}

void RTSBattleSoundMgr::PlayTroopAttackSound(int commander_id, bool, int, EnumRTSBattleAttackSoundType type) {
    // Neither a throttle nor a limit applies here: a call plays one name drawn from the
    // commander's shots or hits.
    if (const auto* troop = Find(&RTSBattleSoundConfig::troop, commander_id))
        PlayOnce(RandomMusic(Of(troop->attack, type)));
}

void RTSBattleSoundMgr::TroopStopAttack(EnumAICharacterType character_type, bool is_attacker, int uuid) {
    The().attacking_troops[is_attacker][character_type].erase(uuid);
}

// At most upper_limit towers of a type are heard. One that is heard already may fire again.
void RTSBattleSoundMgr::PlayTowerAttackSound(EnumAIBuildingType tower_type, int uuid,
                                             EnumRTSBattleAttackSoundType type) {
    const auto* tower = Find(&RTSBattleSoundConfig::tower, static_cast<int>(tower_type));
    if (!tower) return;
    // Looked up with find, so that asking adds no entry. With a limit of 2 and towers 7 and 9
    // sounding, tower 12 is refused while 7 may fire again.
    const auto sounding = The().attacking_towers.find(tower_type);
    if (sounding != The().attacking_towers.end() && !sounding->second.contains(uuid) &&
        static_cast<int>(sounding->second.size()) >= tower->attack.upper_limit)
        return;
    const std::string name = RandomMusic(Of(tower->attack, type));
    // A tower without a sound returns before it is booked and takes no place from the others.
    if (name.empty()) return;
    // The sound of a general tower is looped. Other towers play theirs once, yet they keep their
    // place until TowerStopAttack.
    Play(name, true, BattleUtil::IsGeneralTower(tower_type), 0);
    The().attacking_towers[tower_type].insert(uuid);
}

void RTSBattleSoundMgr::TowerStopAttack(EnumAIBuildingType tower_type, int uuid) {
    const auto sounding = The().attacking_towers.find(tower_type);
    // A tower that is not booked, or was taken off before, ends here, so a repeated report does
    // not stop the shots of others.
    if (sounding == The().attacking_towers.end() || !sounding->second.erase(uuid)) return;
    StopShots(tower_type);
}

void RTSBattleSoundMgr::PlayLandmineShotSound() {
    if (The().config) PlayOnce(The().config->landmine);
}

void RTSBattleSoundMgr::PlayTroopDieSound(EnumAICharacterType type) {
    const RTSBattleSoundTroop* troop = Troop(type);
    if (!troop) return;
    const RTSBattleSoundDieMusicInterval& intervals = The().config->const_number.die_music_interval;
    // Stays null for types outside the two groups below. They have no interval, and only their
    // probability decides.
    Throttle* throttle = nullptr;
    float interval = 0;
    if (type == EnumAICharacterType::Solider || type == EnumAICharacterType::Rocket) {
        throttle = &The().solider_rocket_die;
        interval = intervals.solider_rocket;
    } else if (type == EnumAICharacterType::Plane || BattleUtil::IsTank(type)) {
        throttle = &The().heli_tank_die;
        interval = intervals.heli_tank;
    }
    // The throttle is asked before the chance, so no number is drawn during the interval.
    if ((throttle && !throttle->Passes(interval)) || !Happens(troop->die.probability)) return;
    const std::string name = RandomMusic(troop->die.music);
    // With no name to play, the interval is not started.
    if (name.empty()) return;
    PlayOnce(name);
    if (throttle) throttle->Record();
}

void RTSBattleSoundMgr::PlayBuildingDieSound(int game_building_id) {
    // All buildings share this interval, whatever their size, and a building without a row leaves
    // it untouched.
    if (!The().config || !The().building_die.Passes(The().config->const_number.die_music_interval.building))
        return;
    const auto* row = RTSBattleGameData::GetBuildingRPGById(game_building_id);
    if (!row) return;
    constexpr const char* kSizes[] = {"high", "mid", "small"};
    const int size = RTSBattleGameData::At(row->a(), 10);
    // A size of 1 gives "boom_mid". The range check keeps other numbers from reading outside the
    // array.
    PlayOnce(std::string("boom_") + (size >= 0 && size < 3 ? kSizes[size] : ""));
    The().building_die.Record();
}

void RTSBattleSoundMgr::PlaySkillSound(EnumAISkillType skill_type) {
    if (const auto* skill = Find(&RTSBattleSoundConfig::skill, static_cast<int>(skill_type)))
        PlayOnce(RandomMusic(skill->music));
}

void RTSBattleSoundMgr::PlaySkillDub(EnumAISkillType skill_type) {
    const auto* skill = Find(&RTSBattleSoundConfig::skill, static_cast<int>(skill_type));
    // Unlike the skill's sound, its line gives way to a voice that is already playing.
    if (skill && !IsDubPlaying()) PlayDub(RandomMusic(skill->dub));
}

void RTSBattleSoundMgr::PlaySignalSkillDub(EnumAICharacterType type) {
    Speak(type, &RTSBattleSoundTroop::signal_dub);
}

void RTSBattleSoundMgr::PlayTroopAttackedSound(EnumAICharacterType type) {
    SpeakInFight(type, &RTSBattleSoundTroop::attacked);
}

void RTSBattleSoundMgr::PlayTroopAttackingDub(EnumAICharacterType type) {
    SpeakInFight(type, &RTSBattleSoundTroop::attacking);
}

void RTSBattleSoundMgr::PlayTroopRetreatSound(EnumAICharacterType type) {
    Speak(type, &RTSBattleSoundTroop::retreat);
}

void RTSBattleSoundMgr::PlayDestroyBuildingSound(EnumAICharacterType type) {
    const RTSBattleSoundTroop* troop = Troop(type);
    Throttle& throttle = The().destroy_building;
    // The troop is tested first, since finding one means that the configuration read on the next
    // line exists. No chance is drawn here, and the throttle is separate from that of the lines
    // spoken in a fight.
    if (troop && !IsDubPlaying() &&
        throttle.Passes(The().config->const_number.destroy_building_music_interval) &&
        PlayDub(RandomMusic(troop->destroy_building)))
        throttle.Record();
}

void RTSBattleSoundMgr::PlaySendTroopSound(EnumAICharacterType type) {
    // No interval applies to this line; only a voice that is still playing holds it back.
    Speak(type, &RTSBattleSoundTroop::send_troop);
}

}  // namespace game
