/*
 * Turns clicks into sounds and passes the player's sound settings to MusicManager. For a click,
 * the button's window and name pick a sound from kMainWindow or by the rule for the gem button;
 * otherwise the caller's sound is used. kClipNames then turns the number into the name of the clip
 * to play. Init adds the listeners for later changes of the two switches, while their first values
 * come from InitMusicData.
 */
#include "ui/input/audio_model.h"

#include <algorithm>
#include <iterator>

#include "audio_fx/music_manager.h"
#include "core/bus/msg_manager.h"
#include "core/settings/config_util.h"
#include "platform/toolkit/ui_label.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

struct ClipName {
    Enum_Music music;
    const char* name;
};
// Covers each value of Enum_Music except none; a value without a row would be silent in
// HandleClickAudio.
constexpr ClipName kClipNames[] = {
    {Enum_Music::main_scene1, "main_scene1"},
    {Enum_Music::main_scene2, "main_scene2"},
    {Enum_Music::world_scene, "world_scene"},
    {Enum_Music::start_music, "start_music"},
    {Enum_Music::o_comming_attack, "o_comming_attack"},
    {Enum_Music::a_normal_click, "a_normal_click"},
    {Enum_Music::dragon_scene, "dragon_scene"},
    {Enum_Music::Click_Common, "Click_Common"},
    {Enum_Music::Click_VIP, "Click_VIP"},
    {Enum_Music::Click_Gems, "Click_Gems"},
    {Enum_Music::Click_Menu, "Click_Menu"},
    {Enum_Music::Click_Map, "Click_Map"},
};

struct ButtonSound {
    const char* button;
    Enum_Music music;
    bool restart = false;
};
// The first row with a matching name counts, so a second row for the same button would have no
// effect.
constexpr ButtonSound kMainWindow[] = {
    {"main_items_btn", Enum_Music::Click_Menu},
    {"main_quests_btn", Enum_Music::Click_Menu},
    {"main_alliance_btn", Enum_Music::Click_Menu},
    {"main_mail_btn", Enum_Music::Click_Menu},
    {"main_more_btn", Enum_Music::Click_Menu},
    {"main_scene_btn", Enum_Music::Click_Map, true},
    {"world_map_btn", Enum_Music::Click_Map, true},
    {"server_map_btn", Enum_Music::Click_Map, true},
    {"kindom_server_btn", Enum_Music::Click_Map, true},
    {"server_btn", Enum_Music::Click_Map, true},
    {"vip_btn", Enum_Music::Click_VIP},
    {"gems_info_root", Enum_Music::Click_Gems},
    {"iap_promote_box", Enum_Music::Click_Gems},
};

void Listen(std::string_view key, void (*handler)(const engine::Table&)) {
    MsgManager::AddListener(key, Messenger::TableCallback(handler));
}

}  // namespace

void AudioModel::Init() {
    Listen("music:action_background_switch_update", action_background_switch_update);
    Listen("music:action_sound_switch_update", action_sound_switch_update);
}

void AudioModel::InitMusicData() {
    // Background clips only; the click sounds of kClipNames are not in this list.
    MusicManager::InitBackgoundMusic(
        {"main_scene1", "main_scene2", "o_comming_attack", "start_music", "world_scene", "dragon_scene"});
    MusicManager::InitMusicSwitch(ConfigUtil::GetBoolField(ConfigType::MusicOn),
                                  ConfigUtil::GetBoolField(ConfigType::SoundOn));
}

void AudioModel::action_background_switch_update(const engine::Table& payload) {
    MusicManager::SetBackgoundSwitch(payload.Get<bool>("turn_on"));
}

void AudioModel::action_sound_switch_update(const engine::Table& payload) {
    MusicManager::SetSoundSwitch(payload.Get<bool>("turn_on"));
}

std::string_view AudioModel::MapAudioClip(std::string_view old_clip_name) {
    return MusicManager::MapAudioClip(old_clip_name);
}

// For main_mail_btn in the window Main, the table gives Click_Menu, and the clip of that name is
// played, whatever music says.
void AudioModel::HandleClickAudio(const engine::Transform* btn_trans, Enum_Music music) {
    AudioData data = GetAudioClipName(btn_trans);
    // A button without a sound of its own takes the given one, with volume 1 and no restart.
    if (data.m_music == Enum_Music::none) data = {music};
    const auto* clip = std::ranges::find(kClipNames, data.m_music, &ClipName::music);
    if (clip != std::end(kClipNames)) MusicManager::Play(clip->name, true, data.m_volume, false);
}

AudioData AudioModel::GetAudioClipName(const engine::Transform* btn_trans) {
    if (!btn_trans) return {};
    if (WindowManager::GetWindowName(btn_trans) == "Main") {
        const AudioData data = HandleMainUiwindowClickName(btn_trans);
        if (data.m_music != Enum_Music::none) return data;
    }
    // This rule holds in Main too, as it is reached there when the table has found nothing.
    return {btn_trans->Name() == "gem_btn" ? Enum_Music::Click_Gems : Enum_Music::none};
}

AudioData AudioModel::HandleMainUiwindowClickName(const engine::Transform* btn_trans) {
    if (!btn_trans) return {};
    // Names match as a whole and by case, and the button's parents are not asked.
    const auto* sound = std::ranges::find(kMainWindow, btn_trans->Name(), &ButtonSound::button);
    return sound == std::end(kMainWindow) ? AudioData() : AudioData{sound->music, sound->restart};
}

// The text is empty without a button as well as without a label, so a caller can't tell the two
// cases apart.
std::string AudioModel::GetBtnLabelText(const engine::Transform* btn_trans) {
    const auto* label = btn_trans ? btn_trans->Owner().GetBelow<engine::UILabel>(true) : nullptr;
    return label ? label->Text() : std::string();
}

}  // namespace game
