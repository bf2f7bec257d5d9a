/*
 * Keeps the clock of a film and tells when it is ready or over. Prepare reads the film's measures,
 * the next Update raises "prepared", and later ones move the time. Forget undoes all of it except
 * the path.
 */
#include "platform/engine/video_player.h"

#include <cmath>

#include "platform/engine/scene.h"
#include "platform/engine/video_file.h"
#include "platform/system/clock.h"
#include "platform/system/file_reach.h"
#include "platform/system/log.h"

namespace engine {

void VideoPlayer::Forget() {
    Scene::Destroy(m_clip.Get());
    Scene::Destroy(m_texture.Get());
    m_clip = nullptr;
    m_texture = nullptr;
    m_prepares = m_prepared = m_playing = false;
    m_time = 0;
}

void VideoPlayer::SetUrl(std::string url) {
    Forget();
    m_url = std::move(url);
}

void VideoPlayer::Prepare() {
    if (m_prepares || m_prepared) return;
    m_clip = Scene::Make<VideoClip>();
    // The right to read is asked before the file is opened. On failure Forget also clears the
    // flags, so Play stays without effect.
    if (!FileReach::MayRead(m_url) || !ReadVideoFile(m_url, *m_clip)) {
        Log::Error("no film: " + m_url);
        return Forget();
    }
    m_texture = Scene::Make<Texture>();
    m_texture->width = m_clip->width;
    m_texture->height = m_clip->height;
    m_prepares = true;
}

void VideoPlayer::Play() {
    Prepare();
    const double length = m_clip ? m_clip->Length() : 0;
    // A film that ran to its end starts again; a paused one goes on.
    if (m_prepared && m_time >= length) m_time = 0;
    m_playing = m_prepares || m_prepared;
}

void VideoPlayer::Update() {
    if (m_prepares) {
        m_prepares = false;
        m_prepared = true;
        return prepared.Guarded("prepared");
    }
    if (!IsPlaying()) return;
    const double length = m_clip->Length();
    m_time += Time::UnscaledDelta();
    if (m_time < length) return;
    m_playing = loop && length > 0;
    // With a length of 10, a time of 10.03 goes on at 0.03. Without loop it rests at the end,
    // where Play recognises it.
    m_time = m_playing ? std::fmod(m_time, length) : length;
    endReached.Guarded("endReached");
}

}  // namespace engine
