/*
 * Keeps playback as clock arithmetic: a start time and, during a pause, the moment it began. The
 * position is worked out from these when asked for.
 */
#include "platform/engine/audio.h"

#include <cmath>

#include "platform/engine/math.h"
#include "platform/system/clock.h"

namespace engine {

void AudioSource::SetVolume(float volume) {
    m_volume = Clamp01(volume);
}

void AudioSource::Play() {
    m_playing = IsRunning() && clip;
    m_start = Time::UnscaledNow();
    m_pause = -1;
}

void AudioSource::Stop() {
    m_playing = false;
}

double AudioSource::Elapsed() const {
    return (m_pause >= 0 ? m_pause : Time::UnscaledNow()) - m_start;
}

bool AudioSource::IsPlaying() const {
    return m_playing && clip && (loop || Elapsed() < clip->length);
}

float AudioSource::PlayedSeconds() const {
    if (!IsPlaying() || clip->length <= 0) return 0;
    return static_cast<float>(std::fmod(Elapsed(), clip->length));
}

void AudioSource::Paused(bool paused) {
    if (paused == (m_pause >= 0)) return;
    if (paused) {
        m_pause = Time::UnscaledNow();
    } else {
        // Moves the start by the length of the pause: started at 10, paused at 12 and resumed at
        // 20, it becomes 18, so 2 seconds have still elapsed.
        m_start += Time::UnscaledNow() - m_pause;
        m_pause = -1;
    }
}

}  // namespace engine
