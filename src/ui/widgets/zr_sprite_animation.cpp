/*
 * Shows the pictures of a clip one after the other, timed by the clock. Play copies the clip,
 * picks the first picture and sets the time of the next; Update moves on once that time has
 * passed. An empty clip name means that nothing plays, and an infinite time means that the clip
 * stands still.
 */
#include "ui/widgets/zr_sprite_animation.h"

#include <algorithm>
#include <cmath>

#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

void ZRSpriteAnimation::Created() {
    m_sprite_renderer = Owner().Get<engine::SpriteRenderer>();
    if (!defaultClipName.empty()) Play(defaultClipName, 0);
}

const SpriteArray* ZRSpriteAnimation::Clip(const std::string& name) const {
    const auto found = std::ranges::find(clipNames, name);
    const auto index = static_cast<size_t>(found - clipNames.begin());
    // An unknown name gives the index clipNames.size(), which fails the first test. The second
    // covers names that have no clip.
    return index < clipNames.size() && index < allSprites.size() ? &allSprites[index] : nullptr;
}

float ZRSpriteAnimation::GetLength(const std::string& name) const {
    const SpriteArray* clip = Clip(name);
    return clip && clip->fps > 0 ? static_cast<float>(clip->sprites.size()) / static_cast<float>(clip->fps)
                                 : 0;
}

void ZRSpriteAnimation::SetRate() {
    // Rounded down to whole pictures per second: 12 at half speed gives 6, while 5 at a speed of
    // 0.1 gives 0 and stands still.
    const double rate = std::floor(static_cast<double>(m_clip.fps) * static_cast<double>(m_speed));
    m_fps = rate >= 1 ? static_cast<int>(std::min(rate, 1e6)) : 0;
}

void ZRSpriteAnimation::SetSpeed(float speed) {
    m_speed = speed;
    SetRate();
    // A clip that stood still goes on; one that runs keeps the time of its next picture.
    if (m_fps > 0 && std::isinf(m_next_frame_time)) m_next_frame_time = engine::Time::Now() + 1.0 / m_fps;
}

void ZRSpriteAnimation::Play(const std::string& name, float normalized_time) {
    const SpriteArray* clip = Clip(name);
    if (!clip || clip->sprites.empty()) return m_cur_anim_name.clear();
    m_clip = *clip;
    m_cur_anim_name = name;
    SetRate();
    const size_t count = m_clip.sprites.size();
    const float part = normalized_time > 0 && std::isfinite(normalized_time)
                           ? normalized_time - std::floor(normalized_time)
                           : 0;
    // With 8 pictures, 0.25 and 1.25 both start at picture 2. The remainder keeps the index in
    // range should the product round up to the count.
    m_sprite_index = static_cast<size_t>(static_cast<float>(count) * part) % count;
    // At a rate of 0 this division gives infinity, so the first picture stays until SetSpeed sets
    // the clip going.
    m_next_frame_time = engine::Time::Now() + 1.0 / m_fps;
    Show();
}

void ZRSpriteAnimation::Show() {
    if (m_sprite_renderer) m_sprite_renderer->sprite = m_clip.sprites[m_sprite_index];
}

void ZRSpriteAnimation::Update() {
    if (m_cur_anim_name.empty() || engine::Time::Now() <= m_next_frame_time) return;
    // The last picture has had its full time by now. It stays on the renderer when the clip ends.
    if (!m_clip.loop && m_sprite_index + 1 == m_clip.sprites.size()) return m_cur_anim_name.clear();
    m_next_frame_time = m_fps > 0 ? engine::Time::Now() + 1.0 / m_fps : INFINITY;
    // One picture at most per call, so a slow frame delays the clip and skips nothing.
    m_sprite_index = (m_sprite_index + 1) % m_clip.sprites.size();
    Show();
}

}  // namespace game
