#pragma once

#include <functional>
#include <string>

#include "platform/engine/audio.h"

namespace game {

// Plays sounds by name: one looping background track and any number of effects. A new track is cross-faded
// with the old one. An effect may lower the track while it plays.
class SoundManager {
  public:
    static void Init();
    static void UnInit();

    // The user settings for music (the background track) and sound (effects). Effects that were playing when
    // sound was switched off stay silent until they are asked for again.
    static void SetSoundSwitch(bool music_on, bool sound_on);

    // Makes a sound the background track, with a cross-fade of wait_time seconds. False when there is no such
    // clip: the present track then plays on.
    static bool PlayBG(const std::string& name, float wait_time = 0);
    // Plays an effect. One that plays already goes on, or with reset starts a second time beside the first.
    // The background track is lowered over weak_bg_time seconds; with 0 it stays as it is.
    static bool Play(const std::string& name, bool reset, bool loop, float weak_bg_time);
    // Fades the sound out over weak_time seconds. It counts as stopped at once.
    static void Stop(const std::string& name, float weak_time);
    static bool IsPlaying(const std::string& music);
    static engine::AudioClip* LoadMusic(const std::string& name);

    // Whether clips that don't play may be unloaded when too many are loaded.
    static void SetCanRemove(bool state);
    static engine::AudioSource* GetLastAudioSource();  // of the effect started last
    static void StopAudioSource(engine::AudioSource* source);

    static engine::AudioSource* CurrentBG();
};

// Runs the volume fades, at most one for each source, and removes effects that have ended.
class SoundHelper : public engine::Component {
  public:
    static void TweenVolume(engine::AudioSource& source, float to, float duration, float delay,
                            std::function<void()> call_func = {});
    // Lowers the volume over `duration`, and raises it to 1 again so that it is back when the last voice
    // ends. Both count as one fade: stopping it stops both.
    static void Duck(engine::AudioSource& source, float duration);
    // The same for a track that begins, or is switched on, while a voice speaks.
    static void StayBelowVoices(engine::AudioSource& source, float duration);
    static void StopTween(const engine::AudioSource& source);

    engine::Step RestoreVolume(engine::Ref<engine::AudioSource> source, float duration);
    engine::Step DelayDestroyAudioSource(engine::Ref<engine::AudioSource> source, std::string sound_name);
};

}  // namespace game
