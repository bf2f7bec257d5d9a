#pragma once

#include "platform/engine/asset.h"
#include "platform/engine/component.h"

namespace engine {

// Where the player listens from.
class AudioListener : public Component {};

// Plays one clip. It runs with real time, whatever the game's time does, and pauses with the client.
class AudioSource : public Component {
  public:
    Ref<AudioClip> clip;
    bool loop = false;

    float Volume() const { return m_volume; }  // 0 to 1
    void SetVolume(float volume);

    void Play();  // from the start
    void Stop();
    bool IsPlaying() const;
    float PlayedSeconds() const;  // within the clip

    void SwitchedOff() override { Stop(); }
    void Paused(bool paused) override;

  private:
    double Elapsed() const;

    float m_volume = 1;
    bool m_playing = false;
    double m_start = 0;
    double m_pause = -1;  // when the client paused
};

}  // namespace engine
