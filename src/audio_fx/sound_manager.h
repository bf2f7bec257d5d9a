#pragma once

#include <functional>
#include <string>

#include "platform/engine/audio.h"

namespace game {

// Plays sounds by name: one looping background track, which the next one fades over, and any number of
// effects, which may push the track into the background while they last.
class SoundManager {
  public:
    static void Init();
    static void UnInit();

    // The player's two switches.
    static void SetSoundSwitch(bool music_on, bool sound_on);

    // False when there is no such clip; the present track then plays on.
    static bool PlayBG(const std::string& sound_name, float wait_time = 0);
    // With reset a playing sound is started once more beside itself.
    static bool Play(const std::string& sound_name, bool reset, bool loop, float weak_bg_time);
    static void Stop(const std::string& sound_name, float weak_time);
    static bool IsPlaying(const std::string& music);
    static engine::AudioClip* LoadMusic(const std::string& name);

    // Whether idle clips may be unloaded.
    static void SetCanRemove(bool state);
    static engine::AudioSource* GetLastAudioSource();
    static void StopAudioSource(engine::AudioSource* source);

    static engine::AudioSource* CurrentBG();
};

// Runs the fades, one for each source.
class SoundHelper : public engine::Component {
  public:
    static void TweenVolume(engine::AudioSource& source, float to, float duration, float delay,
                            std::function<void()> call_func = {});
    // Softer over some time, and back again some time after now. Both are one fade.
    static void Duck(engine::AudioSource& source, float to, float duration, float back_after);
    static void StopTween(const engine::AudioSource& source);

    engine::Step RestoreVolume(engine::Ref<engine::AudioSource> source, float duration, float after);
    engine::Step DelayDestroyAudioSource(engine::Ref<engine::AudioSource> source, std::string sound_name);
};

void DescribeAudio();

}  // namespace game
