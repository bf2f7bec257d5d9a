#pragma once

#include <string>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace engine {

// Plays the film in a file. It runs with real time, whatever the game's time does, and pauses with the
// client.
class VideoPlayer : public Component {
  public:
    bool loop = false;
    Event<> prepared;    // the first picture is there
    Event<> endReached;  // also before it starts anew

    const std::string& Url() const { return m_url; }
    void SetUrl(std::string url);  // stops what played

    void Prepare();  // tells in the next frame; nothing for a file that is no film
    void Play();     // prepares first, if that wasn't done
    void Pause() { m_playing = false; }
    bool IsPlaying() const { return m_playing && m_prepared; }

    float PlayedSeconds() const { return static_cast<float>(m_time); }
    int64_t FrameCount() const { return m_clip ? m_clip->frameCount : 0; }
    double FrameRate() const { return m_clip ? m_clip->frameRate : 0; }
    Texture* GetTexture() const { return m_texture.Get(); }  // the present picture

    void Update() override;
    void SwitchedOff() override { m_playing = false; }
    void Destroyed() override { Forget(); }

  private:
    void Forget();

    std::string m_url;
    Ref<VideoClip> m_clip;
    Ref<Texture> m_texture;
    bool m_prepares = false;
    bool m_prepared = false;
    bool m_playing = false;
    double m_time = 0;
};

}  // namespace engine
