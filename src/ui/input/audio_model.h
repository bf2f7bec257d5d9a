#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/engine/transform.h"
#include "platform/engine/value.h"

namespace game {

// Sounds by number; their names are those of the clips.
enum class Enum_Music : int32_t {
    none = 0,
    main_scene1 = 1,
    main_scene2 = 2,
    world_scene = 4,
    start_music = 5,
    o_comming_attack = 6,
    a_normal_click = 7,
    dragon_scene = 108,
    Click_Common = 136,
    Click_VIP = 138,
    Click_Gems = 139,
    Click_Menu = 140,
    Click_Map = 142,
};

// What a click sounds like.
struct AudioData {
    Enum_Music m_music = Enum_Music::none;
    bool m_restart = false;
    float m_volume = 1;
};

// Gives the music manager the names of the background music and the player's sound switches, and plays the
// sounds of clicks. For a game that plays through MusicManager; this one plays through SoundManager.
class AudioModel {
  public:
    static void Init();
    static void InitMusicData();

    static void action_background_switch_update(const engine::Table& payload);
    static void action_sound_switch_update(const engine::Table& payload);

    static std::string_view MapAudioClip(std::string_view old_clip_name);
    // The button's own sound, else the given one.
    static void HandleClickAudio(const engine::Transform* btn_trans, Enum_Music music);
    static AudioData GetAudioClipName(const engine::Transform* btn_trans);
    static AudioData HandleMainUiwindowClickName(const engine::Transform* btn_trans);
    static std::string GetBtnLabelText(const engine::Transform* btn_trans);
};

}  // namespace game
