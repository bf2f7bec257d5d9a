#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/audio.h"

namespace game {

// A second player of sounds by name, which only Manager::ManagerInit starts. Names in the list of scene music
// obey the music switch, all others the sound switch. A name may play several times at once.
class MusicManager : public engine::Component {
  public:
    using Sources = std::vector<engine::Ref<engine::AudioSource>>;

    static void Init();
    static void UnInit();
    static void InitBackgoundMusic(const std::vector<std::string>& names);
    static void InitMusicSwitch(bool backgound_switch, bool sound_switch);
    static void SetBackgoundSwitch(bool turn_on);
    static void SetSoundSwitch(bool turn_on);

    // False when there is no such clip, and before Init.
    static bool Play(const std::string& music, bool restart, float volume, bool is_loop);
    static engine::AudioClip* LoadMusic(const std::string& cur_music);
    static void Stop(const std::string& music);
    static bool IsPlaying(const std::string& music);
    static bool IsLoop(const std::string& music);
    static void SetLoop(const std::string& music, bool flag);
    static void SetMusicVolume(const std::string& music, float volume);
    static float GetMusicVolume(const std::string& music);
    static std::string GetCurPlayingBGM();

    // Volume fades. They do nothing while music is off, or with a type other than 0.
    static void DynamicReduceMusicVolume(const std::string& music, float target, float duration, int type,
                                         const std::string& callback);
    static void DynamicAddMusicVolume(const std::string& music, float start, float duration, int type);
    static void DelayChangeBGM(const std::string& music, float reduce_duration, float add_duration);
    // Silences the scene music while this music plays. When several overlap, it returns after the last.
    static void StartPlayProminentMusic(const std::string& music, float reduce_duration, float add_duration);

    static MusicManager* GetMusicManager();
    static const std::map<std::string, Sources>& GetPlayingDic();
    // Some buttons still name a clip that was renamed.
    static std::string_view MapAudioClip(std::string_view old_clip_name);

  private:
    engine::Step Watch(engine::Ref<engine::AudioSource> source, std::string music);
    engine::Step Reduce(std::string music, float target, float duration, int type);
    engine::Step Add(std::string music, float start, float duration, int type);
    engine::Step ChangeBGM(std::string music, float reduce_duration, float add_duration);
    engine::Step PlayProminent(std::string bgm, std::string music, float reduce_duration, float add_duration);
};

}  // namespace game
